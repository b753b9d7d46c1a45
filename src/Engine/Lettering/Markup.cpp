/*
 * Splits a text into spans of one look each and leaves the tags out. ReadMarkup goes from one '<'
 * to the next and keeps a list of open tags: ReadTag recognizes a tag, Apply opens or closes it,
 * and LookOf sums up what is open. What is no known tag, or closes nothing, stays in the text as
 * typed.
 */
#include "Engine/Lettering/Markup.h"

#include <charconv>

namespace Engine {
namespace {

enum class Kind { Bold, Italic, Size, Color };
struct Tag {
    Kind kind;
    bool closing = false;
    int size = 0;
    Color8 color;
};

template <class T>
std::optional<T> Number(std::string_view text, int base) {
    T value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, base);
    // The whole text must be a number: "12px" stops early and gives none, just as an overflow
    // does.
    if (error != std::errc() || end != text.data() + text.size() || text.empty()) return {};
    return value;
}

std::optional<Color8> ReadColor(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    auto value = Number<uint32_t>(text.substr(1), 16);
    if (!value) return {};
    // Six digits get full alpha: "#FF8000" becomes FF8000FF.
    uint32_t v = text.size() == 7 ? *value << 8 | 0xFF : *value;
    return Color8{uint8_t(v >> 24), uint8_t(v >> 16), uint8_t(v >> 8), uint8_t(v)};
}

// What stands between < and >; none when it is no tag of ours.
std::optional<Tag> ReadTag(std::string_view inside) {
    constexpr int largestSize = 500;
    Tag tag{Kind::Bold};
    if (inside.starts_with('/')) {
        tag.closing = true;
        inside.remove_prefix(1);
    }
    if (inside == "b") return tag;
    // The kind is set ahead of each comparison, so that a match can return the tag at once.
    tag.kind = Kind::Italic;
    if (inside == "i") return tag;
    tag.kind = Kind::Size;
    if (tag.closing && inside == "size") return tag;
    if (!tag.closing && inside.starts_with("size=")) {
        tag.size = Number<int>(inside.substr(5), 10).value_or(0);
        // A size that is unreadable, below 1 or above 500 falls through and ends as no tag.
        if (tag.size > 0 && tag.size <= largestSize) return tag;
    }
    tag.kind = Kind::Color;
    if (tag.closing && inside == "color") return tag;
    if (!tag.closing && inside.starts_with("color="))
        if (auto color = ReadColor(inside.substr(6))) {
            tag.color = *color;
            return tag;
        }
    return {};
}

Markup::Look LookOf(const std::vector<Tag>& open) {
    Markup::Look look;
    // Tags are in the order they were opened, so the innermost size or color wins, and the outer
    // one returns when it closes.
    for (const Tag& tag : open) switch (tag.kind) {
            case Kind::Bold:
                look.bold = true;
                break;
            case Kind::Italic:
                look.italic = true;
                break;
            case Kind::Size:
                look.size = tag.size;
                break;
            case Kind::Color:
                look.color = tag.color;
                break;
        }
    return look;
}

// False when there is nothing to close: the tag then shows as typed.
bool Apply(const Tag& tag, std::vector<Tag>& open) {
    if (!tag.closing) {
        open.push_back(tag);
        return true;
    }
    // The search runs from the innermost tag and need not stop at the last one: after "<b><i></b>"
    // italic stays open.
    for (size_t i = open.size(); i-- > 0;)
        if (open[i].kind == tag.kind) {
            open.erase(open.begin() + std::ptrdiff_t(i));
            return true;
        }
    return false;
}

}  // namespace

Markup ReadMarkup(std::string_view text, bool tags) {
    Markup markup;
    std::vector<Tag> open;
    size_t start = 0;
    size_t at = tags ? text.find('<') : std::string_view::npos;
    while (at != std::string_view::npos) {
        const size_t end = text.find('>', at);
        if (end == std::string_view::npos) break;
        // Taken before Apply changes the list, because the text ahead of the tag still has the old
        // look.
        const Markup::Look before = open.empty() ? Markup::Look{} : LookOf(open);
        auto tag = ReadTag(text.substr(at + 1, end - at - 1));
        if (tag && Apply(*tag, open)) {
            // Neighbouring tags leave nothing between them and make no span.
            if (at > start) markup.spans.push_back({start, at, before});
            start = end + 1;
            at = text.find('<', start);
        } else {
            // Goes on right after this '<' and not after the '>', so in "a < <b>b" the real tag is
            // still found.
            at = text.find('<', at + 1);
        }
    }
    // Tags left open reach to the end of the text.
    if (start < text.size()) markup.spans.push_back({start, text.size(), LookOf(open)});
    return markup;
}

}  // namespace Engine
