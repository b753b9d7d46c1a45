/*
 * Holds what is known about cases and runs their opening. Replies to `data` are copied into
 * `market`, and the getters read `market` alone, so the badge, the odds and the number of cases
 * agree. Open starts the show first and asks the server through `deed`, whose handler stores the
 * new state or fetches it again. Install must run once to connect the network events, the copying
 * and the music.
 */
#include "Apps/Cases/CasesApp.h"

#include <cmath>

#include "Apps/Cases/CaseOpening.h"
#include "Apps/Cases/CaseSfx.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Lasts.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Events.h"
#include "Net/Sync/Inbox.h"
#include "UI/Cars/Rarity.h"
#include "UI/Links.h"
#include "UI/Lux.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Shows/CaseArt.h"
#include "UI/Shows/FireworksFx.h"

using namespace Engine;

const Theme CasesApp::th = ::Theme::Make("#5B8CFF", "#0E1E4A", "#040A1C", "#03060F", "#0A1230")
                               .Luxe(&LuxMetal::Sapphire, "#0D1A3D", "#040814");

Answer<NCasesRes> CasesApp::data{"/api/cases", {.every = 15}};
Answer<NCasesRes> CasesApp::market{"/api/cases/market", {.every = 20}};

// What every change brings: the whole state, or none after an opening, a refusal and a lost answer. While a
// case is being opened, its show tells the refusal.
ServerAction<NCasesRes> CasesApp::deed{[](auto& reply) {
    // The error is taken out of the reply, so whoever reads the reply afterwards finds no text to
    // show a second time.
    if (auto show = CaseOpening::Current(); show && !reply->ok) show->Fail(std::exchange(reply->error, ""));
    // Such a reply carries no state to store, so the current one is fetched.
    if (!reply->ok || reply->cases.empty()) return Load();
    data.Take(reply);
    market.Take(reply);
}};

namespace {

constexpr double Latest = 90;  // seconds: what comes later was no surprise
constexpr double Between = 2;  // from one salute to the next

// Somebody has won one of the best cars.
void LiveDrop(const NMsg& m) {
    // Far enough back that the first win is not held up by the pause between salutes.
    static double liveAt = -99;  // whoever plays
    if (!Phone::I || !Game::S || !Game::S->registered || CaseOpening::Active()) return;
    // The difference counts both ways, so a message stamped slightly ahead of the local game clock
    // still passes.
    if (std::abs(Game::Now() - static_cast<double>(m.time)) > Latest) return;
    const int32_t tier = LootCase::TierFrom(m.cid);
    if (tier < LootCase::Legendary || Clock::Now() - liveAt < Between) return;
    // Set only when a salute goes off: a lesser win does not delay the next great one.
    liveAt = Clock::Now();
    const bool mythic = tier == LootCase::Mythic;
    // The first number depends on the message id alone, so one win gives the same number on every
    // phone; it lies between 0 and 9972.
    FireworksFx::Over(Phone::I->TopLayer(), "CaseSalute")
        ->Show(static_cast<int32_t>(std::abs(m.id) % 9973), mythic ? 16 : 9, mythic ? 7 : 4);
    if (Phone::CurrentApp() == AppId::Cases) CasesApp::Load();
}

}  // namespace

AppMusic CasesApp::music{
    .app = AppId::Cases,
    .track = "VendaroAudio/cases_1",
    .setting = "cases_music",
    .rise = 0.7f,
    .fall = 1.4f,
    .loud = [] { return CaseOpening::Active() ? 0.45f : 0.8f; },
};

void CasesApp::Install() {
    Net::On("cases", [](auto&) { Load(); });
    Net::NewMessage.Add([](const NMsg& m) {
        if (m.cx == "case" && m.channel == "global") LiveDrop(m);
    });
    // Covers replies to `data` that come from Load or Badge; `deed` fills both by itself.
    data.arrived = [](auto& reply) { market.Take(std::make_shared<NCasesRes>(reply)); };
    NetGame::CaseOpens = CaseOpening::KeepsSecret;
    music.Install();
    Links::CasesBanner = MarketBanner;
}

void CasesApp::Load() {
    // Marks the answer in hand as old first, so that Look does not settle for it.
    data.Expire();
    data.Look();
}

void CasesApp::Backdrop(ObjectRef background) {
    Lux::Back(background, "#071233", "#010309", {0.25f, 0.45f, 1, 0.16f}, {0.55f, 0.3f, 1, 0.08f},
              Lux::Pattern::Grid, {0.5f, 0.7f, 1, 0.022f});
}

void CasesApp::OnOpen() {
    music.Ensure();
    CaseSfx::Prepare();
    Load();
}

void CasesApp::Build(Ui& ui) {
    if (!data.Await(ui)) return;
    Tab == 2 ? Wins(ui) : Tab == 1 ? Storage(ui) : Showcase(ui);
}

int CasesApp::Badge() const {
    static Game::OfPlayer<double> askedAt;
    constexpr double every = 120;
    // Asks only while nothing is known at all, and at most once in 120 seconds per player, since a
    // badge may be read very often. Zero stands for never asked. Once the reply has reached
    // `market`, the asking ends.
    if (!market.Last() && Net::Ready() && (*askedAt == 0 || Clock::Now() - *askedAt > every)) {
        *askedAt = Clock::Now();
        data.Look();
    }
    return Have();
}

// What is known ---------------------------------------------------------------------------------------------

const NCaseView& CasesApp::Cv() {
    // Stands in until there is a good reply, so callers need no check. Otherwise the reference
    // points into the reply `market` holds, which a later one may replace: copy what has to be
    // kept, as ItemsNow does.
    static const NCaseView nothing;
    const auto reply = market.Last();
    return reply && reply->ok && !reply->cases.empty() ? reply->cases[0] : nothing;
}
int32_t CasesApp::Have() { return Cv().have; }
NCasesRes CasesApp::Market() {
    const auto reply = market.Last();
    return reply ? *reply : NCasesRes();
}

std::vector<NCaseItem> CasesApp::ItemsNow() {
    auto items = Cv().items;
    if (items.empty())
        for (auto& prize : LootCase::Table())
            items.push_back({.m = prize.model, .tier = prize.tier, .chance = prize.chance / 10.0});
    return items;
}

std::string CasesApp::Ago(int64_t time) {
    const int64_t past = NetUi::Now() - time;
    // Also catches a time slightly in the future, where `past` is negative.
    if (past < 60) return "только что";
    return past < 86400 ? Fmt::Lasts(past, Fmt::Span::Past)
                        : Rarity::Date(static_cast<double>(time), "dd.MM HH:mm");
}

std::string CasesApp::Percent(double percent) {
    // Two digits below one percent, one from there on: 0.5 gives "0.50" and ends as "0,5%".
    auto text = Strings::Fixed(percent, percent < 1 ? 2 : 1);
    if (text.ends_with('0')) text.pop_back();

    // For whole numbers: 12 gives "12.0", then "12.", then "12%".
    if (text.ends_with('.')) text.pop_back();
    return Strings::Replace(text, ".", ",") + "%";
}

// Opening ---------------------------------------------------------------------------------------------------

void CasesApp::Open() {
    // Everything that can stop an opening is checked before the show appears, so a tap without a
    // case or a connection gets only a short message.
    if (CaseOpening::Active()) return;
    if (deed.MustWait(true)) return;
    if (Have() < 1) return Phone::I->Toast("В хранилище нет кейсов", true);
    if (!Net::Ready()) return Phone::I->Toast("Кейсы открываются только онлайн", true);
    auto show = CaseOpening::Show(ItemsNow());
    // The show is on screen already while this request is under way. A refusal reaches it through
    // the handler of `deed`, which calls Fail.
    deed.Ask("/api/cases/open", NCaseReq{.id = LootCase::CaseId}, [show](auto& reply) {
        // The player may have closed the show before the answer came, so the reference is tested
        // first.
        if (show) return show->Result(reply->m, reply->tier, reply->value, reply->left);
        NetGame::PollInbox();  // it was closed before: the car comes without a show
    });
}
