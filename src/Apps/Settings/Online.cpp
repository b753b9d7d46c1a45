// The connection: whether there is one, with which server, and how to get it back.
#include "Apps/Settings/SettingsApp.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Link.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/Session.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/NetHelp.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

// Shows the state of the connection, a way to renew it, the server in use and, in developer mode,
// a field for its address. Each build reads the state from Net anew. What outlives a build is the
// typed address and the time of the last request for the number online. Replies come back later
// and cause a redraw through the phone, not through the page that asked.
constexpr int32_t LongestAddress = 80;
Game::OfPlayer<std::string> urlDraft;  // as typed

void State(Ui& ui) {
    const bool ready = Net::Ready();
    auto hero = ui.In(ui.Hero(U::Hex("#1D6FA5"), U::Hex("#0B2A40")));
    auto row = hero.In(hero.Row(-1, 12));
    row.IconBadge(Ic::Globe, ready ? NetUi::Green : NetUi::Amber, 46);
    // Kept as a lambda so that Net::Me is read only when the connection is ready; otherwise the
    // last error takes its place.
    const auto details = [] {
        return Net::Me->nick + " · ID " + std::to_string(Net::Me->id) + " · " +
               (Net::Realtime() ? "мгновенные события" : "опрос раз в 15 с");
    };
    row.TwoLine(ready       ? "Подключено к серверу"
                : Net::Busy ? "Подключаемся…"
                            : "Нет связи",
                Strings::Literal(ready ? details() : Net::LastError), 16, White, White.WithAlpha(0.75f));
}

// The toast tells only that the attempt has begun; its outcome shows in the card above.
void Reconnect(Ui& ui) {
    ui.List().Item(Ic::Swap, U::Hex("#2AABEE"), "Переподключиться", "Если связь пропала", "", [] {
        Net::Reconnect();
        Phone::I->Toast("Подключаемся…");
    });
}

void Server(Ui& ui) {
    ui.Section("Сервер");
    const auto look = [] {
        constexpr float every = 20;     // seconds
        // Static, so it is shared by all builds of the page and limits requests however often look
        // runs. Starting at -20 lets the first call through even at time 0. After a request at
        // 100, a call at 115 returns and one at 120 asks again.
        static float askedAt = -every;  // whoever plays
        if (!Net::Ready() || Clock::Real() - askedAt < every) return;
        // Noted before the request goes out, so a slow reply does not let a second one follow
        // early.
        askedAt = Clock::Real();
        // Remembers the old number by value and asks for a redraw only if the reply changed it.
        Net::RefreshServerOnline([before = Net::ServerOnline] {
            if (Net::ServerOnline != before) Phone::I->MarkDirty();
        });
    };
    look();
    ui.Live(look, 5);
    auto shell = ui.Card(14, 8);
    auto card = ui.In(shell);
    auto row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Globe,
                  Net::Ready() ? NetUi::Green
                  : Net::Busy  ? NetUi::Amber
                               : NetUi::Red,
                  42, {.solid = true});
    const auto name = Net::ServerName();
    // The name is compared exactly; any other server is described as one for development.
    row.TwoLine(name, name == "Москва-1" ? "Россия · основной игровой сервер" : "сервер для разработки");
    NetUi::ServerBadge(shell, false);
    U::Clickable(shell, Net::DevTap, false);
}

// For those who develop the game ----------------------------------------------------------------------------

// The phone begins anew, and fills the field with the address in use.
void SaveAddress() { Net::SetUrl(*urlDraft); }

// Asks the server in use, not the address being typed, which takes effect only when saved. The
// screen is refreshed after a good reply and a bad one alike.
void CheckServer() {
    Net::Get<NStatusRes>("/api/status", [](auto reply) {
        if (reply->ok)
            Phone::I->Toast("Сервер OK · игроков " + std::to_string(reply->players) + " · в сети " +
                            std::to_string(reply->online));
        else
            Phone::I->Toast(Strings::Literal(reply->error + " (" + Net::LastError + ")"), true);
        Phone::I->RefreshNow();
    });
}

void DefaultAddress() { Net::SetUrl(""); }

void Developer(Ui& ui) {
    ui.Section("Адрес сервера · режим разработчика");
    // An empty draft is filled with the address in use, so a cleared field gets it back at the
    // next build, while a half-typed address is kept.
    if (urlDraft->empty()) *urlDraft = Net::Url();
    auto field =
        ui.Input("http://192.168.0.10:5080", *urlDraft, [](const std::string& text) { *urlDraft = text; },
                 {.limit = LongestAddress, .icon = Ic::Globe});
    // Capital letters or a Cyrillic layout would get in the way of typing an address.
    field->autoCap = false;
    field->latin = true;
    auto row = ui.In(ui.Row(44, 8));
    row.FlexButton("Сохранить", SaveAddress, {.icon = Ic::Check, .h = 44, .textSize = 15});
    row.FlexButton("Проверить", CheckServer, Btn::Glass, {.icon = Ic::Search, .h = 44, .textSize = 15});
    row.FlexButton("Сброс", DefaultAddress, Btn::Glass, {.icon = Ic::Swap, .h = 44, .textSize = 15});
    ui.Sub(
        "Сервер на этом же компьютере: " + Net::LocalUrl +
            ".\nС телефона в той же сети Wi-Fi: http:// и IPv4-адрес компьютера (его покажет ipconfig или ip addr) "
            "с портом 5080. Брандмауэр компьютера должен пропускать порт 5080.",
        12);
}

}  // namespace

void SettingsApp::Online(Ui& ui) {
    State(ui);
    Reconnect(ui);
    Server(ui);
    if (Net::DevMode()) Developer(ui);
    AccountBlock(ui);
}
