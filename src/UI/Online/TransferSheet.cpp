// The sheet that sends money to another player.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/Life.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Social.h"
#include "Net/Trade/Transfers.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"
#include "UI/Phone/Toasts.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace NetUi {
namespace {

constexpr size_t PhoneDigits = 10;  // at least

// One for all sheets, unlike looking, which belongs to a single sheet. Closing this sheet and
// opening another does not let a second transfer start beside the first.
UnderWay sending;  // over a bad line that takes a while

// An open sheet. It lives as long as something of it can still be touched or answered.
struct Sheet : std::enable_shared_from_this<Sheet> {
    int64_t to = 0;  // below 1: the phone number says who
    std::string phone, comment;
    // Null until somebody is looked up or given by the caller. It may also hold a failed answer,
    // so test ok before using the rest.
    std::shared_ptr<NPhoneRes> found;
    std::string number;  // by which he was found; what is typed now may be another one
    UnderWay looking;
    std::shared_ptr<NTransferLimits> limits;
    // Weak, because the view's build callback already holds this Sheet; a strong pointer back
    // would keep both alive for good. Once the view is gone, Rebuild does nothing.
    std::weak_ptr<SheetView> view;
    Theme theme = Theme::Make("#21A038", "#23B04A", "#0A3A1C", "#070C09", "#111813");

    void Open();
    void Build(Ui& ui);

  private:
    void Rebuild() {
        if (auto sheet = view.lock()) sheet->Rebuild();
    }
    void AskLimits();
    // An empty string means that sending is allowed. Until the server's limits are here, the
    // player's own level decides.
    std::string Refusal() const { return limits ? limits->why : Game::LevelWhy(Game::SendLevel, "Переводы"); }
    // The server's figure when it is known, otherwise an estimate: level 3 gives 3 × ForEachLevel,
    // and a level of 0 is counted as 1.
    int64_t Most() const {
        return limits ? limits->one : std::max(1, Game::S->level) * NTransferReq::ForEachLevel;
    }
    void NoSim(Ui& ui);
    void Refused(Ui& ui, const std::string& why);
    void PhoneEntry(Ui& ui);
    void LookUp();
    void Recipient(Ui& ui);
    void AskAmount();
    void Send(int64_t amount);
    std::string Rules() const;
};

// The first build does not wait for the limits. They are kept in this object, so a build before
// the answer uses the local estimate and the next one the server's values. The theme is passed by
// address, which holds because the build callback keeps its owner alive.
void Sheet::Open() {
    AskLimits();
    view = Phone::I->Sheet("Перевод", [self = shared_from_this()](Ui& ui) { self->Build(ui); }, &theme);
}

void Sheet::AskLimits() {
    if (!Net::Ready()) return;
    Net::Get<NTransferLimits>("/api/transfer/limits", [self = shared_from_this()](auto reply) {
        // On failure limits stays as it was, and the sheet goes on with what it had.
        if (!reply->ok) return;
        self->limits = reply;
        if (reply->lvl > 0) Net::LvOk = reply->lvl;
        self->Rebuild();
    });
}

// Runs anew at each rebuild, so whatever must survive one belongs in the Sheet and not in the Ui.
// The checks go from the broadest obstacle to the narrowest, and the first that applies takes the
// place of all that would follow.
void Sheet::Build(Ui& ui) {
    if (Offline(ui)) return;
    ui.Sub("Со счёта Zorozozo · доступно " + Fmt::Rub(std::max<int64_t>(0, Game::S->account)));
    if (!Net::HasSim()) return NoSim(ui);
    if (auto why = Refusal(); !why.empty()) return Refused(ui, why);
    // Stays above the recipient after he is found, so that another number can be looked up.
    if (to < 1) PhoneEntry(ui);
    if (found && found->ok) {
        Recipient(ui);
        // Without limits the button below is still offered, and a refusal then comes as the answer
        // to the transfer.
        if (limits && limits->left < 1) {
            ui.Sub("Сегодня переводов больше нет — лимит " + std::to_string(limits->perDay) +
                       " в день, следующий после 00:00 МСК",
                   12);
            return;
        }
        ui.Button(sending ? "Переводим…" : "Ввести сумму", [self = shared_from_this()] { self->AskAmount(); },
                  {.icon = Ic::Swap, .enabled = !sending});
    }
    ui.Sub(Rules(), 11);
}

// Returns the card's own Ui, so that the caller can go on and add a button or a second line inside
// it.
Ui WarningCard(Ui& ui, const std::string& text) {
    auto card = ui.In(ui.Card(14, 8, U::Hex("#2A1F0A")));
    card.W(Strings::Literal(text), 13, U::Wt::Medium, U::Hex("#FDE68A"));
    return card;
}

void Sheet::NoSim(Ui& ui) {
    WarningCard(ui, "Для переводов нужен номер DER Ozover: он привязывается к счёту.")
        .Button("Открыть DER Ozover",
                [close = ui.Close] {
                    // A copy of the close callback, which may be empty. The sheet goes first, then
                    // the other app opens.
                    if (close) close();
                    Phone::I->OpenApp(AppId::Sim);
                },
                {.icon = Ic::Phone, .h = 42});
}

void Sheet::Refused(Ui& ui, const std::string& why) {
    WarningCard(ui, why + ".")
        .W("Получать переводы можно с любого уровня.", 12, U::Wt::Regular, U::Hex("#FDE68A"));
}

void Sheet::PhoneEntry(Ui& ui) {
    auto self = shared_from_this();
    ui.Caption("Номер получателя");
    ui.Input(
        "+7 900 000-00-00", phone, [self](const std::string& text) { self->phone = text; },
        {.limit = 18, .content = static_cast<int>(Engine::InputField::Content::Whole), .icon = Ic::Phone});
    ui.Button(looking ? "Ищем…" : "Найти получателя", [self] { self->LookUp(); }, Btn::Glass,
              {.icon = Ic::Search, .enabled = !looking, .h = 44, .textSize = 15});
}

void Sheet::LookUp() {
    // Spaces and signs do not count: "+7 900 000-00-00" leaves 11 digits and passes, "900 000-00"
    // leaves 8 and is turned away before a request is made.
    const auto digits = Strings::DigitsIn(phone);
    if (digits.size() < PhoneDigits) return Phone::I->Toast("Введите номер полностью", true);
    Net::Get<NPhoneRes>("/api/phone/" + digits,
                        looking.Until([self = shared_from_this(), digits](Net::Reply<NPhoneRes> reply) {
                            // A failed answer replaces the earlier one too, so the former
                            // recipient leaves the sheet. No Rebuild is needed: looking asks for
                            // the open sheets to be built anew when it ends.
                            self->found = reply;
                            self->number = digits;
                            if (!reply->ok) Phone::I->Toast(Strings::Literal(reply->error), true);
                        }));
}

void Sheet::Recipient(Ui& ui) {
    auto card = ui.In(ui.Card(14, 8));
    auto row = card.In(card.Row(-1, 12));
    Ava(row, found->avatar, found->name, 44, false, found->id);
    row.TwoLine(Strings::Literal(found->name), to < 1 ? Strings::Literal(found->phone) + " · Zorozozo"
                                                      : "Игрок · ID " + std::to_string(found->id));
    row.Chip("Найден", Green);
    ui.Caption("Сообщение получателю");
    ui.Input("Например: за колёса", comment,
             [self = shared_from_this()](const std::string& text) { self->comment = text; },
             {.limit = NTransferReq::LongestComment, .icon = Ic::Comment});
}

// Reached from the button that Build adds once found is there and ok, which is why found is read
// without a test.
void Sheet::AskAmount() {
    const int64_t most = Most();
    Widgets::AmountSheet(
        "Сумма перевода",
        "Получателю: " + Strings::Literal(found->name) + " · без комиссии · за раз до " + Fmt::Rub(most),
        std::max<int64_t>(0, std::min(Game::S->account, most)), NTransferReq::Least,
        [self = shared_from_this()](int64_t amount) { self->Send(amount); }, &theme);
}

void Sheet::Send(int64_t amount) {
    // Asked again although the button is disabled meanwhile: the amount sheet may have been open
    // since before the other transfer began.
    if (sending.MustWait()) return;
    // The recipient goes either as a number or as an id: to = 42 sends "" and 42, to = 0 sends
    // number and 0. It is number and not phone, so the money goes to the person shown even if the
    // field was edited after the search. The comment and the current app are captured now, as both
    // can change before the answer.
    NetGame::Transfer(to < 1 ? number : "", std::max<int64_t>(0, to), amount, comment,
                      sending.Until([self = shared_from_this(), amount, said = comment,
                                     from = Phone::CurrentApp()](const std::string& refusal, auto reply) {
                          // A refusal leaves the sheet open with its entries, and reply is not
                          // touched.
                          if (!refusal.empty()) return Phone::I->Toast(Strings::Literal(refusal), true);
                          Sfx::Cash();
                          if (auto sheet = self->view.lock()) sheet->Close();
                          auto text = Fmt::Rub(amount) + " → " + reply->toName +
                                      (said.empty() ? "" : "\n«" + said + "»");
                          Toasts::Outcome(from, "Перевод выполнен", Strings::Literal(text), {{"Готово"}});
                          Phone::I->Res("");
                      }));
}

// The general rules are constants and can be told at once; the player's own figures join them when
// limits has arrived.
std::string Sheet::Rules() const {
    std::string text =
        "За один перевод — до " + Fmt::Short(NTransferReq::ForEachLevel) + " за каждый уровень";
    if (limits) text += " (у вас до " + Fmt::Rub(limits->one) + ")";
    text += ", до " + std::to_string(NTransferReq::ADay) + " переводов в день";
    if (limits) text += " · сегодня осталось " + std::to_string(limits->left);
    return text + ". Переводы видны в истории Zorozozo у обеих сторон.";
}

}  // namespace

void TransferSheet(const std::string& phone, int64_t to, const std::string& toName) {
    if (PhoneHooks::TutorialBlocks(AppId::Chat)) {  // as all that concerns other players
        if (PhoneHooks::TutorialRefusal) PhoneHooks::TutorialRefusal();
        return;
    }
    // Has to be a shared_ptr, since Open calls shared_from_this. After this function returns, the
    // callbacks keep it alive.
    auto sheet = std::make_shared<Sheet>();
    sheet->phone = phone;
    sheet->to = to;
    // With a known id the search is skipped: a ready answer is filled in here, and Build goes
    // straight to the recipient.
    if (to >= 1) {
        sheet->found = std::make_shared<NPhoneRes>();
        sheet->found->ok = true;
        sheet->found->id = to;
        sheet->found->name = toName.empty() ? "Игрок" : toName;
    }
    sheet->Open();
}

}  // namespace NetUi
