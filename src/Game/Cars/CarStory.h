// CarStory: what a rare car's page tells of it.
#pragma once
#include <string>

struct CarStory {
    std::string ev;    // the event that brought it
    std::string when;  // a date or a level, may be empty
    std::string text;
};
