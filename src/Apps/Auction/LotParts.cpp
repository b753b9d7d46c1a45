#include "Apps/Auction/LotParts.h"

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Motion.h"

using namespace Engine;

namespace LotParts {

std::string ColorName(const Lot& lot) {
    const auto count = static_cast<int32_t>(Art::CarColorName.size());
    return std::string(Art::CarColorName[static_cast<size_t>((lot.color % count + count) % count)]);
}

std::string SpacedNick(const std::string& nick) { return Strings::Literal(Strings::Replace(nick, "_", " ")); }

void Price::Show(const Lot& lot) {
    text_->SetText(Fmt::Rub(lot.current));
    if (lot.current == seen_) return;
    seen_ = lot.current;
    text_->object().GetOrAdd<Flash>()->Go(U::Hex(lot.playerLeads ? "#4ADE80" : "#F87171"));
}

void Live(Ui& ui, float interval, const Action& show) {
    show();
    ui.Live(show, interval);
}

void Follow(Ui& ui, float spacing, std::function<size_t()> length, std::function<void(Ui&)> draw) {
    auto drawn = std::make_shared<std::optional<size_t>>();
    Live(ui, 0.5f, [list = ui.In(ui.Group(spacing)), drawn, length, draw]() mutable {
        if (*drawn == length()) return;
        *drawn = length();
        U::Clear(list.Root);
        draw(list);
    });
}

}  // namespace LotParts
