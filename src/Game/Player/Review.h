// Review: what a person wrote about a seller, a driver or a business.
#pragma once
#include <string>

struct Review {
    std::string author, text;
    float stars = 0;  // 0 to 5
    int ava = 0;      // avatar style
    double ago = 0;   // seconds
};
