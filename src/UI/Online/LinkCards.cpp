// The connection check and the server badge: how the link is doing, told in place.
#include <algorithm>
#include <array>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Net/Link/Channels.h"
#include "Net/Link/ConnDiag.h"
#include "Net/Link/Session.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/LiveText.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/NetHelp.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;
using ConnDiag::Step;

namespace NetUi {
namespace {

// DiagCard builds this many rows once and hides the spare ones. Steps past the seventh have no row
// and are not shown.
constexpr size_t MostSteps = 7;
// In characters as Strings::Length counts them. The same number decides whether a detail is cut
// and where.
constexpr int32_t LongestDetail = 44;

// One line of the check: an icon and a text. It is built empty and repainted by Show, so a running
// check changes the rows in place and builds nothing anew.
struct StepRow {
    ObjectRef row;
    Ref<Image> icon;
    Ref<Text> text;

    StepRow(ObjectArg card, const Theme& theme, size_t index) {
        row = U::New("Step" + std::to_string(index), card);
        U::HL(row, 7);
        U::LE(row, 17);
        icon = U::Sprite(row, Icons::Get(Ic::Clock), theme.sub2, "Ic");
        U::LE(icon, {.h = 14, .w = 14, .flexW = 0});
        text = Ellipsis::Line(row, "", 11, theme.sub, U::Wt::Regular);
        U::LE(text, {.w = 0, .flexW = 1, .minW = 0});
    }

    // A step that has neither passed, failed nor been skipped keeps the clock icon, whether it
    // waits or is under way.
    void Show(const Step& step, const Theme& theme) {
        const bool passed = step.state == Step::Passed, failed = step.state == Step::Failed;
        icon->SetSprite(Icons::Get(passed                        ? Ic::Check
                                   : failed                      ? Ic::Cross
                                   : step.state == Step::Skipped ? Ic::Minus
                                                                 : Ic::Clock));
        icon->SetColor(passed ? U::Hex("#30D158") : failed ? U::Hex("#FF453A") : theme.sub2);
        text->SetColor(failed ? U::Hex("#FF9F94") : theme.sub);
        text->object().Get<Ellipsis>()->Set(Line(step));
    }

    // The name in bold, then the time if it is above zero, then the detail if there is one. The
    // detail is cut before Literal treats it, so the limit counts its own characters: one of 50
    // shows its first 44 and an ellipsis, one of exactly 44 stays whole.
    static std::string Line(const Step& step) {
        auto line = "<b>" + Strings::Literal(step.name) + "</b>";
        if (step.ms > 0) line += "  " + std::to_string(step.ms) + " мс";
        if (step.detail.empty()) return line;
        const bool cut = Strings::Length(step.detail) > LongestDetail;
        return line + "  · " + Strings::Literal(Strings::Cut(step.detail, LongestDetail)) + (cut ? "…" : "");
    }
};

// With no steps yet it tells when the check will start, which depends on whether the player is
// logged in. After that it shows progress, and then the conclusion ConnDiag has reached.
std::string Verdict() {
    if (ConnDiag::Steps.empty())
        return Net::Me ? "Проверка сейчас запустится сама"
                       : "Проверка запустится сама после второй неудачной попытки входа";
    return ConnDiag::Running ? "Проверяем связь…" : ConnDiag::Verdict;
}

// Builds the heading with its link that starts a check. The link's text is returned so that
// DiagCard can turn it into dots while the check runs.
Ref<Text> CheckLink(ObjectArg card, const Theme& theme) {
    auto head = U::New("Head", card);
    U::HL(head, 6);
    U::LE(head, 22);
    auto caption = U::TxtW(head, "ПРОВЕРКА СВЯЗИ", 11, theme.sub2, Align::MiddleLeft, U::Wt::SemiBold);
    U::LE(caption, {.w = 0, .flexW = 1, .minW = 0});
    auto run = U::TxtW(head, "Проверить", 12, theme.accent2, Align::MiddleRight, U::Wt::SemiBold);
    U::LE(run, {.w = 90, .flexW = 0});
    U::Link(run, [] {
        ConnDiag::Run();
        Phone::I->Toast("Проверяем связь с сервером…");
    });
    return run;
}

}  // namespace

void DiagCard(ObjectArg column, const Theme& theme) {
    auto card = U::New("Diag", column);
    U::VL(card, 3, 14, 14, 10, 10);
    auto ground = U::Img(card, U::Hex("#10141B"), 16, "Bg");
    // The background is a child of the card it fills. Without this the vertical layout would give
    // it a place of its own among the rows.
    U::NoLayout(ground);
    U::Stretch(ground);
    Ui::Border(ground, 16, 0.08f);

    auto run = CheckLink(card, theme);
    std::vector<StepRow> rows;
    for (size_t i = 0; i < MostSteps; i++) rows.emplace_back(card, theme, i);
    auto verdict = U::TxtW(card, "", 12, White, Align::MiddleLeft, U::Wt::Medium, "Verdict");
    // The copies made here keep the rows, the texts and the theme usable after DiagCard has
    // returned. It is mutable because Show isn't const and the copied rows would be.
    auto update = [=]() mutable {
        for (size_t i = 0; i < rows.size(); i++) {
            const bool shown = i < ConnDiag::Steps.size();
            rows[i].row->SetActive(shown);
            if (shown) rows[i].Show(ConnDiag::Steps[i], theme);
        }
        verdict->SetText(Strings::Literal(Verdict()));
        run->SetText(ConnDiag::Running ? "…" : "Проверить");
    };
    // Painted once by hand, so that the card isn't first seen with all its empty rows.
    update();
    Ui(card, theme).Live(update, 0.3f);
}

// The badge -----------------------------------------------------------------------------------------------

namespace {

// The text starts at 28 because the dot takes 10 to 20 on the left. Together the two margins are
// 38, and Fit adds 40 to the text's width, which leaves 2 to spare.
constexpr float BadgeHeight = 30, TextLeft = 28, TextRight = 10;
constexpr float Least = 150, Most = 340;

// A negative count of players means that it isn't known, and then only the word for online is
// shown.
std::string LinkState() {
    if (Net::Ready())
        return Net::ServerOnline >= 0 ? " · в сети " + std::to_string(Net::ServerOnline) : " · онлайн";
    return Net::Busy ? " · подключение…" : " · нет связи";
}

// A name too long for the badge becomes smaller.
void Fit(ObjectArg pill, Ref<Text> text, bool center) {
    // An earlier call may have left the text shrunk and wrapped. All of that is undone first, so
    // that PreferredWidth measures it on one line at full size.
    text->SetBestFit(0, 0);
    text->SetCutOff(false);
    text->SetWrap(false);
    const float width = text->PreferredWidth();
    if (center) pill->rect.SetSizeDelta({std::clamp(width + 40, Least, Most), BadgeHeight});
    // A centred pill grows with its text up to Most, while the other takes the width its layout
    // gave it. Centred, a text of 200 gets a pill of 240 and fits, but one of 320 meets the limit
    // of 340, has only 302 to 303 to use, and is shrunk to a size between 8 and 13.
    const float room = center ? std::min(width + 40, Most) : pill->rect.Width();
    if (width <= room - TextLeft - TextRight + 1) return;
    text->SetWrap(true);
    text->SetCutOff(true);
    text->SetBestFit(8, 13);
}

}  // namespace

ObjectRef ServerBadge(ObjectArg parent, bool center) {
    ObjectRef host = parent.Get();
    if (center) {
        // The row takes the place in the parent's layout, so the pill inside it is free to change
        // its width and stay in the middle.
        host = U::New("ServerRow", parent);
        U::LE(host, BadgeHeight);
    }
    auto pill = U::Img(host, U::A(White, 0.08f), 15, "Server");
    if (center)
        U::Place(pill, 0.5f, 0.5f, 0, 0, 210, BadgeHeight);
    else
        U::LE(pill, BadgeHeight);
    Ui::Border(pill, 15, 0.12f);

    auto glow = U::Sprite(pill, Art::Glow(), Green, "Glow");
    U::Place(glow, 0, 0.5f, 2, 0, 26, 26);
    auto pulse = glow->object().Add<Pulse>();
    pulse->speed = 1.4f;
    pulse->amount = 0.3f;
    auto dot = U::Img(pill, Green, 5, "Dot");
    U::Place(dot, 0, 0.5f, 10, 0, 10, 10);
    auto text = U::TxtW(pill, "", 13, White, Align::MiddleLeft, U::Wt::SemiBold);
    // With tags off, a server's name is shown as it is written, so it needs no Strings::Literal
    // below.
    text->SetTags(false);
    U::Stretch(text, TextLeft, 0, TextRight, 0);

    ObjectRef badge = &pill->object();
    auto update = [=] {
        const Color color = Net::Ready() ? Green : Net::Busy ? Amber : Red;
        dot->SetColor(color);
        glow->SetColor(U::A(color, 0.85f));
        text->SetText(Net::ServerName() + LinkState());
        Fit(badge, text, center);
    };
    update();
    badge->Add<LiveText>()->fn = update;
    U::Clickable(badge, Net::DevTap, false);
    return badge;
}

}  // namespace NetUi
