// Signing in and out. The password goes to the server as it is; nothing here knows it.
#include "Apps/Qel/Hub.h"
#include "Apps/Qel/Kit.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Kit/VGradient.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Online/ServerAction.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace QelUi {
namespace {

// Lives outside the page, so a page built anew during the request can still tell that it is
// running; Login takes the button's caption from it.
ServerAction<NQelMeRes> signingIn;

// Runs with the server's reply. The rights are set first, and both counts are expired so that
// figures fetched before this sign-in are not taken as current.
void Welcome(const NQelMeRes& me) {
    SetMe(me);
    identity->leaving = false;
    queueCounts.Expire();
    playerCounts.Expire();
    hub->animate = true;
    Sfx::Win();
    Phone::I->Toast("Вход выполнен: " + Strings::Literal(me.role));
}

void SignIn() {
    IosKeyboard::Close();  // while it is open no page is built anew
    // The exchange empties the hub's copy at the moment the request is made. After a failed
    // attempt the password has to be typed again.
    const NQelLoginReq request{std::exchange(hub->password, "")};
    signingIn.Ask("/api/qel/login", request, [](auto& reply) { Welcome(*reply); }, {.secret = true});
}

void Emblem(Ui& box) {
    auto block = U::New("Emblem", box.Root);
    U::LE(block, 104);
    auto glow = U::Sprite(block, Art::Glow(), U::A(Au1, 0.5f), "Glow", false);
    U::Place(glow, 0.5f, 0.5f, 0, 0, 200, 200);
    glow->object().Add<LuxBreath>();
    auto square = U::Img(block, White, 26, "Square");
    U::Place(square, 0.5f, 0.5f, 0, 0, 84, 84);
    VGradient::On(square, Au1, Au3);
    Ui::Border(square, 26, 0.32f);
    U::Place(U::Img(square, U::A(White, 0.12f), 22, "Gloss"), 0.5f, 1, 0, -3, 76, 38);
    U::Place(U::Sprite(square, Icons::Get(Ic::Shield), White), 0.5f, 0.5f, 0, 0, 40, 40);
}

// The session ends before the refresh, so the page is built anew in the signed-out state.
void Leave() {
    SignOut();
    Phone::I->RefreshNow();
}

}  // namespace

void Login(Ui& ui) {
    Ui box = GlassBox(ui, 22, 12, 28, Au1, "Login");
    Aura(box, U::A(Au1, 0.32f), U::A(Au3, 0.14f), 1, 1);
    Emblem(box);
    box.W(Lux::Track("QEL · Control"), 10, U::Wt::SemiBold, Au2, Align::MiddleCenter);
    box.W("Центр управления", 26, U::Wt::Bold, White, Align::MiddleCenter);
    box.W(
        "Вход только для персонала: администраторы и владелец входят по паролю. Игрокам этот раздел не нужен "
        "— пишите во вкладке «Новое».",
        13, U::Wt::Regular, Mut, Align::MiddleCenter);
    box.Space(4);
    auto field =
        box.Input("Пароль", hub->password, [](auto& text) { hub->password = text; },
                  {.limit = 64, .content = static_cast<int>(InputField::Content::Password), .icon = Ic::Key});
    field->latin = true;
    field->autoCap = false;
    // The return key and the button below run the same function, so both ways of signing in empty
    // the password alike.
    field->onReturn = SignIn;
    AuroraButton(box, signingIn ? "Входим…" : "Войти", Ic::Key, SignIn, 52);
    box.W("Пароль проверяет сервер, в игре он не хранится. После 5 ошибок вход блокируется на 15 минут.", 11,
          U::Wt::Regular, Faint, Align::MiddleCenter);
}

void AskToLeave() {
    Phone::I->Alert("Выйти из панели?", "Сессия персонала закроется. Войти снова можно по паролю.",
                    {{"Отмена", {}, Btn::Ghost}, {"Выйти", Leave, Btn::Danger}});
}

}  // namespace QelUi
