// What the bidders say about a lot.
#include "Apps/Auction/LotPage.h"
#include "Apps/Auction/LotParts.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Time/GameClock.h"
#include "Net/Trade/NetTrade.h"
#include "UI/Keyboard/PhoneInput.h"

using namespace Engine;

namespace {

void Comment(Ui& list, const LotComment& comment) {
    const auto ago = Fmt::Ago(Game::Now() - comment.time);
    // The player's own comments are recognised by name alone, and get neither avatar nor author.
    if (comment.author == Game::ShortName()) return list.Bubble(comment.text, true, "", ago);
    Ui row = list.In(list.Row(-1, 8, Align::UpperLeft));
    row.Avatar(comment.ava, comment.author, 30);
    auto column = row.Group(0);
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    row.In(column).Bubble(comment.text, false, Strings::Replace(comment.author, "_", " "), ago);
}

// What the player is writing. The page may be built anew meanwhile.
struct Draft {
    int32_t lot = 0;
    std::string text;
};
Game::OfPlayer<Draft> draft;

void Write(Ui& ui, const AuctionApp::LotPtr& lot) {
    Ui row = ui.In(ui.Row(52, 8));
    // The draft outlives the page: text typed for lot 7 is back in the field when that page is
    // rebuilt, while opening lot 9 replaces it with an empty draft.
    if (draft->lot != lot->id) *draft = {lot->id, ""};
    auto field =
        row.Input("Написать комментарий…", draft->text, [](const std::string& text) { draft->text = text; },
                  {.limit = NCommentReq::LongestText, .icon = Ic::Comment});
    U::LE(field, {.w = 0, .flexW = 1, .minW = 0});
    auto send = U::Img(row.Root, ui.T.accent, 22, "Send");
    U::LE(send, {.h = 44, .w = 44, .flexW = 0});
    U::Stretch(U::Sprite(send, Icons::Get(Ic::Up), White), 12, 12, 12, 12);
    field->returnLabel = "Отправить";
    field->onReturn = [field, lot] {
        auto text = Strings::Trim(draft->text);
        // A blank comment, or one that NetTrade::Comment turns down, leaves the field and draft as
        // they are, so the player can try again.
        if (text.empty() || !NetTrade::Comment(lot, text)) return;
        // Both must be emptied: a draft left behind would fill the field again at the next build.
        draft->text.clear();
        field->SetText("");
    };
    // Passes on the handler set just above, so it has to come after that assignment.
    U::Clickable(send, field->onReturn);
}

}  // namespace

void LotPage::Talk(Ui& ui, const LotPtr& lot) {
    ui.Section("Обсуждение");
    LotParts::Follow(
        ui, 8, [lot] { return std::to_string(lot->comments.size()); },
        [lot](Ui& list) {
            if (lot->comments.empty()) list.Sub("Комментариев пока нет — будьте первым.");
            const size_t count = lot->comments.size();
            // Shows the last eight: of 11 comments it starts at index 3. The test comes before the
            // subtraction because size_t would wrap round below zero.
            for (size_t i = count > 8 ? count - 8 : 0; i < count; ++i) Comment(list, *lot->comments[i]);
        });
    // Stands outside the followed list, whose redraw would otherwise clear the field as well.
    Write(ui, lot);
}
