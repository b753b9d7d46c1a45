/*
 * Shows a block that is either one button or an open form, and sends or copies a problem report
 * from it. Form::Show clears the block and builds the other state, while the typed comment stays
 * in Form and fills the field again. Sending ends in a callback that closes the form and tells the
 * outcome in a toast. Widget callbacks hold the Form through shared pointers, and nothing else
 * owns it for long.
 */
#include "UI/Online/ReportForm.h"

#include <utility>

#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Net/Link/ProblemReport.h"
#include "Net/Link/Session.h"
#include "UI/Phone.h"

using namespace Engine;
using namespace ProblemReport;

namespace {

void Say(const std::string& text) {
    if (Phone::I) Phone::I->Toast(text);
}

// The outcome is one string with three meanings: "#..." is the number of the accepted report,
// empty means that the server was not reached, and other text is shown as it is.
void TellOutcome(const std::string& outcome) {
    if (outcome.starts_with("#"))
        Say("Отчёт отправлен в поддержку, обращение " + outcome +
            (Net::Banned ? "" : ". Ответ придёт в QEL"));
    else if (outcome.empty())
        Say("Сервер недоступен — отчёт сохранён и уйдёт сам, как только появится связь");
    else
        Say(Strings::Literal(outcome));
}

// The block rebuilds itself; what it remembers lives as long as its widgets do.
struct Form : std::enable_shared_from_this<Form> {
    explicit Form(const Ui& ui) : ui(ui) {}
    Ui ui;
    bool open = false, submitted = false;
    std::string comment;

    // The answer to a report may come when the block is gone; then the state is set and nothing is
    // built.
    void Show(bool opened) {
        open = opened;
        if (!ui.Root) return;
        ui.Root->ClearChildren();
        open ? BuildOpen() : BuildClosed();
    }

  private:
    void BuildClosed() {
        ui.Button(Pending() ? "Отчёт ждёт отправки…" : "Сообщить о проблеме",
                  [self = shared_from_this()] { self->Show(true); }, Btn::Glass,
                  {.icon = Ic::Warn, .h = 44, .textSize = 15});
        // Remembers what Pending() said when the button was built. Once that differs, the block is
        // rebuilt, so the label does not go on promising a report that has left.
        ui.Live(
            [self = shared_from_this(), waits = Pending()] {
                if (Pending() != waits) self->Show(false);  // it went out by itself
            },
            1);
    }

    void BuildOpen() {
        auto self = shared_from_this();
        ui.W(std::string(Net::Banned ? "Напишите, в чём ошибка и как с вами связаться"
                                     : "Опишите, что происходит (можно пусто)") +
                 " — вместе с отчётом уйдут данные устройства и журнал ошибок.",
             12, U::Wt::Regular, ui.T.sub, Align::MiddleCenter);
        ui.Input(Net::Banned ? "Например: я никому не писал, Telegram @ivan"
                             : "Например: вечером перестало заходить",
                 comment, [self](const std::string& text) { self->comment = text; },
                 {.limit = 500, .icon = Ic::Text, .lines = 3});
        auto row = ui.In(ui.Row(44, 8));
        row.FlexButton("Отмена", [self] { self->Show(false); }, Btn::Glass, {.h = 44});
        row.FlexButton("Отправить", [self] { self->Submit(); }, {.icon = Ic::Plane, .h = 44});
        ui.Button("Скопировать отчёт", [self] { self->Copy(); }, Btn::Ghost,
                  {.icon = Ic::Doc, .h = 36, .textSize = 13});
    }

    void Submit() {
        // Sets the flag and reads its old value in one step. The flag falls again in the callback
        // below, so one report is under way at a time.
        if (std::exchange(submitted, true)) return;  // a second tap
        Say("Отправляем отчёт…");
        // The callback owns the Form, so the outcome is told even if the screen was closed
        // meanwhile.
        Send(comment, [self = shared_from_this()](const std::string& outcome) {
            self->submitted = false;
            self->Show(false);
            TellOutcome(outcome);
        });
    }

    void Copy() const {
        // A comment of spaces alone counts as none, and the copy then starts with the diagnostics.
        const auto words = Strings::Trim(comment);
        Device::SetClipboard((words.empty() ? "" : words + "\n\n") + Diagnostics() + "\n\n" + Logs());
        Say("Отчёт скопирован — можно отправить в Telegram");
    }
};

}  // namespace

void ReportForm(Ui& ui) {
    auto root = U::New("Report", ui.Root);
    U::VL(root, 8, 0, 0, 0, 0, Align::UpperCenter);
    // Has to be a shared_ptr, since the builders call shared_from_this(). This one ends with the
    // line; the callbacks made in Show keep the Form alive.
    std::make_shared<Form>(ui.In(root))->Show(false);
}
