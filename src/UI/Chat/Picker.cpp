// The panel above the composer that offers emoji, stickers and animated pictures. Emoji are typed; the others are
// sent at once.
#include <algorithm>

#include "Core/Icons.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "UI/Chat/TgChat.h"
#include "UI/Emoji/Emoji.h"
#include "UI/Emoji/Gifs.h"
#include "UI/Emoji/Stickers.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Kit/GridFit.h"
#include "UI/Kit/ScrollColumn.h"

using namespace Engine;

namespace TgChat {
namespace {

// With 8 categories, 0 to 7 are emoji, 8 is stickers and 9 is animated pictures.
Game::OfPlayer<size_t> chosen;  // the tab: categories of emoji, then stickers, then animated pictures
// The backgrounds of the tabs, at the same index as the tab; Fill tints the chosen one.
std::vector<Ref<Image>> marks;
Ref<ScrollView> scroll;
// The one grid that all tabs share. Fill empties it and lays it out anew, and does nothing when it
// is gone.
ObjectRef grid;

size_t StickersTab() { return Emoji::Categories().size(); }
size_t LastTab() { return StickersTab() + 1; }

// Every change made from the panel goes through here, so that input, draft and send icon agree.
// While a message is being edited the draft is left alone, or the edited text would overwrite it.
void SetTyped(const std::string& text) {
    win.input->SetText(text);
    if (!win.editingId) (*drafts)[win.channel] = text;
    ShowSendIcon();
}

void Type(const std::string& emoji) {
    if (!win.input) return;
    const auto text = win.input->GetText();
    // An emoji that doesn't fit whole is not typed at all: with a limit of 100 and 99 used, one of
    // length 2 is dropped rather than cut.
    if (Strings::Length(text) + Strings::Length(emoji) <= win.input->limit) SetTyped(text + emoji);
}

// Takes off a whole grapheme, since one emoji may consist of several code points and half of it
// would show as something else.
void Backspace() {
    if (win.input && !win.input->GetText().empty())
        SetTyped(Strings::WithoutLastGrapheme(win.input->GetText()));
}

// What a tab shows -----------------------------------------------------------------------------------------

Ref<Image> Cell(const char* name, float shade, float radius, Action tap) {
    auto cell = U::Img(grid, U::A(White, shade), radius, name);
    U::Clickable(cell, std::move(tap));
    return cell;
}

// Spacing and cell shape stay on the shared grid, so each tab must set its own before adding
// cells.
void Lay(float gap, float target, float aspect) {
    grid->Get<GridGroup>()->SetSpacing({gap, gap});
    grid->Get<GridFit>()->Set(target, aspect);
}

void ShowEmoji(const Emoji::Category& category) {
    Lay(2, 46, 1);
    for (auto& code : category.codes)
        U::Stretch(U::Sprite(Cell("E", 0, 10, [code] { Type(code); }), Emoji::Get(code)), 5, 5, 5, 5);
}

void ShowStickers() {
    Lay(4, 88, 12.0f / 11);
    for (auto& sticker : Stickers::All()) {
        // The tap holds a reference into the list, which must therefore outlive the cells. The
        // same goes for the pictures below.
        auto cell = Cell("S", 0.04f, 14, [&sticker] { SendRaw(Stickers::Code(sticker)); });
        U::Place(Stickers::Make(cell, sticker, 72), 0.5f, 1, 0, -2, 72, 72);
        auto title = U::TxtW(cell, sticker.title, 10, Sub, Align::LowerCenter, U::Wt::Medium);
        title->SetWrap(false);
        U::Stretch(title, 2, 0, 2, 4);
    }
}

void ShowPictures() {
    Lay(4, 150, 0.78f);
    for (auto& picture : Gifs::All()) {
        auto send = [&picture] {
            SendRaw(Gifs::Code(picture));
            // Stickers leave the panel open, a picture closes it. The test is needed because
            // TogglePicker would open a panel that is already closed.
            if (win.pickerOpen) TogglePicker();
        };
        auto cell = Cell("G", 0.04f, 12, send);
        const Vec2 size = Gifs::Fit(picture, 140, 110);
        Gifs::Make(cell, picture, size.x, size.y, 10);
    }
    if (Gifs::All().empty()) U::TxtW(grid, "GIF пока нет", 13, Sub, Align::MiddleCenter, U::Wt::Medium);
}

// Shows the chosen tab from its top. The choice is first brought down to the last tab, since it
// indexes the categories below.
void Fill() {
    if (!grid) return;
    grid->ClearChildren();
    *chosen = std::min(*chosen, LastTab());
    for (size_t i = 0; i < marks.size(); i++) marks[i]->SetColor(U::A(White, i == *chosen ? 0.1f : 0));
    // Otherwise a list still gliding from the last tab would carry the new one along.
    scroll->velocity = {};
    scroll->SetNormalized({0, 1});
    if (*chosen == LastTab()) return ShowPictures();
    *chosen == StickersTab() ? ShowStickers() : ShowEmoji(Emoji::Categories()[*chosen]);
}

// The panel ------------------------------------------------------------------------------------------------

void BuildTabs(ObjectArg panel) {
    auto tabs = U::TopStrip(U::New("Tabs", panel), 4, 40, 6, 50);
    U::HL(tabs, 2, 0, 0, 0, 0, Align::MiddleLeft);
    marks.clear();
    // Up to and including LastTab: one tab for each category and two more.
    for (size_t i = 0; i <= LastTab(); i++) {
        auto tab = U::Img(tabs, U::A(White, 0), 10, "Tab");
        U::LE(tab, {.h = 40, .w = i == LastTab() ? 46.0f : 40.0f, .flexW = 0});
        // A category is shown by its first emoji, so it must have at least one.
        if (i == LastTab())
            U::Stretch(U::TxtW(tab, "GIF", 13, Blue, Align::MiddleCenter, U::Wt::Bold));
        else
            U::Stretch(U::Sprite(tab,
                                 i == StickersTab() ? Stickers::Sprite("🐱")
                                                    : Emoji::Get(Emoji::Categories()[i].codes.front()),
                                 {}, "I"),
                       8, 8, 8, 8);
        // Pushed in the order of the tabs, on which the index in Fill relies.
        marks.push_back(tab);
        U::Clickable(
            tab,
            [i] {
                *chosen = i;
                Fill();
            },
            false);
    }
}

// Runs when the panel is first opened; afterwards TogglePicker only hides and shows it. Fill comes
// last, as it needs the marks from BuildTabs, the scroll view and the grid.
void Build() {
    auto panel = U::Img(win.root, U::Hex("#18222D"), 0, "Emoji");
    U::BottomStrip(panel, win.baseBottom, PickerH);
    panel->SetTouchable(true);
    win.picker = &panel->object();
    U::TopStrip(U::Img(panel, U::A(Black, 0.4f), 0, "Line"), 0, 1);
    BuildTabs(panel);

    auto back = U::Place(U::New("Back", panel), 1, 1, -6, -6, 44, 36);
    U::Stretch(U::Sprite(back, Icons::Get(Ic::Backspace), Sub), 11, 7, 11, 7);
    U::Clickable(back, Backspace);

    scroll = ScrollColumn(U::Stretch(U::New("Grid", panel), 4, 48, 4, 4), 0, {});
    scroll->wheelStep = 30;
    grid = U::New("Cells", scroll->content);
    // Both must be there before Fill, because Lay fetches them by Get.
    grid->Add<GridFit>();
    grid->Add<GridGroup>();
    Fill();
}

}  // namespace

void TogglePicker() {
    if (!win.root || !win.input) return;
    // Asked before the flag is turned: only opening the panel closes the keyboard, whose place it
    // takes.
    if (!win.pickerOpen && IosKeyboard::IsOpen()) IosKeyboard::Close();
    win.pickerOpen = !win.pickerOpen;
    if (win.pickerOpen && !win.picker) Build();
    win.picker->SetActive(win.pickerOpen);
    if (win.emoIcon) win.emoIcon->SetColor(win.pickerOpen ? Blue : U::A(White, 0.55f));
    // The same lift is applied again, now that `pickerOpen` has its new value.
    SetLift(win.kbLift);
}

}  // namespace TgChat
