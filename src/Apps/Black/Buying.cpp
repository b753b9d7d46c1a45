// A plate is bought: the seller with his reviews, the transfer that may end in nothing, and the plate that
// rolls.
#include "Apps/Black/BlackApp.h"
#include "Engine/Canvas.h"
#include "Engine/Strings.h"
#include "Engine/Task.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Reviews.h"
#include "Game/Tables/Data.h"
#include "Net/Trade/PlateReg.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"
#include "UI/Phone/Aurora.h"
#include "UI/Phone/Toasts.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = BlackApp;
using Offer = std::shared_ptr<PlateOffer>;

// The reveal -----------------------------------------------------------------------------------------------

struct Prize {
    // The plate as the offer named it; both parts together decide the tier and the value.
    std::string num, reg;
    bool rolled = false;
    int32_t Tier() const { return Plates::Tier(Plates::Score(num, reg)); }
};

// The two lines of text under the stage. They are handles, so the struct can be copied into the
// coroutine and its callback and still changes the same texts.
struct Captions {
    Ref<Text> tier, value;
    void Tell(const Prize& prize) const {
        tier->SetText(Data::At(Plates::TierNames(), prize.Tier()));
        tier->SetColor(Plates::TierColor(prize.Tier()));
        value->SetText("≈ " + Fmt::Rub(Plates::Value(prize.num, prize.reg)) + " · уже в резерве");
    }
};

// The parameters are taken by value because the coroutine goes on after BuildReveal has returned;
// references to its locals would dangle at the first co_await.
Task RollSoon(Ref<PlateView> plate, Captions captions, Prize prize) {
    co_await Seconds(0.35);
    plate->Roll(prize.num, prize.reg, prize.Tier(), [=] {
        // The roll ends later than it began, and the sheet may be gone by then. Both captions
        // stand on the same sheet, so testing one is enough.
        if (!captions.tier) return;
        captions.Tell(prize);
        captions.tier->object().Get<Flash>()->Go(White);
    });
}

// The prize comes by reference because the build marks it as rolled, and the next build of the
// same sheet must see that mark.
void BuildReveal(Ui& ui, Prize& prize) {
    auto stage = U::Img(ui.Root, App::Ink, 22, "Stage");
    U::LE(stage, 170);
    stage->object().Add<Mask>();
    Aurora::Create(stage, 0.8f, {"#EF233C", "#7F1D1D", "#FF4D6D", "#3B0A10", "#050505"});

    const bool landed = std::exchange(prize.rolled, true);  // a sheet that is rebuilt rolls no second time
    // The blank region has as many digits as the real one will show: "777" starts from "000" and
    // "77" from "00".
    const auto blank = prize.reg.size() > 2 ? "000" : "00";
    auto plate =
        Widgets::Plate(U::Place(U::New("Plate", stage), 0.5f, 0.5f, 0, 0, 310, 310 * MetalPlate::Ratio),
                       landed ? prize.num : "А000АА", landed ? prize.reg : blank, 310);
    // On a first build these are placeholders until the roll ends and Tell fills them; on a
    // rebuild Tell replaces them at once, in the branch below.
    const Captions captions{ui.W("Выбиваем номер…", 22, U::Wt::Bold, ui.T.sub, Align::MiddleCenter),
                            ui.W(" ", 14, U::Wt::Medium, ui.T.sub, Align::MiddleCenter)};
    // RollSoon fetches this component from the same object when the plate has landed, so it has to
    // be added before the roll is started.
    captions.tier->object().Add<Flash>();
    Lux::WideButton(ui, "В резерв", App::R, ui.Close, {.icon = Ic::Check, .h = 48});
    if (landed)
        captions.Tell(prize);
    else
        stage->object().Run([=] { return RollSoon(plate, captions, prize); });
}

// Only the number and region are copied out of the offer. The prize is shared with the build
// function, so its mark outlives each single build of the sheet.
void Reveal(const PlateOffer& offer) {
    auto prize = std::make_shared<Prize>(offer.num, offer.reg);
    Phone::I->Sheet("Номер ваш", [prize](Ui& ui) { BuildReveal(ui, *prize); }, &App::th);
}

// The transfer ---------------------------------------------------------------------------------------------

void Pay(const PlateOffer& offer) {
    // A purchase can fail in two ways: with a reason, which BuyPlate returns as text, or with an
    // empty reason and this flag set. Testing the text alone would take a vanished seller for a
    // success.
    bool cheated = false;
    const auto why = Game::BuyPlate(offer, cheated);
    const bool got = why.empty() && !cheated;
    if (!got) Game::GiveUpPlate(offer.num, offer.reg);  // the registry has set it aside for him
    if (cheated) App::Cheated("Продавец исчез с деньгами");
    const bool here = Phone::CurrentApp() == AppId::Black;  // the registry may have taken its time
    // Away from this app the message is all the player gets of his purchase; inside it the message
    // stays empty, since the reveal tells the news.
    Phone::I->Res(why, got && !here ? "Номер куплен — он в резерве" : "", got);
    if (got && here) Reveal(offer);
}

// One transfer runs at a time for the whole app. This and the id below are also what Paying reads
// to lock the button of that offer.
UnderWay claiming;
int32_t claimed = 0;  // the offer, whoever plays

// The plate is claimed in the registry first, and only a positive answer leads to Pay. On a
// refusal BuyPlate is never reached and the offer leaves the showcase.
void Transfer(const Offer& offer) {
    if (claiming.MustWait(claimed != offer->id)) return;
    // Set only after the check above. A refused tap on another offer would otherwise overwrite the
    // id of the transfer still under way, and Paying would point to the wrong one.
    claimed = offer->id;
    // The closure holds the shared pointer, so the offer stays alive until the answer, even if the
    // showcase has dropped it meanwhile.
    auto answered = [offer](bool free) {
        Toasts::EndProgress();
        if (free) return Pay(*offer);
        Game::Remove(Game::S->black, *offer);
        Game::MarkChanged();
        Phone::I->Toast("Этот номер уже у другого игрока — продавец снял объявление", true);
    };
    PlateReg::Claim(offer->num, offer->reg, claiming.Until(answered));
    // Tested after the call, since the answer may already have come within it; then nothing is
    // under way and there is no progress to announce.
    if (claiming) Phone::I->Toast("Переводим деньги…");
}

void Ask(const Offer& offer) {
    // The record is noted when the question is put and tested when it is answered, so a late yes
    // cannot spend the money of another game.
    auto transfer = [offer, same = Game::SameRecord()] {
        if (same) Transfer(offer);
    };
    Phone::I->Alert(
        "Перевести деньги?",
        Strings::Format("{0} за {1}.\nПродавец {2}, рейтинг {3}. Шанс кидалова ≈ {4}.",
                        {Plates::Pretty(offer->num, offer->reg), Fmt::Rub(offer->price), offer->seller,
                         Fmt::Rating(offer->rating), Fmt::Pct(Game::BuyingRisk(*offer) * 100)}) +
            Game::BesidesAccount(offer->price),
        {{"Отмена", {}, Btn::Secondary}, {"Перевести", transfer, Btn::Primary}});
}

}  // namespace

// The id stays set after a transfer has ended, so it means something only while claiming is on.
bool BlackApp::Paying(const PlateOffer& offer) { return claiming && claimed == offer.id; }

// All that is told about him comes from the offer: he is the same whenever one looks.
void BlackApp::SellerSheet(const std::shared_ptr<PlateOffer>& offer) {
    auto build = [offer](Ui& ui) {
        Ui row = ui.In(ui.Row(-1, 14));
        // The avatar number lies between 100 and 163: id 130 gives 130 % 64 + 100 = 102.
        row.Avatar(offer->id % 64 + 100, offer->seller, 56);
        Ui column = row.In(row.Group(4));
        U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
        column.W(offer->seller, 18, U::Wt::SemiBold);
        column.Stars(offer->rating);
        // From 12 to 151 deals, and below from 1 to 6 years. Id 300 gives 20 + 12 = 32 deals and 0
        // + 1 = 1 year.
        const int32_t deals = offer->id % 140 + 12;
        column.Label(Strings::Format("{0} {1} · на площадке {2} г.",
                                     {std::to_string(deals), Fmt::Plural(deals, "сделка", "сделки", "сделок"),
                                      std::to_string(offer->id % 6 + 1)}),
                     13, ui.T.sub);
        ui.Reviews(Reviews::For(ReviewKind::Seller, offer->id, offer->rating, 5), offer->rating, offer->id,
                   5);
        Lux::WideButton(ui, "Купить " + Fmt::Short(offer->price), R,
                        [offer, close = ui.Close] {
                            // The sheet is closed before the question opens. Close was copied into
                            // the closure because the Ui it comes from is only a parameter of the
                            // build.
                            close();
                            Ask(offer);
                        },
                        {.icon = Ic::Cash});
    };
    Phone::I->Sheet(offer->seller, build, &th);
}
