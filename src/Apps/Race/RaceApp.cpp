/*
 * Keeps the list of races that the app shares and turns events from the server into things on the
 * screen. Install connects the handlers. A start is remembered in announced until a reply lists
 * that race as live while the app is open; then ShowAnnounced hands it to WatchRoom, which opens
 * the show. The other events remember which race their text belongs to, so that OpenNote can find
 * it and Build can open its page. The rest is the look that the pages share: theme, backdrop,
 * cards and track plates.
 */
#include "Apps/Race/RaceApp.h"

#include <map>
#include <utility>

#include "Apps/Race/RaceView.h"
#include "Core/Art.h"
#include "Game/OfPlayer.h"
#include "Game/Race/Tracks.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "UI/Motion/LightTrails.h"
#include "UI/Phone.h"

using namespace Engine;

static ::Theme Colors() {
    auto theme = ::Theme::Make("#7FE3F5", "#10161C", "#05080B", "#040608", "#0E1318");
    theme.accent2 = U::Hex("#BDF1FA");
    theme.onAccent = U::Hex("#061016");
    return theme;
}
const Theme RaceApp::th = Colors();

Answer<NRaceRes> RaceApp::races{"/api/races", {.every = 5, .news = &Net::LiveVersion}};

namespace {

// A value below 1 means that none is waiting. WatchRoom sets it back to 0 once it takes up that
// race.
Game::OfPlayer<int64_t> announced;  // the race that has started: it is shown as soon as the app is open

// Notes lead into the race that they tell of. What names it is their text.
Game::OfPlayer<std::map<std::string, int64_t>> told;
// Set by OpenNote and taken out by OpenCalled; below 1 there is nothing to open.
Game::OfPlayer<int64_t> calledInto;  // its page opens together with the app

// The text is the key, so of two events with the same words the later one wins and the note leads
// to its race.
void Tell(const NEvt& event) {
    (*told)[event.text] = event.refId;
    RaceApp::races.Expire();
}

// Pushes the page shortly after the build instead of within it. The exchange takes the id out and
// leaves 0, so that a second run of the callback, or a second build before it has run, pushes
// nothing more.
void OpenCalled(Ui& ui) {
    if (*calledInto < 1) return;
    auto open = [ui] {  // a page cannot be pushed while one is being built
        if (const int64_t id = std::exchange(*calledInto, 0); id > 0)
            ui.Push("Заезд", [id](Ui& page) { RaceApp::RoomPage(page, id); });
    };
    ui.Live(open, 0.05f);
}

bool Open() { return Phone::I && Phone::CurrentApp() == AppId::Race; }

// Runs on replies that arrive. If the announced race is not listed as live yet, the announcement
// stays as it is and the next reply gets another try.
void ShowAnnounced(const NRaceRes& reply) {
    if (*announced < 1 || !Open()) return;
    for (auto& room : reply.rooms)
        if (room.id == *announced && room.status == NRaceRoom::Live) return RaceApp::WatchRoom(room);
}

// Only the id is kept, since an event carries no room. The room itself comes with the list,
// through ShowAnnounced. With the app closed the id simply waits, and a toast tells the player why
// to come back.
void Announce(int64_t race) {
    *announced = race;
    RaceApp::races.Expire();
    if (Open())
        RaceApp::races.Look();
    else if (Phone::I)
        Phone::I->Toast("Ваш заезд стартует — откройте «Заезд», чтобы смотреть");
}

// The show may already be open by way of the list; then the event must not announce the same race
// again.
void Started(const NEvt& event) {
    if (!RaceView::Shows(event.refId)) Announce(event.refId);
}

}  // namespace

void RaceApp::Install() {
    Net::On("racestart", Started);
    for (auto type : {"race", "racejoin", "raceend"}) Net::On(type, Tell);
    races.arrived = ShowAnnounced;
}

// Gives -1 while nobody is signed in, so that callers can compare ids without looking at Net::Me
// first.
int64_t RaceApp::MeId() { return Net::Me ? Net::Me->id : -1; }

// With the app closed this falls back to Announce and comes here again through ShowAnnounced. Only
// a matching announcement is cleared, so another race that waits is not lost. A show of this room
// that is already running is left alone instead of starting over. Any status but Live is played as
// a replay.
void RaceApp::WatchRoom(const NRaceRoom& room) {
    if (!Open()) return Announce(room.id);
    if (*announced == room.id) *announced = 0;
    if (!RaceView::Shows(room.id)) RaceView::Watch(room, room.status == NRaceRoom::Live);
}

void RaceApp::Backdrop(ObjectRef bg) {
    U::Stretch(Lux::Grad(bg, U::Hex("#0A1117"), U::Hex("#030507"), 0, "Ground"));
    U::Place(U::Sprite(bg, Art::Glow(), Cyan.WithAlpha(0.08f), "Glow", false), 0.5f, 1, 0, -40, 760, 520);
    U::Place(U::Sprite(bg, Art::Glow(), Color{0.45f, 0.3f, 1, 0.05f}, "Glow2", false), 0, 0, 60, 120, 600,
             520);
    U::Stretch(U::New("Trails", bg))->Add<LightTrails>();
    U::Stretch(U::Sprite(bg, Art::Gradient(Clear, Black.WithAlpha(0.6f)), {}, "Vignette", false));
}

// A text that is not known gives 0, and the app just opens on its first tab. The id has to be set
// before OpenApp, because Build looks for it.
void RaceApp::OpenNote(const std::string&, const std::string& text) {
    const auto race = told->find(text);
    *calledInto = race == told->end() ? 0 : race->second;
    Phone::I->OpenApp(Id(), 0);
}

void RaceApp::Build(Ui& ui) {
    // Comes before the tabs, as each of them returns.
    OpenCalled(ui);
    if (Tab != 0) races.Look();  // a race that has been announced is shown over any tab
    if (Tab == 1) return Create(ui);
    if (Tab == 2) return MyCars(ui);
    if (const auto reply = races.Await(ui)) Rooms(ui, *reply);
}

// --- Pieces ---

static constexpr struct {
    Color color;
    Ic icon;
} Looks[] = {{U::Hex("#F97316"), Ic::Bolt}, {U::Hex("#22D3EE"), Ic::Route},
             {U::Hex("#4ADE80"), Ic::Pin},  {U::Hex("#A78BFA"), Ic::Building},
             {U::Hex("#38BDF8"), Ic::Flag}, {U::Hex("#BAE6FD"), Ic::Spark}};
// The bounds match the six entries of Looks: track 9 gets the last look, track -1 the first. A
// longer table needs a new upper bound here.
static const auto& LookOf(int32_t track) { return Looks[std::clamp(track, 0, 5)]; }
Color RaceApp::TrackColor(int32_t track) { return LookOf(track).color; }
Ic RaceApp::TrackIcon(int32_t track) { return LookOf(track).icon; }

Ui RaceApp::Card(const Ui& ui, int pad, float radius, float spacing) {
    return Lux::Box(ui, M, radius, CardTop, CardBottom, pad, spacing);
}

// Without a value the plate ends after the name, and a kicker is then not drawn either.
Ref<Image> RaceApp::TrackPlate(ObjectArg parent, int32_t track, float h, std::string_view kicker,
                               const std::string& value) {
    const Color color = TrackColor(track);
    auto plate = U::Img(parent, U::Hex("#0A0E12"), 14, "Track");
    U::LE(plate, h);
    // Cuts off what reaches beyond the plate: the glow is 2.4 times as high, 144 on a plate of 60,
    // and the streaks are tilted.
    plate->object().Add<Mask>();
    U::Stretch(U::Sprite(plate, Art::HGradient(Lerp(color, Black, 0.35f).WithAlpha(0.55f), Clear), {},
                         "Shine", false));
    U::Place(U::Sprite(plate, Art::Glow(), color.WithAlpha(0.35f), "Glow", false), 0, 0.5f, -30, 0, 240,
             2.4f * h);
    auto streaks = U::Stretch(U::New("Streaks", plate));
    for (int i = 0; i < 9; i++) {
        auto streak = U::Img(streaks, White.WithAlpha(0.035f + 0.025f * float(i % 3)), 0, "Streak");
        // Scatters the streaks without a random source. On a plate of 60 the modulus is 48, so the
        // first ones lie at 6, 35, 16 and 45. The lower bound of 8 keeps the modulus above zero on
        // very low plates.
        const float y = 6 + float(29 * i % int(std::max(8.0f, h - 12)));
        U::Place(streak, 0, 0, 30 + 44 * float(i), y, 70 + 36 * float(i % 3), 1.5f)->rect.SetRotation(10);
    }
    U::TopStrip(U::Img(plate, M.hi.WithAlpha(0.12f), 0, "Edge"), 0, 1, 14, 14);
    // At a height of 60 the emblem gets its full 42, and the name starts at 64. If there is a
    // value, the name stops 120 before the right edge, where the column for the value begins.
    const float size = std::min(42.0f, h - 16);
    U::Place(Lux::Emblem(plate, M, TrackIcon(track), size, 1, Lerp(color, White, 0.55f)), 0, 0.5f, 12, 0,
             size, size);
    auto name = Lux::T(plate, Race::TrackOf(track).name, 15, White, Align::MiddleLeft, U::Wt::Bold);
    name->SetBestFit(11, 15);
    U::Stretch(name, size + 22, 0, value.empty() ? 12 : 120, 0);
    if (value.empty()) return plate;
    auto column = U::New("Right", plate);
    Lux::Abs(column, 1, 0, 1, 1, -120, 0, -14, 0);
    U::VL(column, 1, 0, 0, 0, 0, Align::MiddleRight);
    if (!kicker.empty())
        Lux::T(column, Lux::Track(kicker), 7, M.mid.WithAlpha(0.9f), Align::MiddleRight, U::Wt::SemiBold);
    Lux::T(column, value, 17, M.hi, Align::MiddleRight, U::Wt::Bold)->SetWrap(false);
    return plate;
}
