// The first tab: how much, with which words, and what others have given.
#include "Apps/Charity/Fund.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Time/GameClock.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Fund {
namespace {

// The ready sums of the chips; any other comes from the sheet under them.
constexpr int64_t Usual[] = {10'000, 100'000, 1'000'000, 10'000'000};

// What the player has chosen so far. It outlives the page, so neither the sum nor the typed wish
// is lost when a refresh builds the page anew.
struct Gift {
    int64_t amount = 100'000;
    std::string wish;
};
Game::OfPlayer<Gift> gift;
// Counts as true while a donation is on the way; Donate and the button both look at it.
ServerAction<NCharityRes> giving;

// Used by the chips and by the sheet for a sum of one's own. The redraw brings the large figure,
// the marked chip and the button's text up to date.
void Choose(int64_t amount) {
    gift->amount = amount;
    Phone::I->RefreshNow();
}

// Donating -------------------------------------------------------------------------------------------------

// Two questions may have been open: only the first yes counts while its gift is on the way.
void Send(const Gift& what) {
    // The sum is captured separately because the player may pick another one before the reply
    // arrives, and the thanks must name what was really given. The wish is cleared only in the
    // callback, so it is still there while the request is under way.
    giving.Pay(
        {.sum = what.amount, .title = "Благотворительность", .refund = "Возврат: пожертвование не прошло"},
        "/api/charity/donate", NCharityReq{what.amount, what.wish}, [amount = what.amount](auto& reply) {
            // The reply is a whole new state of the fund, so totals, feed and boards change at
            // once instead of waiting for the next poll.
            fund.Take(reply);
            gift->wish.clear();
            Sfx::Win();
            Phone::I->Toast("Спасибо за доброе дело! " + Fmt::Rub(amount) + " — в ленте добрых дел");
        });
}

// Checks that can fail at once come before the question: a donation under way, then the minimum,
// then the money.
void Donate() {
    if (giving) return;
    // A copy: the question names this sum, and exactly this gift is sent on a yes, even if the
    // choice has changed since.
    const Gift what = *gift;
    if (what.amount < NCharityReq::Least)
        return Phone::I->Toast("Минимум " + Fmt::Rub(NCharityReq::Least), true);
    if (Game::Spendable() < what.amount)
        return Phone::I->Toast("Не хватает денег — нужно " + Fmt::Rub(what.amount), true);
    Phone::I->Alert("Пожертвовать " + Fmt::Rub(what.amount) + "?",
                    "Деньги уйдут из игры безвозвратно, а ваше имя появится в ленте добрых дел." +
                        Game::BesidesAccount(what.amount),
                    {{"Отмена", {}, Btn::Ghost}, {"Пожертвовать", [=] { Send(what); }, Btn::Primary}});
}

// The page -------------------------------------------------------------------------------------------------

void Welcome(Ui& ui, const NCharityRes& state) {
    auto hero = Lux::Hero(
        ui, M, U::Hex("#3A1222"), U::Hex("#08040A"), {1, 0.42f, 0.55f, 0.18f},
        "Благотворительный фонд «Вендаро»", "Добрые дела",
        "Пожертвуйте сколько не жалко. Деньги уходят из игры, а ваше имя — в ленту добрых дел.", Rose, 28);
    auto heart = U::Sprite(hero.deco, Icons::Get(Ic::Heart), Color{1, 0.45f, 0.6f, 0.08f}, "Heart");
    U::Place(heart, 0.5f, 0.5f, 0, 10, 220, 220);
    auto beat = heart->object().Add<Pulse>();
    beat->speed = 0.5f;
    beat->amount = 0.05f;
    Lux::Stats(hero, M,
               {{"Собрано всего", Fmt::Short(state.total), GoldHi},
                {"За неделю", Fmt::Short(state.week), Rose},
                {"Ваш вклад", state.mine < 1 ? "—" : Fmt::Short(state.mine), White}});
    // Everything above is for all players; the pill below is only for those within the patrons'
    // ranks.
    if (!Patron(state.myRank)) return;
    Ui row = hero.In(hero.Row(26, 0, Align::MiddleCenter));
    Lux::Pill(row.Root, "Вы Меценат · " + std::to_string(state.myRank) + "-е место", M, true, 12);
}

void Amounts(Ui& box) {
    Ui row = box.In(box.Row(36, 8, Align::MiddleCenter, true));
    // A chip is marked when its sum equals the chosen one, so after a sum such as 250'000 none is
    // marked.
    for (const int64_t amount : Usual)
        Lux::Chip(row.Root, Fmt::Short(amount), M, gift->amount == amount, [=] { Choose(amount); });
    Lux::WideButton(box, "Своя сумма", M,
                    [] {
                        // The upper bound never falls below the lower one: a player with less than
                        // the minimum still gets a valid range, and Donate then tells him that the
                        // money is short.
                        Widgets::AmountSheet(
                            "Пожертвование", "Любая сумма от " + Fmt::Rub(NCharityReq::Least),
                            std::max(NCharityReq::Least, Game::Spendable()), NCharityReq::Least, Choose);
                    },
                    {.icon = Ic::Edit, .solid = false, .h = 42, .textSize = 15});
}

void HowMuch(Ui& ui) {
    Lux::Header(ui, "Сумма", "Сколько не жалко", Rose);
    Ui box = Lux::Box(ui, M, 18, CardTop, CardBottom);
    auto figure = box.W("", 34, U::Wt::Bold, White, Align::MiddleCenter);
    // The text is created empty and filled here, with Fmt::Rub giving the number its form.
    Lux::Count(figure, "charity", gift->amount, Fmt::Rub);
    Amounts(box);
    // Typing only stores the text and asks for no redraw, so the field is not rebuilt under the
    // player's fingers.
    box.Input("Пожелание (необязательно)", gift->wish, [](const std::string& typed) { gift->wish = typed; },
              {.limit = NCharityReq::LongestText, .icon = Ic::Comment});
    // While a donation is on the way the button says so and is disabled; the pulse is added only
    // when it can be pressed.
    auto give = Lux::WideButton(box, giving ? "Отправляем…" : "Пожертвовать " + Fmt::Rub(gift->amount), M,
                                Donate, {.icon = Ic::Heart, .enabled = !giving, .h = 54, .textSize = 15});
    if (!giving) give->Add<LuxPulse>();
}

void GoodDeeds(Ui& ui, const NCharityRes& state) {
    const auto size = static_cast<int64_t>(state.recent.size());
    // The second and the third form are the same word here: 1 последнее, 3 последних, 7 последних.
    const auto count = std::to_string(size) + " " + Fmt::Plural(size, "последнее", "последних", "последних");
    Lux::Header(ui, "Только что", "Лента добрых дел", Rose,
                [=, none = state.recent.empty()] { return none ? "" : count; });
    if (state.recent.empty()) {
        Ui box = Lux::Box(ui, M, 18, CardTop, CardBottom);
        box.Label("Пока никто не жертвовал — станьте первым.", 14, ui.T.sub);
        return;
    }
    auto list = Lux::List(ui, M, CardTop, CardBottom);
    // A gift without a wish gets a fixed sentence in place of the quotation. Fmt::Ago takes the
    // time passed and not a date, hence the subtraction from the game's clock.
    for (auto& given : state.recent)
        list.Item(Ic::Heart, Rose, Strings::Literal(given.nick) + " · " + Fmt::Short(given.amount),
                  given.text.empty() ? "пожертвовал(а) на благотворительность"
                                     : "«" + Strings::Literal(given.text) + "»",
                  Fmt::Ago(Game::Now() - static_cast<double>(given.time)),
                  [player = given.player] { NetUi::PlayerSheet(player); });
}

}  // namespace

// Builds the page from top to bottom out of one state. With no donors yet, an invitation replaces
// the count, so "0 игроков" is not shown.
void Give(Ui& ui, const NCharityRes& state) {
    Welcome(ui, state);
    HowMuch(ui);
    ui.Sub(state.donors < 1 ? "Станьте первым на доске почёта — десять самых щедрых носят значок «Меценат»."
                            : "Уже помогли: " + std::to_string(state.donors) + " " +
                                  Fmt::Plural(state.donors, "игрок", "игрока", "игроков") +
                                  ". Десять самых щедрых носят значок «Меценат» в чате и профиле.",
           12);
    GoodDeeds(ui, state);
}

}  // namespace Fund
