/*
 * Holds a summoned player in the administration's chat room until he is released. Install hooks up
 * the whole: a "summon" event opens the room, a "release" event closes it, and Tick, run by the
 * schedule, puts right whatever the events missed. Net::SummonedBy decides whether he is held; the
 * chat window's own state tells whether the room is in view. Open remembers whether it was laid
 * above the jail, and Tick opens the room anew when that no longer fits.
 */
#include "UI/Shows/QelRoom.h"

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Net/Link/Events.h"
#include "Net/Link/Schedule.h"
#include "Net/Link/Session.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/LineBack.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"
#include "UI/Voice/CallUi.h"
#include "UI/Voice/GroupCallUi.h"

using namespace Engine;

namespace QelRoom {
namespace {

constexpr Color Red = U::Hex("#FF453A");
float left = 0;         // seconds until the next look
bool overJail = false;  // where the room was opened last

bool Playing() { return Game::S && Game::S->registered; }

void Banner() {
    // The banner hangs on the chat's window, so Open calls this only after TgChat::Open.
    if (!TgChat::win.root) return;
    auto banner = U::Img(TgChat::win.root, U::Hex("#2A0E10"), 0, "RoomBanner");
    banner->SetTouchable(true);
    U::TopStrip(banner, TgChat::HeaderH(), 74);
    U::BottomStrip(U::Img(banner, Red, 0, "Line"), 0, 2);
    auto disc = U::Sprite(banner, Art::CircleGradient(Red, U::Hex("#8B1A12")), {}, "Disc");
    U::Place(disc, 0, 0.5f, 14, 0, 40, 40);
    U::Stretch(U::Sprite(disc, Icons::Get(Ic::Shield), White), 10, 10, 10, 10);

    const auto who = Net::SummonNick.empty() ? "QEL" : Strings::Literal(Net::SummonNick);
    auto first = U::TxtW(banner, "Администратор " + who + " вызвал вас на разговор", 14, White,
                         Align::UpperLeft, U::Wt::SemiBold);
    first->SetWrap(false);
    first->SetBestFit(10, 14);
    U::TopStrip(first, 10, 20, 64, 14);
    const auto topic = Net::SummonWhy.empty() ? "" : "Тема: " + Strings::Literal(Net::SummonWhy) + ". ";
    auto second = U::TxtW(
        banner, topic + "Выйти из комнаты можно только после того, как администратор завершит беседу.", 12,
        U::Hex("#FFB4AE"), Align::UpperLeft, U::Wt::Regular);
    second->SetBestFit(9, 12);  // a long topic
    U::TopStrip(second, 32, 38, 64, 14);
}

void Open() {
    if (!Net::Me || !Phone::I) return;
    overJail = PhoneHooks::Jailed();  // there it must lie above the cell
    TgChat::Open("qel:" + std::to_string(Net::Me->id), "Комната администрации", 0,
                 overJail ? ObjectArg(Phone::I->fullscreen) : ObjectArg(nullptr), true);
    Banner();
    CallUi::Shrink();  // the room would stay unseen behind a call's card
    GroupCallUi::Shrink();
    Sfx::Notify();
}

// An ordinary chat that is open doesn't count; it must be the room.
bool Held() { return TgChat::IsOpen() && TgChat::win.room; }

// Closes the window only if it shows the room, so another chat stays open. Both texts may be
// empty: without a name the alert speaks just of an administrator, and without a message it ends
// with a full stop.
void Released(const std::string& admin, const std::string& text) {
    if (Held()) TgChat::Close(true);
    if (!Phone::I) return;
    const auto who = admin.empty() ? "Администратор" : "Администратор " + Strings::Literal(admin);
    Phone::I->Alert("Беседа завершена",
                    who + " отпустил вас" + (text.empty() ? "." : ": " + Strings::Literal(text)),
                    {{"Продолжить игру", {}, Btn::Primary}});
}

void Tick(float dt) {
    // Ahead of the other checks, because the room must also close when the summons has ended, and
    // the next line returns in that case.
    if (!Active() && Held()) Released("", "");  // nobody has told the phone: the line was down
    if (!Active() || !Net::Me || !Playing()) return;
    // `left` starts at 0, so the first tick of a summons looks at once; after that there is one
    // look a second, which also limits how often the room is opened anew.
    if ((left -= dt) > 0) return;
    left = 1;
    // Being jailed or let out while in the room counts as well: the room must change its layer,
    // and opening it again does that.
    if (!Held() || overJail != PhoneHooks::Jailed()) Open();
}

}  // namespace

bool Active() { return Net::SummonedBy > 0; }

void Install() {
    Schedule::AdminRoom = Tick;
    OnLineBack([] { Net::RefreshMe(); });
    Net::On("summon", [](const NEvt&) {
        if (Playing()) Open();
    });
    Net::On("release", [](const NEvt& e) { Released(e.title, e.text); });
}

}  // namespace QelRoom
