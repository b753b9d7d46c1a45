/*
 * Keeps a talk as a list of lines and shows it as bubbles above a grid of questions. A tap only
 * changes that state and asks for a refresh; the next Show draws the result. The buttons hold the
 * talk through shared_from_this, so it must be owned by a shared_ptr before Show is called.
 */
#include "UI/Kit/Interview.h"

#include "Game/Records.h"

// questions_ must stay declared before asked_, which takes its size from it.
Interview::Interview(const std::string& greeting, std::vector<std::string> questions, Answer answer)
    : lines_{{greeting}},
      questions_(std::move(questions)),
      asked_(questions_.size()),
      answer_(std::move(answer)) {}

void Interview::Show(Ui& ui, Color theirs) {
    for (auto& line : lines_) ui.Bubble(line.text, line.mine, "", "", line.mine ? ui.T.accent : theirs);
    ui.Caption("Спросить");
    Ui grid = ui.In(ui.Grid(2, 40, 8));
    for (size_t i = 0; i < questions_.size(); i++) {
        auto ask = [self = shared_from_this(), i, refresh = ui.Refresh] {
            self->asked_[i] = true;
            self->lines_.push_back({self->questions_[i], true});
            self->lines_.push_back({self->answer_(static_cast<int32_t>(i))});
            refresh();
        };
        grid.Button(questions_[i], ask, Btn::Glass, {.enabled = !asked_[i], .h = 40, .textSize = 12});
    }
}

// The column asks for no width and takes what the face leaves, so a long name can't widen the row.
Ui Interview::Head(Ui& row, const Renter& person, float face, int name, int stars) {
    row.Avatar(person.ava, person.name, face);
    Ui column = row.In(row.Group(3));
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W(person.name, name, U::Wt::SemiBold);
    column.Stars(person.rating, stars);
    return column;
}
