// Founding a club. It costs money, so the server keeps it as a paid operation: an answer that is lost founds
// no club for nothing, and takes no money for none.
#include "Apps/Clubs/OwnClub.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ClubPerks.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;
using Strings::Trim;

namespace {

using App = ClubsApp;

using Draft = std::shared_ptr<NClubReq>;
Game::OfPlayer<Draft> kept;  // until the club is founded

// Sends the paid request. The draft is dropped and the sheet closed only in the callback, so a
// refusal leaves the form filled in for another try.
void Found(const NClubReq& club, const Action& close) {
    OwnClub::asking.Pay({NClub::PriceToFound, "Регистрация клуба [" + Strings::Upper(club.tag) + "]",
                         "Возврат: клуб не создан"},
                        "/api/clubs", club, [close](auto& reply) {
                            *kept = nullptr;
                            close();
                            App::clubs.Forget();
                            App::LoadClubs();
                            Net::RefreshMe();
                            // No check of the rank as in TakeMembership: the founder belongs to
                            // the club that this reply carries.
                            NetGame::SetClub(reply->club.get());
                            Sfx::Win();
                            Phone::I->Toast("Клуб создан");
                        });
}

// Checks the money and the lengths, then asks for confirmation; Found does the sending.
void AskToFound(const Draft& draft, const Action& close) {
    // The button was enabled by the balance at the time it was drawn. The account may have shrunk
    // since, so it is looked at again on the press.
    if (Game::S->account < NClub::PriceToFound)
        return Phone::I->Toast("Нужно " + Fmt::Rub(NClub::PriceToFound) + " на счёте", true);
    // Works on a copy: the trimmed texts are sent, while the form keeps what was typed.
    NClubReq club = *draft;
    club.name = Trim(club.name);
    club.tag = Trim(club.tag);
    club.desc = Trim(club.desc);
    // Measured after trimming, so a name of five spaces has length 0 and is turned down.
    if (Strings::Length(club.name) < NClub::ShortestName || Strings::Length(club.tag) < NClub::ShortestTag)
        return Phone::I->Toast(
            Strings::Format("Название от {0} символов, тег от {1}",
                            {std::to_string(NClub::ShortestName), std::to_string(NClub::ShortestTag)}),
            true);
    // The confirm button holds its own copy of `club`, so what is founded is what this question
    // named, whatever happens to the draft meanwhile.
    Phone::I->Alert("Создать «" + Literal(club.name) + "»?",
                    "Со счёта спишется " + Fmt::Rub(NClub::PriceToFound) +
                        ". Деньги не возвращаются, даже если клуб распустить." +
                        Game::BesidesAccount(NClub::PriceToFound),
                    {{"Отмена", {}, Btn::Ghost}, {"Создать", [=] { Found(club, close); }, Btn::Primary}});
}

void Price(Ui& ui) {
    // Positive when the account falls short: with 300 less than the price, `missing` is 300 and
    // the line turns red. At exactly the price it is 0 and nothing is missing.
    const int64_t account = Game::S->account, missing = NClub::PriceToFound - account;
    Ui card = ui.In(ui.Card(14, 6, App::Gold.WithAlpha(0.12f)));
    Ui row = card.In(card.Row());
    row.IconBadge(Ic::Wallet, App::Gold, 40);
    row.TwoLine("Регистрация клуба · " + Fmt::Rub(NClub::PriceToFound),
                "На счёте: " + Fmt::Rub(account) + (missing > 0 ? " — не хватает " + Fmt::Rub(missing) : ""),
                15, {}, missing > 0 ? NetUi::Red : White.WithAlpha(0.7f));
}

// The inputs write straight into the shared draft, so a rebuild of the sheet, such as the one
// after picking a way to join, loses no text.
void Form(Ui& ui, const Draft& draft) {
    Price(ui);
    ui.Caption("Название");
    ui.Input("Например: Питерские вендароы", draft->name, [draft](auto& text) { draft->name = text; },
             {.limit = NClub::LongestName, .icon = Ic::Users});
    ui.Caption(OwnClub::TagHint());
    ui.Input("SPB", draft->tag, [draft](auto& text) { draft->tag = text; },
             {.limit = NClub::LongestTag,
              .content = static_cast<int>(InputField::Content::LettersAndDigits),
              .icon = Ic::Tag});
    ui.Caption("Описание");
    ui.Input("Чем живёт клуб", draft->desc, [draft](auto& text) { draft->desc = text; },
             {.limit = NClub::LongestDesc, .icon = Ic::Text});
    ui.Caption("Вступление");
    // The picked index is stored as the mode itself, which works because JoinNames stands in the
    // order of JoinMode: 1 is by request. The refresh is needed to redraw the choice.
    ui.Segments({App::JoinNames.begin(), App::JoinNames.end()}, draft->joinMode,
                [draft, refresh = ui.Refresh](int picked) {
                    draft->joinMode = picked;
                    refresh();
                });
    const bool enough = Game::S->account >= NClub::PriceToFound;
    const auto& asking = OwnClub::asking;
    // A request under way goes before the lack of money in the label, and either of them disables
    // the button.
    ui.Button(asking   ? "Создаём…"
              : enough ? "Создать за " + Fmt::Short(NClub::PriceToFound)
                       : "Не хватает денег на счёте",
              [draft, close = ui.Close] { AskToFound(draft, close); },
              {.icon = Ic::Plus, .enabled = enough && !asking});
    ui.Sub(
        "Вы станете президентом: назначаете должности и оклады, управляете общаком, бизнесами и заявками на "
        "вступление. Уровень клуба растёт от активности участников.",
        11);
}

}  // namespace

void ClubsApp::CreateSheet() {
    // Made on the first opening and then kept, so a sheet closed halfway resumes where it was. The
    // builder below holds the draft by its own pointer, which stays valid when Found clears
    // `kept`.
    if (!*kept) *kept = std::make_shared<NClubReq>(NClubReq{.joinMode = ByRequest});
    Phone::I->Sheet("Новый клуб", [draft = *kept](Ui& ui) { Form(ui, draft); }, &th);
}
