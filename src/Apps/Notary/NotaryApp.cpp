/*
 * Holds together the notary app: it picks the page for the current tab and finds the player who is
 * to receive the car. The contract being written lives in the shared draft, which the search fills
 * and the pages read. A search takes the digits from the typed text and either loads a player by
 * id or first asks the server whose phone number it is. Each answer is checked against the draft
 * before it is used, since the player may have moved on while it was under way.
 */
#include "Apps/Notary/NotaryApp.h"

#include <algorithm>
#include <array>

#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Session.h"
#include "UI/Dashboard.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;

const Theme NotaryApp::th = ::Theme::Make("#C9A227", "#1E4D3A", "#0A1F17", "#07100C", "#121B17")
                                .Luxe(&LuxMetal::Gold, "#0F1A15", "#050907");
const Color NotaryApp::Gold = U::Hex("#E8C766"), NotaryApp::Green = Signal::Green,
            NotaryApp::Red = Signal::Red;

Answer<NNotaryRes> NotaryApp::contracts{"/api/notary", {.every = 6}};

namespace {

constexpr size_t LongestId = 9;  // what has more digits is a phone number

bool IsOpen() { return Phone::CurrentApp() == AppId::Notary; }
void Rebuild() {
    if (IsOpen()) Phone::I->RefreshNow();
}

// An answer that comes late is no longer wanted: he has typed another number since, or has come from a profile.
auto WhileSought(auto then) {
    // The typed text and the record are captured when the request goes out and compared when the
    // answer arrives. In a search by phone the check runs twice, once for each request, because
    // LoadPlayer wraps its own answer anew.
    return [=, typed = NotaryApp::draft->phone, same = Game::SameRecord()](auto reply) {
        if (same && NotaryApp::draft->to.id == 0 && NotaryApp::draft->phone == typed) then(*reply);
    };
}

}  // namespace

void NotaryApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#0A1611", "#020403", {1, 0.85f, 0.5f, 0.08f}, {0.3f, 0.8f, 0.55f, 0.05f},
              Lux::Pattern::Guilloche, {1, 0.9f, 0.7f, 0.03f});
}

// Opening the app marks the contracts as out of date, because others may have signed or refused
// since the last visit.
void NotaryApp::OnOpen() { contracts.Expire(); }

void NotaryApp::Build(Ui& ui) {
    if (NetUi::Offline(ui)) return;
    if (Tab == 0) New(ui);
    if (Tab == 1) Incoming(ui);
    if (Tab == 2) History(ui);
}

void NotaryApp::StartWith(const NPlayer& player) {
    draft->to = player;
    // Clearing the text also makes the answer to an earlier search fail its check, so it cannot
    // replace this receiver.
    draft->phone.clear();
    Phone::I->OpenApp(AppId::Notary);
    // The tab is switched only if the app really came to the front; otherwise the call would turn
    // a page in some other app.
    if (IsOpen()) Phone::I->OpenTab(0);
}

void NotaryApp::FindRecipient() {
    const auto digits = Strings::DigitsIn(draft->phone);
    if (digits.empty()) return Phone::I->Toast("Введите номер или ID", true);
    // Signs and spaces are gone by now. "ID 12345" leaves five digits and is loaded as a player;
    // "+7 012 345-67-89" leaves eleven and goes to the phone lookup.
    if (digits.size() <= LongestId) return LoadPlayer(Strings::ToInt(digits).value_or(0));
    Net::Get<NPhoneRes>("/api/phone/" + digits, WhileSought([](auto& reply) {
                            if (!reply.ok) return Phone::I->Toast(Strings::Literal(reply.error), true);
                            LoadPlayer(reply.id);
                        }));
}

void NotaryApp::LoadPlayer(int64_t id) {
    // One cannot make a contract with oneself, so the player's own id is turned down before any
    // request. Both ways of searching pass through here.
    if (Net::Me && Net::Me->id == id) return Phone::I->Toast("Это вы", true);
    Net::Get<NPlayerRes>("/api/players/" + std::to_string(id), WhileSought([](auto& reply) {
                             // An id of 0 must not get into the draft, where it means that no
                             // receiver has been chosen.
                             if (reply.ok && reply.player && reply.player->id != 0) {
                                 draft->to = *reply.player;
                                 return Rebuild();
                             }
                             Phone::I->Toast(reply.ok ? "Игрок не найден" : Strings::Literal(reply.error),
                                             true);
                         }));
}

void NotaryApp::Sec(const Ui& ui, const std::string& title) { Kit::Head(ui, title, ui.T.accent); }

Ui NotaryApp::CarRow(Ui& card, int32_t model, int32_t color) {
    Ui row = card.In(card.Row(-1, 12));
    // A model that the table does not know gives a row without a photo, and the caller can still
    // add its texts and buttons.
    if (!Data::Has(Data::Cars(), model)) return row;
    auto picture = U::New("Picture", row.Root);
    U::LE(picture, {.h = 64, .w = 92, .flexW = 0});
    row.In(picture).Photo(model, color, 64, 12);
    return row;
}

std::string NotaryApp::Status(int32_t status) {
    static const std::array<std::string, 5> names{"Ждёт подписи", "Исполнен", "Отказ получателя", "Отозван",
                                                  "Истёк срок"};
    // An unknown status is pulled to the nearest known one, which keeps the index inside the
    // array: -1 reads as 0 and 7 reads as 4.
    return names[static_cast<size_t>(std::clamp(status, 0, 4))];
}
