/*
 * Gives the auction's pages their common pieces: texts made from a lot, a price label that
 * flashes, and lists that redraw themselves. Follow rests on Live: each run compares the sign with
 * the one last drawn, and a difference clears and redraws the list through KeepFieldInPlace.
 */
#include "Apps/Auction/LotParts.h"

#include "Core/Art.h"
#include "Engine/ScrollView.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"

using namespace Engine;

namespace LotParts {

std::string ColorName(const Lot& lot) {
    const auto count = static_cast<int32_t>(Art::CarColorName.size());
    // The remainder of a negative number is negative in C++, hence the second step: with 12
    // colours, -1 gives (-1 + 12) % 12 = 11.
    return std::string(Art::CarColorName[static_cast<size_t>((lot.color % count + count) % count)]);
}

std::string SpacedNick(const std::string& nick) { return Strings::Literal(Strings::Replace(nick, "_", " ")); }

void OpenGarage() { Phone::I->OpenApp(AppId::Garage, 0); }

void Price::Show(const Lot& lot) {
    text_->SetText(Fmt::Rub(lot.current));
    // The constructor has already stored the first price, so a label doesn't flash merely for
    // being shown.
    if (lot.current == seen_) return;
    seen_ = lot.current;
    text_->object().GetOrAdd<Flash>()->Go(lot.playerLeads ? Signal::Green : Signal::Red);
}

void Live(Ui& ui, float interval, const Action& show) {
    show();
    ui.Live(show, interval);
}

// A list that grows above the field in which the player writes must not push it under the keyboard.
static void KeepFieldInPlace(ObjectArg list, const Action& grow) {
    auto scroll = list->GetInParents<ScrollView>();
    if (!scroll || !Phone::I->Typing()) return grow();
    auto content = scroll->content;
    const float before = content->rect.Height();
    grow();
    // The new height can be read only after a layout pass; growing from 600 to 640 then shifts the
    // content by 40.
    content->LayOutNow();
    content->rect.SetPosition(content->rect.Position() + Vec2{0, content->rect.Height() - before});
}

void Follow(Ui& ui, float spacing, std::function<std::string()> sign, std::function<void(Ui&)> draw) {
    // Starts without a value, which differs even from an empty sign, so the first run draws.
    // Copies of the callback share it.
    auto drawn = std::make_shared<std::optional<std::string>>();
    Live(ui, 0.5f, [list = ui.In(ui.Group(spacing)), drawn, sign, draw]() mutable {
        if (*drawn == sign()) return;
        *drawn = sign();
        KeepFieldInPlace(list.Root, [&] {
            U::Clear(list.Root);
            draw(list);
        });
    });
}

}  // namespace LotParts
