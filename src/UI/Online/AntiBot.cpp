/*
 * Holds a refused draw back until the server accepts that a person is playing. OnIssue keeps the
 * retry in `passed`, AskForCode fetches a code, Show puts it on a screen with a keypad, and the
 * last digit typed sends the answer, whose reply goes to Judged. From there the draw runs through
 * GoOn, another code appears, or the block is noted and the draw dropped. The shared state is one
 * open screen, one waiting draw and the end of the block.
 */
#include "UI/Online/AntiBot.h"

#include <algorithm>
#include <array>

#include "Engine/Clock.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Net/Wire/WirePlates.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Stage/Stage.h"

using namespace Engine;

namespace AntiBot {
namespace {

constexpr size_t CodeLength = 4;

Game::OfPlayer<int64_t> blockUntil;
Ref<Stage> open;               // the screen with the code
std::function<void()> passed;  // the draw that waits

void Close() {
    if (open) open->Close();
    open = nullptr;
}

// `passed` is emptied before the draw runs, not after: a draw that is refused again may store its
// next retry there, and clearing it afterwards would lose that.
void GoOn() {
    Close();
    if (auto draw = std::exchange(passed, {})) draw();
}

void Refuse(const std::string& error) { Phone::I->Toast(Strings::Literal(error), true); }

// The answer ----------------------------------------------------------------------------------------------

void Show(const std::string& code, int32_t left);

// Shared by the keys and the request under way, so it outlives the screen; hence the check of
// `display` before it is written to.
struct Answer {
    std::string typed;
    Ref<Text> display;

    // With "12" typed it shows "1 2 • •". `typed` must not grow beyond CodeLength, since it
    // indexes `places`; Type sees to that.
    void Paint() {
        std::vector<std::string> places(CodeLength, "•");
        for (size_t i = 0; i < typed.size(); i++) places[i] = typed[i];
        if (display) display->SetText(Strings::Join(places, " "));
    }
};
using AnswerPtr = std::shared_ptr<Answer>;

void Judged(const AnswerPtr& answer, const NAntiBotRes& verdict) {
    if (!verdict.ok) {
        // A code of full length locks both Type and Erase, so it has to be emptied here or the
        // player could not try again.
        answer->typed.clear();
        answer->Paint();
        return Refuse(verdict.error);
    }
    if (verdict.note == "ok") {
        Phone::I->Toast("Спасибо! Крутите дальше");
        return GoOn();
    }
    Close();
    if (verdict.note == "blocked" || verdict.note == "ban") {
        *blockUntil = verdict.blockUntil;
        // The waiting draw cannot go on during a block, so it is dropped rather than left for a
        // later GoOn.
        passed = {};
        if (verdict.note == "blocked") ShowBlock();
        return Phone::I->RefreshNow();
    }
    // Any other note brings the next code. `passed` stays as it is, so the same draw still runs
    // once a later code is right.
    Sfx::Error();
    Show(verdict.code, verdict.left);
}

void Type(const AnswerPtr& answer, char digit) {
    if (answer->typed.size() >= CodeLength) return;
    answer->typed += digit;
    answer->Paint();
    // There is no key for sending: the fourth digit does it. The full length then keeps further
    // taps out until Judged has emptied the answer or closed the screen.
    if (answer->typed.size() == CodeLength)
        Net::Post<NAntiBotRes>("/api/antibot", NAntiBotReq{answer->typed},
                               [answer](auto reply) { Judged(answer, *reply); });
}

void Erase(const AnswerPtr& answer) {
    if (answer->typed.empty() || answer->typed.size() == CodeLength) return;  // that one is on its way
    answer->typed.pop_back();
    answer->Paint();
}

// The screen ----------------------------------------------------------------------------------------------

void Noise(ObjectArg panel, Random& chance) {
    for (int i = 0; i < 14; i++) {
        auto stroke = U::Img(panel, U::Hex(i % 2 ? "#C7C7CC" : "#8E8E93").WithAlpha(0.6f), 0, "Noise");
        auto place = U::Place(stroke, float(chance.Sample()), float(chance.Sample()), 0, 0,
                              float(30 + chance.Next(60)), 2);
        place->rect.SetPivot({0.5f, 0.5f});
        place->rect.SetRotation(float(chance.Range(-40, 40)));
    }
}

void Picture(ObjectArg column, const std::string& code) {
    Random chance;
    auto panel = U::Img(column, U::Hex("#F2F2F7"), 12, "Code");
    U::LE(panel, 70);
    panel->object().Add<RectClip>();
    // The strokes come before the digits among the panel's children, so the digits are drawn over
    // them.
    Noise(panel, chance);
    for (size_t i = 0; i < code.size(); i++) {
        auto sign =
            U::TxtW(panel, code.substr(i, 1), 38, U::Hex("#1C1C1E"), Align::MiddleCenter, U::Wt::Bold);
        // 56 apart and 84 to the left centres four signs: -84, -28, 28 and 84, each then shifted a
        // little at random. Another CodeLength needs another offset.
        U::Place(sign, 0.5f, 0.5f, 56 * float(i) - 84 + float(chance.Range(-6, 7)),
                 float(chance.Range(-6, 7)), 50, 60);
        sign->object().rect.SetRotation(float(chance.Range(-18, 19)));
    }
}

void PadKey(ObjectArg pad, const std::string& sign, std::string_view color, Action action) {
    auto button = U::Img(pad, U::Hex(color), 14, "Key" + sign);
    U::Stretch(U::TxtW(button, sign, 22, White, Align::MiddleCenter, U::Wt::SemiBold));
    U::Clickable(button, std::move(action));
}

// The digits change their places from code to code.
void Keypad(Ui& ui, const AnswerPtr& answer) {
    auto pad = U::New("Keypad", ui.Root);
    U::LE(pad, 232);
    auto grid = pad->Add<GridGroup>();
    grid->SetColumns(3);
    grid->SetCell({88, 52});
    grid->SetSpacing({8, 8});
    grid->SetAlign(Align::UpperCenter);
    std::vector<char> digits{'0', '1', '2', '3', '4', '5', '6', '7', '8', '9'};
    Random chance;
    digits = chance.Shuffled(digits);
    for (size_t i = 0; i < digits.size(); i++) {
        // Nine digits fill three rows of three; the erasing key goes in before the tenth, so the
        // last row reads "←" and then that digit.
        if (i == 9) PadKey(pad, "←", "#3A3A3C", [=] { Erase(answer); });
        PadKey(pad, std::string(1, digits[i]), "#2C2C2E", [=, digit = digits[i]] { Type(answer, digit); });
    }
}

void Show(const std::string& code, int32_t left) {
    // A following code gets a wholly new screen, with an empty answer and newly shuffled keys.
    Close();
    open = Stage::Open("AntiBot", Black.WithAlpha(0.82f));
    if (!open) return;
    auto card = U::Img(open, U::Hex("#1C1C1E"), 24, "Card");
    U::Place(card, 0.5f, 0.5f, 0, 0, 340, 560);
    Ui::Border(card, 24, 0.12f);
    auto column = U::Stretch(U::New("Column", card));
    U::VL(column, 10, 20, 20, 20, 20, Align::UpperCenter);

    Ui ui(column, Theme::Default());
    auto answer = std::make_shared<Answer>();
    U::LE(ui.W("🤖 Проверка: вы не бот?", 20, U::Wt::Bold, White, Align::MiddleCenter), 28);
    U::LE(ui.W("Вы крутите «Номера» больше 30 минут подряд. Введите код с картинки.", 13, U::Wt::Regular,
               White.WithAlpha(0.7f), Align::MiddleCenter),
          38);
    Picture(column, code);
    answer->display = ui.W("", 30, U::Wt::Bold, White, Align::MiddleCenter);
    U::LE(answer->display, 42);
    // Shows the four dots before anything is typed.
    answer->Paint();
    U::LE(ui.W("Осталось попыток: " + std::to_string(left), 13, U::Wt::SemiBold,
               left > 2 ? White.WithAlpha(0.6f) : U::Hex("#FF453A"), Align::MiddleCenter),
          18);
    Keypad(ui, answer);
}

void AskForCode() {
    Net::Get<NAntiBotRes>("/api/antibot", [](auto reply) {
        if (!reply->ok) return Refuse(reply->error);
        if (reply->blockUntil > 0) {
            *blockUntil = reply->blockUntil;
            return ShowBlock();
        }
        // No code means that the server wants no check any more, so the draw goes on at once.
        reply->code.empty() ? GoOn() : Show(reply->code, reply->left);
    });
}

}  // namespace

// The block ends at the very second of `blockUntil`, since the comparison is strict.
bool Blocked() { return NetUi::Now() < *blockUntil; }

std::string Until() { return Clock::Format(static_cast<double>(*blockUntil), "dd.MM HH:mm"); }

void ShowBlock() {
    Phone::I->Alert(
        "«Номера» заблокированы",
        "Проверка на бота не пройдена 3 раза — крутить можно будет после " + Until() +
            " (МСК по времени телефона).\n\nПовторное нарушение — блокировка на 7 дней, третье — бан "
            "аккаунта.",
        {{"Понятно"}});
}

// An error that begins with the prefix carries the end of the block behind it; whatever else comes
// here leads to a question for a code. One retry is kept: a newer one replaces it.
void OnIssue(const std::string& error, std::function<void()> retry) {
    constexpr std::string_view blocked = NPlateIssueRes::Blocked;
    if (!error.starts_with(blocked)) {
        passed = std::move(retry);
        return AskForCode();
    }
    *blockUntil = Strings::ToInt(error.substr(blocked.size())).value_or(0);
    ShowBlock();
    Phone::I->RefreshNow();
}

}  // namespace AntiBot
