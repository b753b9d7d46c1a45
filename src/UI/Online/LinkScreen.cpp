/*
 * Fills the link's table of callbacks with the phone's answers, so that network code can show
 * messages, rebuild or restart the phone without knowing its UI. InstallLinkScreen sets them all
 * in one go. Those wrapped in OnPhone do nothing while there is no phone: the call is dropped, not
 * kept for later.
 */
#include "UI/Online/LinkScreen.h"

#include "Game/Hooks.h"
#include "Net/Link/Screen.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/AntiBot.h"
#include "UI/Online/LoginForm.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

// The link may have something to say before there is a phone, and after it.
template <class... Args>
static auto OnPhone(void (*tell)(Args...)) {
    return [tell](Args... args) {
        if (Phone::I) tell(args...);
    };
}

void InstallLinkScreen() {
    using Text = const std::string&;
    // The plus turns the lambda into a plain function pointer, from which OnPhone can deduce its
    // argument types.
    Screen::Toast = OnPhone(+[](Text text) { Phone::I->Toast(text); });
    Screen::Refuse = OnPhone(+[](Text why) { Phone::I->Toast(why, true); });
    // This copies the callback, so Refuse must be set first.
    Hooks::Warn = Screen::Refuse;
    Screen::Result = OnPhone(+[](Text refusal, Text done) { Phone::I->Res(refusal, done); });
    Screen::Alert = OnPhone(+[](Text title, Text text, const std::vector<AlertButton>& buttons) {
        Phone::I->Alert(title, text, buttons);
    });
    Screen::Win = OnPhone(Sfx::Win);
    Screen::CurrentApp = [] {  // a locked phone shows none
        return Phone::I && Phone::I->IsLocked() ? std::optional<AppId>() : Phone::CurrentApp();
    };
    Screen::ChatOpen = TgChat::IsOpen;
    Screen::CloseChat = [] { TgChat::Close(true); };
    Screen::Rebuild = OnPhone(+[] { Phone::I->RebuildAll(); });
    Screen::Restart = OnPhone(+[] { Phone::I->Restart(); });
    Screen::LogIn = OnPhone(+[] { CloudSave::LoginSheet(); });
    Screen::ProveHuman = AntiBot::OnIssue;
}
