// SumIn: the sum of roubles that a text tells, as people write and copy them.
//
//     SumIn("Итого 1 500 000,00 ₽")  // "1500000"
//     SumIn("2,5 млн")               // "2500000"
//
// It is empty when the text tells none, or not surely which one: no sum is guessed. Mere digits stay as they are.
#pragma once
#include <string>

std::string SumIn(const std::string& text);
