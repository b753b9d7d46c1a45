/*
 * Builds the sheet of choices that rises from the bottom edge, and tells a long press from a tap.
 * Actions puts the sheet on the phone's dialog layer and gives the dimmed background, the cancel
 * button, the back key and the rows one shared closing action, so the first of them to be used
 * wins. Report fills such a sheet with reasons and posts the chosen one; Block asks through an
 * alert instead. LongPress measures the hold in OnUpdate and leaves a flag, which the click
 * wrapper made by Guard uses up.
 */
#include "UI/Phone/IosSheet.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Input.h"
#include "Engine/Strings.h"
#include "Net/Link/Net.h"
#include "Net/Sync/Social.h"
#include "Net/Wire/WireChat.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/Toasts.h"

using namespace Engine;

namespace {

constexpr float RowHeight = 54;

// The closing action of the newest sheet, kept for IosSheet::Close. It may outlive its sheet;
// called then, it finds the root gone or the closing flag set and does nothing.
Action closeLast;

Color Blue() { return U::Hex("#0A84FF"); }
Color Grey() { return U::Hex("#8E8E93"); }

void Separator(ObjectArg group) { U::LE(U::Img(group, U::A(White, 0.1f), 0, "Sep"), 1); }

void Header(ObjectArg group, const std::string& title, const std::string& msg) {
    auto head = U::New("Head", group);
    U::VL(head, 3, 16, 16, 13, 13, Align::MiddleCenter);
    if (!title.empty()) U::TxtW(head, title, 13, Grey(), Align::MiddleCenter, U::Wt::SemiBold);
    if (!msg.empty()) U::TxtW(head, msg, 13, Grey(), Align::MiddleCenter, U::Wt::Regular);
    Separator(group);
}

ObjectRef MakePanel(ObjectArg root) {
    // The height of 100 is provisional: the panel is fitted to its content, so the real height is
    // known only after layout. The bottom padding lifts the cancel button clear of BottomSafe.
    auto panel = U::BottomStrip(U::New("Panel", root), 0, 100, 10, 10);
    U::VL(panel, 8, 0, 0, 0, std::trunc(Phone::I->BottomSafe + 10));
    U::FitV(panel);
    return panel;
}

// Slides the sheet away, once.
Action Closer(ObjectRef root, ObjectRef panel, Ref<Image> dim) {
    // The flag lives behind a shared pointer because this action is copied to several owners, and
    // a close through one copy must count for the others.
    return [=, closing = std::make_shared<bool>(false)] {
        if (!root || std::exchange(*closing, true)) return;
        // During the slide the sheet is still there, so it stops taking touches and gives up the
        // back key at once, not when it is destroyed.
        root->GetOrAdd<Group>()->SetInteractive(false);
        BackKey::Off(root);
        Phone::I->Tween(
            0.2f,
            [=](float t) {
                // The root can be destroyed from elsewhere while the tween is running, so each
                // step checks it before touching its children.
                if (!root) return;
                dim->SetColor(U::A(Black, 0.4f * (1 - t)));
                panel->rect.SetPosition({0, -panel->rect.Height() * Ease::InOut(t)});
            },
            [root] {
                if (root) root->Destroy();
            });
    };
}

}  // namespace

void IosSheet::Actions(const std::string& title, const std::string& msg, const std::vector<Item>& items) {
    if (PhoneHooks::KeyboardOpen()) PhoneHooks::CloseKeyboard();  // it would lie over the choices
    auto root = U::Stretch(U::New("ActionSheet", Phone::I->DialogLayer()));
    auto dim = U::Img(root, Clear, 0, "Dim");
    U::Stretch(dim);
    auto panel = MakePanel(root);
    auto close = closeLast = Closer(root, panel, dim);
    BackKey::On(root, close);
    U::Clickable(dim, close, false);

    auto group = U::Img(panel, U::Hex("#2C2C2E"), 14, "Group");
    U::VL(group, 0);
    if (!title.empty() || !msg.empty()) Header(group, title, msg);
    for (size_t i = 0; i < items.size(); ++i) {
        // Lines go between rows only; the header brings its own line below itself.
        if (i > 0) Separator(group);
        auto row = U::Img(group, Clear, 0, "Item");
        U::LE(row, RowHeight);
        auto color = items[i].destructive ? U::Hex("#FF453A") : Blue();
        auto label = U::TxtW(row, items[i].label, 19, color, Align::MiddleCenter, U::Wt::Regular);
        label->SetWrap(false);  // with a long name in it, it shrinks
        label->SetBestFit(11, 19);
        U::Stretch(label, 12, 0, 12, 0);
        U::Clickable(
            row,
            [close, action = items[i].action] {
                // Closing comes first, so an action that opens another sheet finds this one
                // already leaving, and closeLast ends up pointing to the new one. A row without an
                // action simply closes.
                close();
                if (action) action();
            },
            false);
    }
    auto cancel = U::Img(panel, U::Hex("#2C2C2E"), 14, "Cancel");
    U::LE(cancel, 56);
    U::Stretch(U::TxtW(cancel, "Отмена", 19, Blue(), Align::MiddleCenter, U::Wt::SemiBold));
    U::Clickable(cancel, close, false);

    // The slide needs the true height, which exists only after this layout. The panel starts at
    // -height, just below the edge, and eases up to 0.
    panel->LayOutNow();
    Phone::I->Tween(0.28f, [=, height = panel->rect.Height()](float t) {
        if (!root) return;
        dim->SetColor(U::A(Black, 0.4f * t));
        panel->rect.SetPosition({0, -height * (1 - Ease::OutCubic(t))});
    });
}

void IosSheet::Close() {
    // Emptied before the call, so a second Close has nothing left to run.
    if (auto close = std::exchange(closeLast, {})) close();
}

void IosSheet::Report(int64_t player, const std::string& nick, const std::string& channel, int64_t msg) {
    // The first text is the short label on the sheet, the second is what goes to the server as the
    // reason.
    static constexpr std::pair<const char*, const char*> reasons[] = {
        {"Оскорбления", "Оскорбления"},           {"Мошенничество", "Мошенничество / обман при сделке"},
        {"Спам или реклама", "Спам или реклама"}, {"Угрозы", "Угрозы"},
        {"Другое", "Другое нарушение правил"},
    };
    std::vector<Item> items;
    for (auto& [label, reason] : reasons) {
        NReportReq request{.channel = channel, .reason = reason, .player = player, .msg = msg};
        items.push_back(
            {label, [=] {
                 // The current app is noted when the reason is tapped, not when the reply arrives:
                 // the player may have moved on by then, and the outcome still belongs to where he
                 // complained.
                 Net::Post<NRes>("/api/chat/report", request, [nick, from = Phone::CurrentApp()](auto reply) {
                     if (!reply->ok) return Phone::I->Toast(Strings::Literal(reply->error), true);
                     Toasts::Outcome(from, "Жалоба отправлена",
                                     "Модераторы QEL проверят переписку с " + Strings::Literal(nick) +
                                         ". Ответ придёт в QEL → «Мои».",
                                     {{"Готово"}});
                 });
             }});
    }
    Actions("Пожаловаться на " + Strings::Literal(nick), "Переписка будет приложена к жалобе", items);
}

void IosSheet::Block(int64_t player, const std::string& nick, Action done) {
    auto block = [=] {
        Net::SocialAction("block", player, Strings::Literal(nick) + " в чёрном списке", done);
    };
    Phone::I->Alert("Заблокировать " + Strings::Literal(nick) + "?",
                    "Его сообщения исчезнут из ваших чатов, и он не сможет писать вам лично. Разблокировать "
                    "можно в «Контактах».",
                    {{"Отмена", {}, Btn::Ghost}, {"Заблокировать", block, Btn::Danger}});
}

// Long press

namespace {
constexpr float HoldFor = 0.5f;
constexpr float MayMove = 18;  // pixels
}  // namespace

Action LongPress::Guard(ObjectArg object, Action click, Action longPress) {
    // An object has one LongPress: calling Guard again on it replaces the held action instead of
    // adding a second detector.
    auto press = object->GetOrAdd<LongPress>();
    press->action_ = std::move(longPress);
    return [press, click = std::move(click)] {
        // Uses up the flag: the click that ends a long press is swallowed and the next one goes
        // through.
        if (press && std::exchange(press->fired_, false)) return;
        if (click) click();
    };
}

void LongPress::OnPointerDown(PointerEvent& event) {
    held_ = 0;
    // A long press released off the object may bring no click to use up the flag, so each new
    // press clears it.
    fired_ = false;
    start_ = event.position;
}

void LongPress::OnUpdate() {
    if (held_ < 0) return;
    // Begins as the start point, so if no position is written the finger counts as not having
    // moved.
    Vec2 now = start_;
    Input::PointerPressed(&now);
    // Distance is measured straight from the start: 12 across and 14 down make about 18.4, which
    // is over the limit and ends the hold until the next press.
    if (std::hypot(now.x - start_.x, now.y - start_.y) > MayMove) {
        held_ = Idle;
        return;
    }
    held_ += Clock::Delta();
    if (held_ < HoldFor) return;
    // Idle before the action runs, so one press fires once however long it lasts.
    held_ = Idle;
    fired_ = true;
    Sfx::Click();
    Device::Vibrate();
    // Runs a copy, because the action may replace action_ or destroy this component while it is
    // still executing.
    if (auto action = action_) action();
}
