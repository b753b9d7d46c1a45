/*
 * Asks the player for an amount in a sheet with a keypad and buttons for shares of the maximum.
 * Both ways of entering go through Change, which stores the value, colours it and updates the line
 * about its outcome. An amount out of range can be typed, but Confirm refuses it with a toast and
 * the sheet stays open. The state lives in a shared Asking, which the sheet's builder and the
 * callbacks of its buttons hold on to.
 */
#include "Core/Icons.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

// One asking. It outlives rebuilds of its sheet, so what was typed stays.
struct Asking : std::enable_shared_from_this<Asking> {
    std::string hint, unit;
    int64_t max = 0, min = 0;
    std::function<void(int64_t)> onPick;
    std::function<std::string(int64_t)> outcome;

    // Press and Choose both write it, so typing and deleting go on from an amount taken with a
    // share button.
    std::string digits;  // as typed
    int64_t value = 0;

    Ref<CountUp> counter;
    Ref<Text> outcomeLine;
    Color text;

    std::string Show(int64_t v) const { return unit.empty() ? Fmt::Rub(v) : Fmt::Num(v) + " " + unit; }
    // Zero is not wrong while typing, as nothing has been entered yet; Refusal judges it on its
    // own.
    bool Wrong() const { return value > max || (value > 0 && value < min); }

    void Build(Ui& ui);
    void Chips(Ui& ui);
    void Keypad(Ui& ui);

    void Change(int64_t amount, bool instant = false) {
        value = std::max<int64_t>(0, amount);
        // Before the first Build there is nothing to show it on.
        if (!counter) return;
        counter->Set(value, instant);
        counter->object().Get<Text>()->SetColor(Wrong() ? Signal::Red : text);
        TellOutcome();
    }
    void TellOutcome() const {
        // The caller's function is asked only about amounts that could be confirmed, apart from
        // the zero that a minimum of 0 allows.
        if (outcomeLine) outcomeLine->SetText(value < 1 || Wrong() ? "" : Strings::Trim(outcome(value)));
    }
    void Choose(int64_t amount) {
        digits = amount > 0 ? std::to_string(amount) : "";
        Change(amount);
    }
    void Press(const std::string& key) {
        if (key == "<") {
            // With twelve digits in place "000" still fits, which makes fifteen at most by typing,
            // far within 64 bits.
            if (!digits.empty()) digits.pop_back();
        } else if (digits.size() <= 12) {
            digits += key;
            // Drops leading zeros. A text of zeros alone has no other digit to find, so the whole
            // of it goes and the amount is 0.
            digits.erase(0, std::min(digits.find_first_not_of('0'), digits.size()));
        }
        Change(Strings::ToInt(digits).value_or(0));
    }
    std::string Refusal() const {
        // The bound is 1 for a minimum of 1 or more, so 0 asks for an entry. With a minimum of 0
        // the bound is 0, and zero can be confirmed.
        if (value < std::min<int64_t>(1, min)) return unit.empty() ? "Введите сумму" : "Введите количество";
        if (value > max) return "Больше доступного";
        return value < min ? "Меньше минимума " + Show(min) : "";
    }
    // The sheet is closed before onPick runs, so whatever that opens comes after the closing.
    void Confirm(const Action& close) {
        if (auto refusal = Refusal(); !refusal.empty()) return Phone::I->Toast(refusal, true);
        if (close) close();
        onPick(value);
    }
};

void Asking::Chips(Ui& ui) {
    struct Part {
        const char* label;
        int percent;
    };
    Ui grid = ui.In(ui.Grid(4, 36, 8));
    for (Part part : {Part{"10%", 10}, {"25%", 25}, {"50%", 50}, {"Макс", 100}})
        grid.Button(part.label,
                    [self = shared_from_this(), percent = part.percent] {
                        // In two steps, so that the largest amounts cannot overflow.
                        int64_t most = self->max, share = most / 100 * percent + most % 100 * percent / 100;
                        // A share below the minimum is raised to it, but never past what is
                        // available.
                        self->Choose(percent == 100 ? most : std::min(most, std::max(self->min, share)));
                    },
                    Btn::Glass, {.h = 36, .textSize = 13});
}

void Asking::Keypad(Ui& ui) {
    auto grid = ui.Grid(3, 54, 8);
    for (const char* key : {"1", "2", "3", "4", "5", "6", "7", "8", "9", "000", "0", "<"}) {
        auto button = U::Img(grid, White.WithAlpha(0.06f), 14, "Key");
        U::Clickable(button, [self = shared_from_this(), key = std::string(key)] { self->Press(key); });
        // Press receives "<" as the sign to delete; the player sees a picture instead.
        if (*key == '<') {
            U::Place(U::Sprite(button, Icons::Get(Ic::Backspace), ui.T.text), 0.5f, 0.5f, 0, 0, 24, 24);
        } else {
            U::Stretch(U::TxtW(button, key, 24, ui.T.text, Align::MiddleCenter, U::Wt::Medium));
        }
    }
}

// Runs anew at each rebuild and points counter and outcomeLine at the new texts. Both must be set
// before Change, which writes to them.
void Asking::Build(Ui& ui) {
    if (!hint.empty()) ui.Sub(hint);
    text = ui.T.text;
    auto amount = ui.W("", 38, U::Wt::Bold, text, Align::MiddleCenter);
    U::LE(amount, 46);  // the keys stay where they are, however much is typed
    amount->SetWrap(false);
    amount->SetBestFit(16, 38);
    counter = amount->object().Add<CountUp>();
    counter->format = [self = shared_from_this()](int64_t v) { return self->Show(v); };
    if (outcome) {
        outcomeLine = ui.W("", 13, U::Wt::Medium, text, Align::UpperCenter);
        U::LE(outcomeLine, 34);  // two lines
        outcomeLine->SetBestFit(10, 13);
        ui.Live([self = shared_from_this()] { self->TellOutcome(); });
    }
    // Shows the amount kept from before a rebuild, without counting up to it.
    Change(value, true);
    // A minimum of 0 or 1 goes without saying and is not mentioned.
    ui.W("Доступно " + Show(max) + (min >= 2 ? " · минимум " + Show(min) : ""), 12, U::Wt::Medium, ui.T.sub,
         Align::UpperCenter);
    Chips(ui);
    Keypad(ui);
    ui.Button("Подтвердить", [self = shared_from_this(), close = ui.Close] { self->Confirm(close); },
              {.h = 52});
}

}  // namespace

void Widgets::AmountSheet(const std::string& title, const std::string& hint, int64_t max, int64_t min,
                          std::function<void(int64_t)> onPick, const Theme* theme, const std::string& unit,
                          std::function<std::string(int64_t)> outcome) {
    // Must be owned by a shared pointer, because Build and its helpers call shared_from_this.
    auto asking = std::make_shared<Asking>();
    asking->hint = hint;
    asking->unit = unit;
    asking->max = max;
    asking->min = min;
    asking->onPick = std::move(onPick);
    asking->outcome = std::move(outcome);
    Phone::I->Sheet(title, [asking](Ui& ui) { asking->Build(ui); }, theme);
}
