// The legal form of the player's company: how he climbs to the next one, and how he gives one up.
#include "Apps/Gos/GosApp.h"
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Company/Shares.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Player/Arrest.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Net/Sync/Inbox.h"
#include "Net/Trade/Stocks.h"
#include "Net/Trade/Works.h"
#include "Net/Wire/WireWorks.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

// Shows the player's legal form as a ladder and lets him climb one step or give the present form
// up. Forms are compared as numbers, so their order carries the logic: those up to the present one
// are held, and only the one after it can be applied for. Registering runs from FormBox through
// Application to Apply. Closing leads to AskToClose for the lower forms, and for the company to
// AskToLiquidate, where the server must answer before anything is closed.
constexpr std::array<int64_t, 3> Capitals{10'000, 100'000, 1'000'000};

// What he has typed and picked stays after a refusal.
struct Typed {
    std::string name;
    int capital = 0;
};
Game::OfPlayer<Typed> typed;

// Takes a fraction: 0.06 becomes "6%". Rounding to no decimals also hides the small error of a
// float.
std::string Percent(float part) { return Strings::Fixed(static_cast<double>(part * 100), 0) + "%"; }
int64_t DailyOf(int32_t form) { return Data::At(Game::BizDaily(), form); }
// The name is the player's own text, so it goes through Strings::Literal before it joins a label
// or a question.
std::string OwnName() { return Strings::Literal(Game::S->bizName); }

void Head(Ui& ui) {
    const auto& state = *Game::S;
    const int32_t form = state.bizForm;
    Ui box = GosApp::Box(ui, 16, 8);
    Ui row = box.In(box.Row(-1, 12));
    Lux::EmblemLE(row.Root, GosApp::M, Ic::Briefcase, 46);
    row.TwoLine(Data::At(Game::BizFormsFull(), form),
                form > Game::PrivatePerson ? OwnName() : Strings::Literal(Game::FullName()));
    if (form == Game::PrivatePerson) return;
    box.KV("ИНН", state.bizInn);
    // A self-employed person has only the tax number above. The state registration number starts
    // with the sole trader, and its label depends on the form.
    if (form >= Game::SoleTrader) box.KV(form == Game::LimitedCompany ? "ОГРН" : "ОГРНИП", state.bizOgrn);
    box.KV("Налог", Percent(Game::BizTax(form)) + " с выручки");
    // Asks Game::DailyCosts for the present sum, while TermsOf quotes the BizDaily table for a
    // form that he may not have yet. Zero leaves the line out.
    if (const int64_t daily = Game::DailyCosts(); daily > 0)
        box.KV("Обязательные платежи", Fmt::Rub(daily) + " в игровой день");
}

std::string TermsOf(int32_t form) {
    // A fee below 1 reads as free, and a form without daily payments gets no words about them.
    const int64_t fee = Data::At(Game::BizFee(), form);
    return "Налог " + Percent(Data::At(Game::BizTaxRate(), form)) + " · госпошлина " +
           (fee < 1 ? "бесплатно" : Fmt::Rub(fee)) +
           (DailyOf(form) < 1 ? "" : " · взносы " + Fmt::Rub(DailyOf(form)) + " в игровой день") + " · с" +
           Fmt::NB + "уровня" + Fmt::NB + std::to_string(Data::At(Game::BizLevel(), form));
}

// Applying for the next form -------------------------------------------------------------------------------

void CompanyFields(Ui& box) {
    // Each change goes straight to typed, so the rebuild that a tap on the capital causes does not
    // lose the name.
    box.Input("Название компании (без ООО и кавычек)", typed->name,
              [](const std::string& name) { typed->name = name; }, {.limit = 24, .icon = Ic::Building});
    box.Caption("Уставной капитал");
    // The picked position is later used as an index into Capitals, so both must keep the same
    // order: position 1 is "100 тыс" here and 100 000 there. The refresh may be empty and is
    // tested before the call.
    box.Segments({"10 тыс", "100 тыс", "1 млн"}, typed->capital, [refresh = box.Refresh](int picked) {
        typed->capital = picked;
        if (refresh) refresh();
    });
    box.W("Больше капитал — выше стоимость компании.", 11, U::Wt::Regular, box.T.sub2);
}

void Apply(int32_t form) {
    // Registering gives its own answer, whatever the button was drawn with. Name and capital go
    // along for each form, though only the company shows fields for them.
    const auto why = Game::RegisterBiz(form, typed->name, Capitals.at(static_cast<size_t>(typed->capital)));
    if (why.empty()) Sfx::Win();
    Phone::I->Res(why, "Заявление исполнено");
}

void Application(Ui& box, int32_t form) {
    // One text does two jobs: empty enables the button, anything else disables it and takes the
    // place of its label.
    const auto why = Game::BizCheck(form);
    if (form == Game::LimitedCompany) CompanyFields(box);
    const char* label = form == Game::LimitedCompany ? "Подать заявление в ФНС"
                        : form == Game::SoleTrader   ? "Зарегистрировать ИП"
                                                     : "Стать самозанятым";
    const Action apply = [form] {
        // The other forms have no capital to pick, so they are registered without the wait.
        if (form != Game::LimitedCompany) return Apply(form);
        constexpr float slide = 0.3f;  // the capital that was tapped last may not have come to its place yet
        // The tween moves nothing. Its step is empty and only its end is wanted: Apply runs after
        // 0.3 seconds and reads typed->capital at that moment, not at the tap.
        Phone::I->Tween(
            slide, [](float) {},
            [form] {
                if (Game::S->bizForm < form) Apply(form);  // the first of two quick taps has done it
            });
    };
    box.Button(why.empty() ? label : why, apply, {.icon = Ic::Signature, .enabled = why.empty(), .h = 46});
    // Offered only when the application is refused, he has a record and the hook is set. The count
    // is clamped: with RecordAds at 5, a stored 7 would show as 5/5.
    if (!why.empty() && Game::HasRecord() && PhoneHooks::ShowRecord)
        box.Button("Снять судимость за рекламу · " +
                       std::to_string(std::clamp(Game::S->recordAds, 0, Game::RecordAds)) + "/" +
                       std::to_string(Game::RecordAds),
                   PhoneHooks::ShowRecord, Btn::Glass, {.icon = Ic::Play, .h = 40});
}

void FormBox(Ui& ui, int32_t form) {
    constexpr std::array icons{Ic::User, Ic::User, Ic::Briefcase, Ic::Building};
    const int32_t now = Game::S->bizForm;
    // With the present form at 1, forms 0 and 1 are held, 2 is next, and 3 gets a dull emblem and
    // no application.
    const bool held = form <= now, next = form == now + 1;
    Ui box = GosApp::Box(ui, 14, 8);
    Ui row = box.In(box.Row(-1, 12));
    Lux::EmblemLE(row.Root, held || next ? GosApp::M : LuxMetal::Gunmetal,
                  icons.at(static_cast<size_t>(form)), 42, 1,
                  held ? MaybeColor(GosApp::Green) : MaybeColor());
    row.TwoLine(Data::At(Game::BizFormsFull(), form), "Открывает: " + Data::At(Game::BizUnlocks(), form), 15);
    if (held) Lux::Pill(row.Root, "Оформлено", GosApp::M);
    box.Sub(TermsOf(form), 12);
    // Drawn whether or not he has the company yet, so he can read of the inspections before he
    // applies.
    if (form == Game::LimitedCompany && !Game::Vip())
        box.Sub("Примерно раз в час — проверка ФНС: штраф 1% всей выручки такси и логистики, сейчас " +
                    Fmt::Rub(Game::InspectionFine()) + ".",
                12);
    if (next) Application(box, form);
}

// Giving a form up -----------------------------------------------------------------------------------------

// The question may have been open for long: it holds only for the form that it names.
Game::Refusal CloseIfStill(int32_t form) {
    return Game::S->bizForm == form ? Game::CloseBiz() : "Статус уже изменился";
}

void AskToClose() {
    const int32_t form = Game::S->bizForm;
    const bool trader = form == Game::SoleTrader;
    // Carries the form as it was when the question opened. If it was 2 then and is 1 at the tap,
    // CloseIfStill refuses, and the second status is not given up by an answer about the first.
    auto close = [=] {
        Phone::I->Res(CloseIfStill(form), trader ? "ИП закрыто" : "Самозанятость прекращена");
        // Also after a refusal, since that may mean that the page shows an old status.
        Phone::I->RefreshNow();
    };
    if (trader)
        return Phone::I->Alert(
            "Закрыть " + OwnName() + "?",
            "Статус станет «Самозанятый»: аренда и подработка остаются, таксопарк — нет. Взносы "
            "ИП (" +
                Fmt::Rub(DailyOf(form)) +
                " в игровой день) больше не списываются. Открыть ИП снова — с госпошлиной.",
            {{"Отмена", {}, Btn::Ghost}, {"Закрыть ИП", close, Btn::Danger}});
    const double barredUntil = Game::S->bizBanUntil;  // a bankrupt keeps this status, but gets no new one
    Phone::I->Alert(
        "Сняться с учёта самозанятого?",
        "Статус станет «Физическое лицо»: сдавать машины в аренду будет нельзя. Оформить самозанятость "
        "снова можно " +
            (barredUntil > Game::Now() ? "через " + Game::TimeLeft(barredUntil) : "в любой момент") + ".",
        {{"Отмена", {}, Btn::Ghost}, {"Сняться с учёта", close, Btn::Danger}});
}

// Kept outside the page, so the closing button stays disabled when the page is left and opened
// again before the answer.
ServerAction<NWorksRes> liquidating{Works::Heard};

// The server sells his businesses first. The company's end is saved at once, so that its capital cannot come
// back twice.
void Liquidate() {
    // The question may have stayed open while the company was closed, so the form is tested again
    // before the server is asked.
    if (Game::S->bizForm != Game::LimitedCompany) return Phone::I->Toast("ООО уже закрыто", true);
    liquidating.Ask("/api/works/liquidate", NWorkReq(), [](auto& reply) {
        // The sum comes from the server's reply, so the company ends here only after the sale has
        // been answered.
        Game::CloseLlc(reply->paidOut);
        Game::Save();
        NetGame::PollInbox();
        Sfx::Notify();
        Phone::I->Toast("ООО закрыто");
    });
}

// Of the state's orders that his plants have not fulfilled yet
std::string LostDeposits() {
    // Adds up the deposits of works whose tender is present and has a positive id: 50 000 and 30
    // 000 give 80 000. Without any, the text is empty and the question simply reads on.
    int64_t sum = 0;
    for (auto& work : Works::Mine().mine)
        if (work.tender && work.tender->id > 0) sum += work.tender->deposit;
    return sum > 0 ? " Госзаказы сорвутся, залог " + Fmt::Rub(sum) + " не вернётся." : "";
}

// What they are worth is the income of his company.
std::string WorthlessShares() {
    const auto listed = NetGame::OwnCompany();
    // Nothing is said when the company is not listed or he holds no shares of it.
    if (!listed || listed->mine < 1) return "";
    return " Ваши акции " + Strings::Literal(listed->ticker) + " на " +
           Fmt::Rub(Game::Shares::Worth(listed->mine, listed->price)) + " обесценятся.";
}

// The two inserted parts are either empty or begin with a space, so the sentences around them join
// correctly in each case. They are worked out when the question opens.
void AskToLiquidate() {
    Phone::I->Alert(
        "Закрыть " + OwnName() + "?",
        "Все ваши бизнесы в «Моё дело» будут проданы: вернётся половина вложений и их баланс." +
            LostDeposits() + WorthlessShares() +
            " Офисы закроются, связи в администрации пропадут, уставной капитал вернётся на счёт, вы снова станете "
            "ИП.\n\nКоммерческий транспорт останется у вас, но работать без ООО не сможет: линии остановятся, рейсы "
            "отменятся без оплаты. Новые базы, тендеры и биржа — тоже только для ООО.",
        {{"Отмена", {}, Btn::Ghost}, {"Закрыть ООО", Liquidate, Btn::Danger}});
}

void Closing(Ui& ui) {
    const int32_t form = Game::S->bizForm;
    if (form == Game::PrivatePerson) return;
    // The company leaves before CloseBizCheck is asked: its button depends only on whether a
    // liquidation is already waiting for the server.
    if (form == Game::LimitedCompany) {
        ui.Button(liquidating ? "Закрываем ООО…" : "Закрыть ООО", AskToLiquidate, Btn::Danger,
                  {.icon = Ic::Trash, .enabled = !liquidating, .h = 44});
        return;
    }
    // The reason both disables the button and is printed below it, so he sees why he cannot close.
    const auto why = Game::CloseBizCheck();
    ui.Button(form == Game::SoleTrader ? "Закрыть ИП" : "Прекратить самозанятость", AskToClose, Btn::Danger,
              {.icon = Ic::Trash, .enabled = why.empty(), .h = 44});
    if (!why.empty()) ui.Sub(why, 11);
}

}  // namespace

void GosApp::BizPage(Ui& ui) {
    Head(ui);
    Ui ladder = Box(ui, 14, 8);
    ladder.Timeline(Game::BizForms(), Game::S->bizForm, ui.T.accent);
    // Starts above the private person, which is where everybody begins and needs no application.
    for (int32_t form = Game::SelfEmployed; form <= Game::LimitedCompany; form++) FormBox(ui, form);
    ui.Sub(
        "Регистрация подписывается вашей электронной подписью. Налог удерживается автоматически с каждой "
        "выплаты.",
        12);
    Closing(ui);
}
