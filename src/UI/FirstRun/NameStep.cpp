/*
 * Collects surname, first name and patronymic into the shared answers. One table of lines drives
 * the fields, the random filling and the last tidying, so fields and lines must keep the same
 * order. The text is trimmed while it is typed, then CapName puts it right at the end of editing
 * and once more at the button, which goes on only with a surname and a first name.
 */
#include <vector>

#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Tables/Data.h"
#include "Net/Wire/WirePlayers.h"
#include "UI/FirstRun/Steps.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Phone.h"

using namespace Engine;

namespace Onboarding {
namespace {

// `value` refers to a string inside the answers, so writing to a line writes the answer.
// ForgetAnswers assigns to the same object, which keeps these references good.
struct Line {
    const char *caption, *placeholder;
    int32_t limit;
    std::string& value;
    MaybeIcon icon;
};
const Line Lines[] = {
    {"Фамилия", "Иванов", NNickReq::LongestName, answers.last, Ic::User},
    {"Имя", "Иван", 20, answers.first, {}},
    {"Отчество", "Иванович", NNickReq::LongestName, answers.middle, {}},
};

// A name is put right when its editing ends.
Ref<PhoneInput> NameField(Ui& card, const Line& line) {
    auto& value = line.value;  // lives as long as the program
    auto field = card.Input(line.placeholder, value,
                            [&value](const std::string& text) { value = Strings::Trim(text); },
                            {.limit = line.limit, .icon = line.icon});
    field->onEndEdit = [&value, field](const std::string& text) {
        value = CapName(text);
        // The field is touched only if tidying changed something: "иванов" becomes "Иванов" in it,
        // while "Иванов" is left alone.
        if (field && value != text) field->SetTextSilently(value);
    };
    return field;
}

using Fields = std::vector<Ref<PhoneInput>>;  // one for each of the lines

void FillAtRandom(const Fields& fields) {
    static const std::vector<std::string> middles{"Александрович", "Сергеевич", "Дмитриевич", "Андреевич",
                                                  "Викторович",    "Олегович",  "Игоревич",   "Николаевич"};
    answers.last = Game::Pick(Data::LastNames());
    answers.first = Game::Pick(Data::MaleFirst());
    answers.middle = Game::Pick(middles);
    // The answers must be set before this, as the lines read their values from them.
    for (size_t i = 0; i < fields.size(); i++) fields[i]->SetTextSilently(Lines[i].value);
}

void GoOn() {
    // Done again here because a text still being edited has not been through onEndEdit.
    for (auto& line : Lines) line.value = CapName(line.value);
    // The patronymic may stay empty. size() would not do for this test: one Cyrillic letter is two
    // bytes in UTF-8.
    if (Strings::Length(answers.last) < 2 || Strings::Length(answers.first) < 2)
        return Phone::I->Toast("Укажите фамилию и имя", true);
    Go(3);
}

}  // namespace

std::string CapName(std::string_view text) {
    std::string name;
    bool begins = true;
    // Goes by code points, since a byte may be half a letter. `begins` holds until a letter comes,
    // so signs before it do not use it up. The other letters stay as typed: "анна-мария" gives
    // "Анна-Мария", "ИВАНОВ" is unchanged, and an empty text gives an empty name.
    for (char32_t c : Strings::CodePoints(Strings::Trim(text))) {
        auto character = Strings::FromCodePoint(c);
        if (begins && Strings::IsLetter(c)) {
            character = Strings::Upper(character);
            begins = false;
        }
        if (c == '-' || c == ' ') begins = true;
        name += character;
    }
    return name;
}

void Name(Ui& page, Ui& strip) {
    Head(page, "Личные данные", "Как в паспорте. Данные попадут в водительское удостоверение, СТС и полисы.");
    Ui card = page.In(page.Card());
    Fields fields;
    for (auto& line : Lines) {
        card.Caption(line.caption);
        auto field = NameField(card, line);
        // The link is made from the previous field once the next one exists; the last field leads
        // nowhere.
        if (!fields.empty()) fields.back()->LeadTo(field);
        fields.push_back(field);
    }

    Ui note = page.In(page.Row());
    note.IconBadge(Ic::Shield, U::Hex("#22C55E"), 32);
    auto text = note.W("Данные хранятся на вашем устройстве и на сервере игры", 12, U::Wt::Regular,
                       note.T.sub, Align::MiddleLeft);
    U::LE(text, {.w = 0, .flexW = 1, .minW = 0});
    // The list of fields is copied into the action, because the local one ends with this function.
    page.Button("Заполнить случайно", [fields] { FillAtRandom(fields); }, Btn::Glass,
                {.icon = Ic::Spark, .h = 44, .textSize = 15});
    strip.Button("Продолжить", GoOn);
}

}  // namespace Onboarding
