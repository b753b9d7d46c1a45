// The ban: its reason, and the time until it ends.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Lasts.h"
#include "Net/Link/Session.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/Community.h"
#include "UI/Online/MoscowTime.h"
#include "UI/Online/ReportForm.h"
#include "UI/Online/ScreenFrame.h"
#include "UI/Online/StatusScreens.h"
#include "UI/Phone/Music.h"

using namespace Engine;

namespace NetUi {
namespace {

// The fill is sized as a part of this width and the track is built with it, so a full bar covers
// the track exactly.
constexpr float TrackWidth = 260;

// The parts of the screen that change, and the state kept between refreshes. BanScreen sets all
// five refs before the first Update, which uses them unchecked.
struct BanView {
    Ref<Text> why, cap, timer, till;
    ObjectRef fill;
    // Counted from when the screen opens, not from when the ban began: opened with 3600 seconds
    // left, the bar is empty, and with 2700 left it is a quarter full. The floor of 60 keeps the
    // division in Update away from zero: opened with 30 seconds left, the bar starts at half.
    int64_t total = std::max<int64_t>(60, Net::BanLeft());  // what the whole bar stands for
    bool asked = false;                                     // for a new login, when the time was up

    void Update() {
        why->SetText(Strings::Literal(Net::BanReason.empty() ? "Решение администрации QEL"
                                                             : "Причина: " + Net::BanReason));
        const int64_t left = Net::BanLeft();
        // A negative time left means a ban without an end. It leaves before the sums below and
        // never asks for a new login.
        if (left < 0) return ShowEndless();
        // If the ban is prolonged while the screen is open, the whole grows with it, so the filled
        // part doesn't fall below zero.
        total = std::max(total, left);
        cap->SetText("До разблокировки");
        timer->SetText(Fmt::Lasts(left, Fmt::Span::Clock));
        SetFill(1 - static_cast<float>(left) / static_cast<float>(total));
        till->SetText("до " + QelUi::MskAt(Net::BanUntil, "dd.MM в HH:mm") + " МСК · вход откроется сам");
        // Update runs four times a second, so asked lets only the first one at zero reconnect. It
        // is cleared once there is time left again, and the next end asks anew.
        if (left == 0 && !asked) Net::Reconnect();
        asked = left == 0;
    }

  private:
    void ShowEndless() {
        cap->SetText("Срок не ограничен");
        timer->SetText("∞");
        SetFill(1);
        till->SetText("Блокировку снимает администрация. Если считаете её ошибкой — напишите нам.");
    }
    void SetFill(float part) { fill->rect.SetSizeDelta({part * TrackWidth, 6}); }
};

void LockPicture(Ui& ui) {
    auto row = ScreenFrame::IconRow(ui, 96);
    auto halo = U::Img(row, U::A(ui.T.accent, 0.1f), 48, "Halo");
    U::Place(halo, 0.5f, 0.5f, 0, 0, 96, 96);
    halo->object().Add<Pulse>()->amount = 0.1f;
    ScreenFrame::RoundIcon(row, ui.T,
                           {.icon = Ic::Lock, .size = 80, .inset = 20, .alpha = 0.18f, .tint = ui.T.accent});
}

}  // namespace

ObjectRef BanScreen(ObjectRef parent) {
    auto theme = Theme::Make("#FF453A", "#FF453A", "#3B1215", "#000000", "#1C1C1E");
    auto root = ScreenFrame::Root(parent, "Banned");
    root->Add<BanMusic>();
    auto ui = ScreenFrame::Column(root, theme, {0, 10}, 350, 10);
    LockPicture(ui);
    ui.W("Аккаунт заблокирован", 22, U::Wt::Bold, White, Align::MiddleCenter);
    auto line = [&](int size, U::Wt weight, Color color) {
        return ui.W("", size, weight, color, Align::MiddleCenter);
    };
    // Shared, because the Live callback below goes on using the view after this function has
    // returned.
    auto view = std::make_shared<BanView>();
    view->why = line(14, U::Wt::Regular, theme.sub);
    view->cap = line(12, U::Wt::Medium, theme.sub);
    view->timer = line(34, U::Wt::Bold, U::Hex("#FF6B6E"));
    view->fill = ScreenFrame::Track(ui, TrackWidth, "Fill");
    view->till = line(12, U::Wt::Regular, theme.sub);
    view->Update();
    ui.Live([view] { view->Update(); }, 0.25f);

    ui.Caption("Новости и обжалование — в наших сообществах")->SetAlign(Align::MiddleCenter);
    ui.Button("Telegram", Community::VisitTg, {.icon = Ic::Comment, .h = 44, .textSize = 15});
    ui.Button("ВКонтакте", Community::VisitVk, Btn::Glass, {.icon = Ic::Users, .h = 44, .textSize = 15});
    ui.Button("Проверить снова", Net::Reconnect, Btn::Ghost, {.icon = Ic::Swap, .h = 40, .textSize = 14});
    ReportForm(ui);  // QEL is closed to him, too
    return root;
}

}  // namespace NetUi
