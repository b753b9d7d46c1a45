/*
 * Works on UTF-8 text by decoding it one code point at a time and, where it has to be rebuilt,
 * encoding it again; ICU supplies the character data, the grapheme breaks and the Russian order.
 * Functions that count in units convert between unit numbers and byte positions, with a shortcut
 * for ASCII, where the two are equal. Text rebuilt from code points carries U+FFFD in place of
 * broken bytes, while splitting, joining and replacing copy the bytes as they are.
 */
#include "Engine/Strings.h"

#include <unicode/brkiter.h>
#include <unicode/coll.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <memory>

namespace Engine::Strings {
namespace {

bool Ascii(std::string_view text) {
    // Bytes from 0x80 up turn negative as signed char. Plain char is unsigned on some platforms,
    // where the test would pass for everything without the cast.
    return std::all_of(text.begin(), text.end(), [](char c) { return static_cast<signed char>(c) >= 0; });
}

// The code point at a byte, which then moves behind it; U+FFFD for broken UTF-8.
char32_t Next(std::string_view text, size_t& byte) {
    int32_t at = 0;
    // Four bytes hold the longest UTF-8 sequence. `byte` must be below text.size(), as the macro
    // reads the first byte without looking at the length.
    auto rest = text.substr(byte, 4);
    UChar32 c;
    U8_NEXT_OR_FFFD(reinterpret_cast<const uint8_t*>(rest.data()), at, static_cast<int32_t>(rest.size()), c);
    byte += static_cast<size_t>(at);
    return static_cast<char32_t>(c);
}

int Units(char32_t c) { return c > 0xFFFF ? 2 : 1; }

void Append(std::string& text, char32_t c) {
    // The unsafe macro checks nothing: this keeps its output valid UTF-8 and within the four
    // bytes.
    if (c > 0x10FFFF || U_IS_SURROGATE(c)) c = 0xFFFD;
    char bytes[4];
    int32_t count = 0;
    U8_APPEND_UNSAFE(bytes, count, c);
    text.append(bytes, static_cast<size_t>(count));
}

template <class Map>
std::string EachCodePoint(std::string_view text, Map map) {
    std::string out;
    out.reserve(text.size());
    for (size_t byte = 0; byte < text.size();) Append(out, static_cast<char32_t>(map(Next(text, byte))));
    return out;
}

std::string_view TrimView(std::string_view text) {
    // An `end` of 0 means that only blanks have come so far. " a b " sets begin to 1 at the "a"
    // and end to 4 behind the "b", so the inner blank stays; all blanks give "".
    size_t begin = 0, end = 0;
    for (size_t byte = 0; byte < text.size();) {
        size_t at = byte;
        if (IsSpace(Next(text, byte))) continue;
        if (!end) begin = at;
        end = byte;
    }
    return text.substr(begin, end - begin);
}

template <class T>
std::optional<T> ToNumber(std::string_view text) {
    text = TrimView(text);
    // from_chars knows "-" but not "+", so the plus goes first. Without the second test "+-5"
    // would be read as -5.
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        if (text.starts_with('-')) return {};
    }
    T value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // `end` must reach the end of the text, which refuses "12a"; a number too large for T arrives
    // here as an error.
    if (text.empty() || error != std::errc() || end != text.data() + text.size()) return {};
    return value;
}

}  // namespace

int32_t Length(std::string_view text) { return UnitAt(text, text.size()); }

size_t ByteAt(std::string_view text, int32_t unit) {
    if (unit <= 0) return 0;
    if (Ascii(text.substr(0, static_cast<size_t>(unit))))
        return std::min(text.size(), static_cast<size_t>(unit));
    size_t byte = 0;
    while (byte < text.size()) {
        size_t next = byte;
        // In "a😀b" unit 2 lies inside the emoji: "a" leaves 1, the emoji makes it -1, and the
        // answer is byte 1. Unit 3 comes out at exactly 0 behind the emoji, at byte 5.
        unit -= Units(Next(text, next));
        if (unit < 0) break;  // in the middle of a character: its beginning
        byte = next;
        if (!unit) break;
    }
    return byte;
}

int32_t UnitAt(std::string_view text, size_t byte) {
    text = text.substr(0, byte);
    if (Ascii(text)) return static_cast<int32_t>(text.size());
    int32_t units = 0;
    for (size_t at = 0; at < text.size();) units += Units(Next(text, at));
    return units;
}

std::string Part(std::string_view text, int32_t start, int32_t length) {
    start = std::max(start, 0);
    if (length <= 0) return "";
    size_t from = ByteAt(text, start);
    // A part that would begin inside a character begins behind it.
    if (UnitAt(text, from) < start && from < text.size()) {
        Next(text, from);
        // The skipped half still counts, so the part ends where it would have: units 2 and 3 of
        // "a😀b" are half an emoji and "b", and the result is "b".
        length--;
    }
    return std::string(text.substr(from, ByteAt(text.substr(from), length)));
}

std::string Cut(std::string_view text, int32_t length) { return Part(text, 0, length); }

std::u16string ToUnits(std::string_view text) {
    std::u16string units;
    // Enough for any text: no UTF-8 sequence gives more units than it has bytes.
    units.reserve(text.size());
    for (size_t byte = 0; byte < text.size();) {
        char32_t c = Next(text, byte);
        if (c > 0xFFFF)
            units += static_cast<char16_t>(U16_LEAD(c)), units += static_cast<char16_t>(U16_TRAIL(c));
        else
            units += static_cast<char16_t>(c);
    }
    return units;
}

std::string FromUnits(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (size_t i = 0; i < units.size(); i++) {
        char32_t c = units[i];
        // 0xD83D followed by 0xDE00 becomes U+1F600, and i++ passes over the second half. A half
        // without its partner reaches Append, which turns it into U+FFFD.
        if (U16_IS_LEAD(c) && i + 1 < units.size() && U16_IS_TRAIL(units[i + 1]))
            c = static_cast<char32_t>(U16_GET_SUPPLEMENTARY(c, units[i + 1])), i++;
        Append(text, c);
    }
    return text;
}

std::vector<std::string> Graphemes(std::string_view text) {
    std::vector<std::string> parts;
    // "\r\n" is the one case where two ASCII characters form a single grapheme.
    if (Ascii(text) && !Contains(text, "\r\n")) {
        for (char c : text) parts.emplace_back(1, c);
        return parts;
    }
    UErrorCode status = U_ZERO_ERROR;
    // Costly to create, so made once per thread; not shared between threads, because it holds the
    // text and the position of the current walk.
    thread_local std::unique_ptr<icu::BreakIterator> breaks(
        icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), status));
    const auto units = ToUnits(text);
    if (!breaks) {  // no ICU data on this machine
        for (char32_t c : CodePoints(text)) parts.push_back(FromCodePoint(c));
        return parts;
    }
    // `units` must outlive the walk below. The breaks come as unit positions, so they index
    // `units` directly.
    icu::UnicodeString whole(false, units.data(), static_cast<int32_t>(units.size()));  // shares the units
    breaks->setText(whole);
    for (int32_t from = breaks->first(), to = breaks->next(); to != icu::BreakIterator::DONE;
         from = to, to = breaks->next())
        parts.push_back(FromUnits(std::u16string_view(units).substr(size_t(from), size_t(to - from))));
    return parts;
}

std::string WithoutLastGrapheme(std::string_view text) {
    auto parts = Graphemes(text);
    if (!parts.empty()) parts.pop_back();
    return Join(parts, "");
}

std::vector<char32_t> CodePoints(std::string_view text) {
    std::vector<char32_t> points;
    points.reserve(text.size());
    for (size_t byte = 0; byte < text.size();) points.push_back(Next(text, byte));
    return points;
}

std::string FromCodePoint(char32_t c) {
    std::string text;
    Append(text, c);
    return text;
}

bool IsEmoji(std::string_view character) {
    constexpr UChar32 firstPicture = 0x2300;  // what Unicode lists before it are letters, digits and arrows
    const auto points = CodePoints(character);
    // Empty text gives 0, which is below firstPicture and so no emoji. Only the first code point
    // decides: a keycap "1️⃣" is judged by its digit.
    const auto first = points.empty() ? 0 : static_cast<UChar32>(points.front());
    return first >= firstPicture && u_hasBinaryProperty(first, UCHAR_EMOJI);
}

bool IsLetter(char32_t c) { return u_isalpha(static_cast<UChar32>(c)); }
bool IsDigit(char32_t c) { return c >= '0' && c <= '9'; }
bool IsUpper(char32_t c) { return u_isupper(static_cast<UChar32>(c)); }
bool IsSpace(char32_t c) { return u_isUWhiteSpace(static_cast<UChar32>(c)); }

// One code point gives exactly one, so "ß" stays "ß" and does not become "SS".
std::string Upper(std::string_view text) {
    return EachCodePoint(text, [](char32_t c) { return u_toupper(static_cast<UChar32>(c)); });
}
std::string Lower(std::string_view text) {
    return EachCodePoint(text, [](char32_t c) { return u_tolower(static_cast<UChar32>(c)); });
}

std::string Trim(std::string_view text) { return std::string(TrimView(text)); }

std::string OneLine(std::string_view text) {
    std::string line;
    for (const char c : text) {
        // Unsigned, or the bytes of Cyrillic letters could be negative and pass for control
        // characters. A run of these adds one blank at most: "a\r\n\tb" becomes "a b".
        const bool parts = static_cast<unsigned char>(c) < ' ';
        if (!parts || !line.ends_with(' ')) line += parts ? ' ' : c;
    }
    return Trim(line);
}

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
    std::vector<std::string> parts;
    // An empty separator would be found at 0 again and again without shortening the text.
    if (separator.empty()) return {std::string(text)};
    for (size_t at; (at = text.find(separator)) != text.npos; text.remove_prefix(at + separator.size()))
        parts.emplace_back(text.substr(0, at));
    // What is left is a part too, even when empty: "a::b" at ":" gives "a", "" and "b", and empty
    // text gives one empty part.
    parts.emplace_back(text);
    return parts;
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string text;
    for (size_t i = 0; i < parts.size(); i++) {
        if (i) text += separator;
        text += parts[i];
    }
    return text;
}

std::string Replace(std::string_view text, std::string_view what, std::string_view with) {
    if (what.empty()) return std::string(text);
    // Splitting ends before `with` comes in, so inserted text is not searched again, even if it
    // contains `what`.
    return Join(Split(text, what), with);
}

bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

std::string DigitsIn(std::string_view text) {
    std::string digits;
    std::ranges::copy_if(text, std::back_inserter(digits), [](char c) { return c >= '0' && c <= '9'; });
    return digits;
}

int CompareRussian(std::string_view a, std::string_view b) {
    static const std::unique_ptr<const icu::Collator> order = [] {
        UErrorCode status = U_ZERO_ERROR;
        return std::unique_ptr<const icu::Collator>(icu::Collator::createInstance(icu::Locale("ru"), status));
    }();
    // Without ICU's data the bytes decide, which puts "ё" behind "я".
    if (!order) return a.compare(b);
    UErrorCode status = U_ZERO_ERROR;
    auto piece = [](std::string_view t) {
        return icu::StringPiece(t.data(), static_cast<int32_t>(t.size()));
    };
    return order->compareUTF8(piece(a), piece(b), status);
}

std::optional<int64_t> ToInt(std::string_view text) { return ToNumber<int64_t>(text); }

std::optional<double> ToDouble(std::string_view text) {
    auto value = ToNumber<double>(text);
    if (value && !std::isfinite(*value)) return {};  // "inf" and "nan" are words, not numbers
    return value;
}

std::string FromDouble(double value) {
    char text[32];
    // The shortest form of a double takes at most 24 characters. to_chars writes no closing zero,
    // so the returned pointer marks the end.
    return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

std::string Fixed(double value, int decimals) {
    char text[400];  // the largest double has 309 digits before the point
    // Keeps the result inside the buffer: sign, 309 digits, point and 60 decimals make 371
    // characters.
    decimals = std::clamp(decimals, 0, 60);
    std::string out(text,
                    std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, decimals).ptr);
    // -0.04 with one decimal prints as "-0.0" and becomes "0.0"; "-0.1" has another digit and
    // keeps its sign.
    if (out.starts_with('-') && out.find_first_not_of("-0.") == out.npos) out.erase(0, 1);  // no "-0"
    return out;
}

std::string Format(std::string_view pattern, const std::vector<std::string>& values) {
    std::string text;
    for (size_t i = 0; i < pattern.size(); i++) {
        if (pattern[i] == '{') {
            size_t number = 0;
            auto begin = pattern.data() + i + 1, end = pattern.data() + pattern.size();
            auto [stop, error] = std::from_chars(begin, end, number);
            // `stop` is compared with the end before it is read, for a pattern that breaks off
            // like "{1". A number without a value stays as written: "{0} из {2}" with "3" and "5"
            // gives "3 из {2}".
            if (error == std::errc() && stop != end && *stop == '}' && number < values.size()) {
                text += values[number];
                // On the closing brace, which the loop's i++ then passes. Only the pattern is
                // walked, so braces inside a value are left alone.
                i = static_cast<size_t>(stop - pattern.data());
                continue;
            }
        }
        text += pattern[i];
    }
    return text;
}

// An invisible joiner behind each "<" keeps it from beginning a tag. It can be applied twice.
std::string Literal(std::string_view text) { return Replace(Replace(text, "<\u2060", "<"), "<", "<\u2060"); }

}  // namespace Engine::Strings
