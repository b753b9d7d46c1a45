// The gift of the day, and the gifts that the player got.
#include "Apps/Mandarin/Gift3D.h"
#include "Apps/Mandarin/MandarinApp.h"
#include "Apps/Mandarin/PassKit.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Lasts.h"
#include "Net/Wire/WirePlayers.h"
#include "UI/Motion/Snow.h"

using namespace Engine;
using namespace PassKit;
using Strings::Literal;
using App = MandarinApp;

namespace {

// Lays out the scene from back to front: two glows, the shadow, the dust and the present. The
// shadow has to exist before the present, which gets a reference to it.
void Stage(Ui& panel) {
    auto stage = U::New("Stage", panel.Root);
    U::LE(stage, 250);
    // Puts a soft round glow at the given height anchor, 0.5 for the middle of the stage and 0 for
    // its bottom edge. The shadow is the same sprite in black.
    const auto light = [&](std::string_view name, Color color, float anchor, float y, float w, float h) {
        auto glow = U::Sprite(stage, Art::Glow(), color, name, false);
        U::Place(glow, 0.5f, anchor, 0, y, w, h);
        return glow;
    };
    light("Spot", {1, 0.93f, 0.8f, 0.1f}, 0.5f, 30, 420, 320);
    light("Floor", Gold.WithAlpha(0.14f), 0, 78, 340, 76);
    auto shadow = light("Shadow", Black.WithAlpha(0.75f), 0, 84, 210, 46);
    U::Stretch(U::New("Dust", stage))->Add<Snow>()->look = {.flakes = 26,
                                                            .size = {1.4f, 3.4f},
                                                            .alpha = {0.25f, 0.7f},
                                                            .speed = {6, 16},
                                                            .sway = {8, 8},
                                                            .swing = {0.7f, 0.7f},
                                                            .beyond = -30,
                                                            .glimmer = 0.4f,
                                                            .pulse = 3,
                                                            .rises = true,
                                                            .across = 0.64f,
                                                            .often = GoldHi};
    auto gift = U::Place(U::New("Gift3D", stage), 0.5f, 0.5f, 0, 6, 250, 250)->Add<Gift3D>();
    // Gift3D scales this object by 1 - 2.2 * bob_, so with a bob of 0.035 either way it runs from
    // about 0.92 to 1.08 of its size.
    gift->shadow = &shadow->object();
}

// Shows either the form or the reason why no gift can be given now. The form keeps no state of its
// own: the nick lives in App::choice, where SendGift reads it.
void Give(Ui& ui, const NBpRes& bp) {
    Ui box = Lux::Box(ui, LuxMetal::Platinum, 20, U::Hex("#14171C"), Lux::Bottom, 16, 10);
    if (!bp.giftCan) {
        Centred(box, Literal(bp.giftWhy), 14, White, U::Wt::SemiBold);
        // After the end of the season no new gift will come, so the countdown is left out.
        if (!bp.over)
            LiveText(box, box.Root, 12, GoldHi, Align::MiddleCenter, U::Wt::Medium,
                     [at = bp.nextDay] { return Reset("Новый подарок через ", at); });
        return;
    }
    Lux::T(box.Root, Lux::Track("Кому"), 9, Silver.WithAlpha(0.9f), Align::MiddleLeft, U::Wt::SemiBold);
    // Each edit is written to choice, so the text outlives a rebuild of the page. The limit
    // exceeds the longest name, which leaves room for a leading @ that SendGift strips.
    box.Input("Ник игрока", App::choice->nick, [](const std::string& text) { App::choice->nick = text; },
              {.limit = 2 * NNickReq::LongestName + 1, .icon = Ic::User});
    // App::busy is shared with the claiming of rewards, so the button is also off while a claim is
    // under way.
    Lux::WideButton(box, App::busy ? "Дарим…" : "Подарить", LuxMetal::Gold, App::SendGift,
                    {.icon = Ic::Gift, .enabled = !App::busy});
    Centred(box,
            "Сумму выберет случай. Один игрок получает не больше " + std::to_string(NBpReq::MostGiftsADay) +
                " подарков в день.",
            11, Dim);
}

void Received(Ui& ui, const NBpGift& gift) {
    auto frame =
        Lux::FramedBlock(ui.Root, LuxMetal::Gold, 64, 16, U::Hex("#18130A"), Lux::Bottom, 0.8f, "Gift");
    // The emblem covers 8 to 44 from the left edge, centred in height, and the two lines of text
    // start at 54, beside it.
    Lux::Abs(Lux::Emblem(frame.face, LuxMetal::Gold, Ic::Gift, 36), 0, 0.5f, 0, 0.5f, 8, -18, 44, 18);
    // Cutting off keeps a long nick in its own line instead of running over the amount on the
    // right.
    const auto text = [&](const std::string& words, int size, Color color, Align align, U::Wt weight) {
        auto label = Lux::T(frame.face, words, size, color, align, weight);
        label->SetCutOff(true);
        return label;
    };
    Lux::Abs(text(Literal(gift.nick), 14, White, Align::LowerLeft, U::Wt::SemiBold), 0, 0.5f, 1, 1, 54, 0,
             -130, -6);
    // The age is measured with App::Now, the clock of the server's answer, and not with that of
    // the device, since gift.time comes from the server too.
    Lux::Abs(
        text(Fmt::Lasts(App::Now() - gift.time, Fmt::Span::Past), 11, Dim, Align::UpperLeft, U::Wt::Regular),
        0, 0, 1, 0.5f, 54, 6, -130, -1);
    Lux::Abs(text("+" + Fmt::Rub(gift.amount), 15, GoldHi, Align::MiddleRight, U::Wt::Bold), 1, 0, 1, 1, -150,
             0, -12, 0);
}

}  // namespace

// The form and the list are both drawn from the one answer in bp, so what can be given and what
// was received belong to the same moment.
void App::Gifts(Ui& ui, const NBpRes& bp) {
    Ui panel = GoldPanel(ui, "#140D10", "#050406");
    Centred(panel, Lux::Track("Подарок дня"), 9, GoldHi, U::Wt::SemiBold);
    Stage(panel);
    Centred(panel, "Подарок другу", 24, White, U::Wt::Bold);
    Lux::Ornament(panel.Root, LuxMetal::Gold, 150);
    Centred(panel,
            "Раз в день подарите любому игроку от " + Sums() +
                ". Подарок оплачивает игра — с вашего счёта ничего не спишется.",
            13, Dim);
    Give(ui, bp);
    Lux::Header(ui, "Под ёлкой", "Вам подарили", Gold.WithAlpha(0.85f));
    // The placeholder ends the page here; with gifts, they follow in the order of the answer.
    if (bp.gifts.empty())
        return ui.Empty(Ic::Gift, "Пока пусто", "Когда кто-то подарит вам подарок, он появится здесь.");
    for (auto& gift : bp.gifts) Received(ui, gift);
}
