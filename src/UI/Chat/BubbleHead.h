// BubbleHead: what stands above the text of a message: the author's titles, each on a line of its own, and
// his name. It is measured first, because the bubble must be wide enough for it.
#pragma once
#include <functional>
#include <vector>

#include "Net/Wire/WireChat.h"
#include "UI/U.h"

namespace TgChat {

struct Head {
    float w = 0, h = 0;  // 0 without one
    std::function<void(ObjectArg bubble)> draw = [](auto) {};
};
Head HeadOf(const NMsg& message, bool own, float most);
int32_t RankOf(const NMsg& message);  // of a member of the staff, 0 for others

}  // namespace TgChat
