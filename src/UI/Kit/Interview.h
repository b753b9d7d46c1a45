// Interview: a talk with somebody who wants a car of the player's. A few questions, each of which can be
// asked once.
//
//     auto talk = std::make_shared<Interview>("Здравствуйте!", questions, [=](int32_t i) { return Answer(i);
//     }); talk->Show(ui, brown);  // in the build function of a sheet: the talk lasts as long as the sheet
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "UI/Ui.h"

struct Renter;

class Interview : public std::enable_shared_from_this<Interview> {
  public:
    using Answer = std::function<std::string(int32_t question)>;
    Interview(const std::string& greeting, std::vector<std::string> questions, Answer answer);
    void Show(Ui& ui, Color theirs);  // the colour of his words; the player's own are in the accent

    // His face, name and rating in a row; more may follow in the column that is returned.
    static Ui Head(Ui& row, const Renter& person, float face, int name, int stars);

  private:
    struct Line {
        std::string text;
        bool mine = false;
    };
    std::vector<Line> lines_;
    std::vector<std::string> questions_;
    std::vector<bool> asked_;
    Answer answer_;
};
