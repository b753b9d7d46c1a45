// Strings: what the standard library lacks for text. Text is UTF-8 in std::string.
//
// Lengths, cuts, hashes and positions that players, peers or stored files see are counted in 16-bit
// units: Cyrillic letters count one, most emoji two. A cut never halves a character.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine::Strings {

// 16-bit units
int32_t Length(std::string_view text);
std::string Part(std::string_view text, int32_t start, int32_t length = INT32_MAX);
std::string Cut(std::string_view text, int32_t length);  // the first units; the whole text when shorter
std::u16string ToUnits(std::string_view text);
std::string FromUnits(std::u16string_view units);
size_t ByteAt(std::string_view text, int32_t unit);  // position conversion, both ways
int32_t UnitAt(std::string_view text, size_t byte);

// Characters as a person counts them
std::vector<std::string> Graphemes(std::string_view text);
std::string WithoutLastGrapheme(std::string_view text);
bool IsEmoji(std::string_view character);  // digits and "©" are none

// Code points
std::vector<char32_t> CodePoints(std::string_view text);
std::string FromCodePoint(char32_t c);
bool IsLetter(char32_t c);
bool IsDigit(char32_t c);  // 0 to 9 only
bool IsUpper(char32_t c);
bool IsSpace(char32_t c);

std::string Upper(std::string_view text);  // no language's special rules
std::string Lower(std::string_view text);
std::string Trim(std::string_view text);
std::string OneLine(std::string_view text);  // trimmed, with a blank where lines and tabs part its words
std::vector<std::string> Split(std::string_view text, std::string_view separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Replace(std::string_view text, std::string_view what, std::string_view with);
bool Contains(std::string_view text, std::string_view part);
std::string DigitsIn(std::string_view text);                 // 0 to 9, without all that stands between them
int CompareRussian(std::string_view a, std::string_view b);  // as a Russian dictionary sorts

// Numbers, with a decimal point whatever the machine's language
std::optional<int64_t> ToInt(std::string_view text);
std::optional<double> ToDouble(std::string_view text);
std::string FromDouble(double value);           // shortest form that reads back equal
std::string Fixed(double value, int decimals);  // half to even
std::string Format(std::string_view pattern, const std::vector<std::string>& values);  // "{0} из {1}"

// Makes "<" literal in text that other people wrote, so that it cannot pass as a tag.
std::string Literal(std::string_view text);

// Finds the first match of a regular expression: the whole match, then its groups ("" for an absent one).
std::vector<std::string> Match(std::string_view text, std::string_view expression, size_t from = 0);
std::vector<std::vector<std::string>> MatchAll(std::string_view text, std::string_view expression);

}  // namespace Engine::Strings
