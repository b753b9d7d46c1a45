// The sheets on which a player changes his name and signs anew.
#include "Apps/Settings/SettingsApp.h"
#include "Engine/Strings.h"
#include "Game/Save/Save.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Snapshot.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/SignaturePad.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;

namespace {

// Builds two sheets, one for the player's names and one for his signature. The names are edited in
// a shared draft, checked here, sent to the server and written to Game::S only when the reply is
// good. The signature needs no reply: it is measured, encoded and stored at once. Both paths end
// with a save, a snapshot, a sound, a closed sheet and a toast, while a refusal leaves the sheet
// open with what was entered.
constexpr int32_t ShortestName = 2;
constexpr float Enough = 120;  // length of a signature, in pixels of the pad

void Refuse(const std::string& why) { Phone::I->Toast(why, true); }

// The name -------------------------------------------------------------------------------------------------

UnderWay saving;

// The draft shared by the fields, the save button and the server's reply. The sheet is held
// weakly, because the sheet's own closures hold this draft: a strong pointer could make the two
// keep each other alive.
struct Names {
    std::string first, last, middle;
    std::weak_ptr<SheetView> sheet;

    // The middle name is left out, since it is no part of the nick.
    bool NewNick() const { return first != Game::S->firstName || last != Game::S->lastName; }
    // Returns an empty text when the draft may be saved, else the first reason against it. It
    // counts letters as they stand, so SaveNames trims beforehand. A middle name of one letter is
    // refused, while an empty one is allowed.
    std::string Problem() const {
        if (std::min(Strings::Length(first), Strings::Length(last)) < ShortestName)
            return "Имя и фамилия — от 2 букв";
        if (Strings::Length(middle) == 1) return "Отчество — от 2 букв или пустое";
        return NewNick() || middle != Game::S->middleName ? "" : "Ничего не изменилось";
    }
};
using NamesPtr = std::shared_ptr<Names>;

void Renamed(const NNickReq& request, const NamesPtr& names) {
    auto& state = *Game::S;
    // Has to be worked out before the state is overwritten; afterwards the names would be equal
    // and the toast would speak of the middle name. The values come from the request and not from
    // the draft, which may have been edited during the wait.
    const bool newNick = request.first != state.firstName || request.last != state.lastName;
    state.firstName = request.first;
    state.lastName = request.last;
    state.middleName = request.middle;
    if (Net::Me) Net::Me->nick = Strings::Trim(request.first + " " + request.last);
    Game::Save();
    NetGame::Snapshot();
    Net::RefreshMe();  // the server replaces an obscene nick
    Sfx::Win();
    // The player may have closed the sheet before the reply came; then there is nothing to lock
    // and only the toast appears.
    if (auto open = names->sheet.lock()) open->Close();
    Phone::I->Toast(newNick ? "Ник изменён" : "Отчество изменено");
}

// A press while an earlier request is running ends at once. Trimming writes back into the draft,
// so both the check and the request see the same names.
void SaveNames(const NamesPtr& names) {
    if (saving.MustWait()) return;
    for (auto* name : {&names->first, &names->last, &names->middle}) *name = Strings::Trim(*name);
    if (auto why = names->Problem(); !why.empty()) return Refuse(why);
    const NNickReq request{names->first, names->last, names->middle, true};
    // The handler copies the shared pointer, which keeps the draft alive until the reply arrives
    // even if the sheet is gone.
    auto saved = [=](auto reply) {
        reply->ok ? Renamed(request, names) : Refuse(Strings::Literal(reply->error));
    };
    Net::Post<NRes>("/api/me/nick", request, saving.Until(saved));
}

void BuildNames(Ui& ui, const NamesPtr& names) {
    ui.Sub(
        "Ник — это имя и фамилия, которые видят все игроки. Его можно менять раз в сутки. Отчество видно в "
        "документах, его можно менять в любой момент. ID останется прежним.",
        12);
    struct Row {
        const char *caption, *hint;
        // A pointer to a member lets one loop build all three fields. The callback copies this
        // pointer and not the row, which is gone once the sheet is built.
        std::string Names::* name;
    };
    constexpr Row rows[] = {{"Имя", "Имя", &Names::first},
                            {"Фамилия", "Фамилия", &Names::last},
                            {"Отчество", "Отчество (можно оставить пустым)", &Names::middle}};
    Ref<PhoneInput> previous;
    for (auto& row : rows) {
        ui.Caption(row.caption);
        auto field = ui.Input(row.hint, (*names).*row.name,
                              [names, name = row.name](const std::string& text) { (*names).*name = text; },
                              {.limit = NNickReq::LongestName,
                               .content = static_cast<int>(InputField::Content::Name),
                               .icon = Ic::User});
        // Links the fields in the order of the table: first name to last name, last name to middle
        // name. There is no previous field on the first pass.
        if (previous) previous->LeadTo(field);
        previous = field;
    }
    ui.Sub(
        "Нельзя выдавать себя за администрацию или другого игрока — п. 3.4 Правил игры. Мат, оскорбления и "
        "звёздочки в нике и ФИО запрещены: такой ник сервер сам заменит на «Игрок ID».",
        11);
    ui.Button(saving ? "Сохраняем…" : "Сохранить", [names] { SaveNames(names); },
              {.icon = Ic::Check, .enabled = !saving});
}

// The signature --------------------------------------------------------------------------------------------

Ref<SignaturePad> Pad(Ui& ui) {
    // The paper is 220 high and carries a line and a cross to sign on. The drawing pad is set 6 in
    // from its edges and is what the function returns, for the buttons to clear, measure and
    // encode.
    auto paper = U::Img(ui.Root, U::Hex("#F5F6F8"), 20, "Paper");
    U::LE(paper, 220);
    U::Place(U::Img(paper, U::Hex("#C5CAD3"), 0, "Line"), 0.5f, 0, 0, 56, 300, 1.5f);
    U::Place(U::TxtW(paper, "×", 26, U::Hex("#A3AAB6"), Align::LowerLeft, U::Wt::Regular), 0, 0, 30, 58, 24,
             30);
    auto pad = U::Stretch(U::New("Pad", paper), 6, 6, 6, 6)->Add<SignaturePad>();
    auto ink = pad->object().Get<TextureImage>();
    ink->SetColor(U::Hex("#1E3A8A"));
    ink->SetTouchable(true);
    return pad;
}

// A stroke length of 119 is refused and 120 is enough. The drawing stays on the pad after a
// refusal, so the player can go on with it.
void SaveSignature(const Ref<SignaturePad>& pad, const Action& close) {
    if (pad->Length() < Enough) return Refuse("Распишитесь размашистее");
    Game::S->signature = pad->Encode();
    Game::Save();
    Game::MarkChanged();
    NetGame::Snapshot();
    Sfx::Win();
    close();
    Phone::I->Toast("Подпись обновлена");
}

void BuildSignature(Ui& ui) {
    ui.Sub("Распишитесь пальцем в рамке. Новая подпись заменит старую в документах и сертификате ЭЦП.", 12);
    auto pad = Pad(ui);
    auto row = ui.In(ui.Row(48, 8));
    row.FlexButton("Стереть", [pad] { pad->Clear(); }, Btn::Glass, {.icon = Ic::Trash, .h = 48});
    // Both buttons hold the pad by reference count, and this one also copies Close, because they
    // act after the builder has returned.
    row.FlexButton("Сохранить", [pad, close = ui.Close] { SaveSignature(pad, close); },
                   {.icon = Ic::Check, .h = 48});
}

}  // namespace

// Needs the server, so without a connection the sheet does not open at all. The draft starts as a
// copy of the state, which means that closing the sheet drops the edits. The sheet pointer can be
// set only after Sheet returns, so it is empty during the first build.
void SettingsApp::NickSheet() {
    if (!Net::Ready()) return Refuse("Смена ника работает онлайн");
    const auto& state = *Game::S;
    auto names = std::make_shared<Names>(Names{state.firstName, state.lastName, state.middleName});
    names->sheet = Phone::I->Sheet("Ник и ФИО", [=](Ui& ui) { BuildNames(ui, names); }, &th);
}

void SettingsApp::SignSheet() { Phone::I->Sheet("Новая подпись", BuildSignature, &th); }
