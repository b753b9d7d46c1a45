// Markup: the tags of a text, taken apart. Engine-internal.
#pragma once
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "Engine/Graphic.h"

namespace Engine {

struct Markup {
    struct Look {
        bool bold = false, italic = false;
        int size = 0;  // 0 = the element's own
        std::optional<Color8> color;
    };
    struct Span {
        size_t from, to;  // bytes of the text, without any tag
        Look look;
    };
    std::vector<Span> spans;
};

Markup ReadMarkup(std::string_view text, bool tags);

}  // namespace Engine
