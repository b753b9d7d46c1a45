// How the nick looks in the chat: its colour and a prefix, tried on here.
#include "Apps/Settings/SettingsApp.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Session.h"
#include "UI/Online/NickLook.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

// Lets the player try a colour and a prefix on his nick without sending anything. The choice lives
// outside the page, so it survives the refresh that follows a tap on a colour. Typing a prefix
// redraws just the preview row, while a colour rebuilds the page to move the mark. The preview
// shrinks the letters step by step until the name fits its card.
constexpr float Room = 366;   // for the name in its card
constexpr int Smallest = 10;  // its letters

// The colours are keys of the palette, which HexOf turns into values. The prefix keeps its spaces
// here, and Preview trims a copy, so the field is not changed under the player's fingers.
struct Choice {
    std::string nickColor = "pink", prefixColor = "purple";
    std::string prefix;  // as typed
};
Game::OfPlayer<Choice> choice;

// An unknown key gives an empty text, the same that Preview passes when no prefix is shown.
std::string HexOf(const std::string& id) {
    for (auto& paint : NickLook::Palette)
        if (paint.key == id) return std::string(paint.hex);
    return "";
}

void Swatch(const Ui& grid, const NickLook::Paint& paint, bool current, const Action& pick) {
    auto cell = U::New("Sw", grid.Root);
    auto ring = U::Img(cell, current ? grid.T.accent : White.WithAlpha(0.12f), 20, "Ring");
    U::Place(ring, 0.5f, 0.5f, 0, 0, 40, 40);
    // The ring is 40 wide, so a dot of 30 leaves a rim of 5 around the chosen colour, and one of
    // 32 leaves 4 around the others.
    const float side = current ? 30 : 32;
    auto dot = U::Img(ring, U::Hex(paint.hex), 16, "Dot");
    U::Place(dot, 0.5f, 0.5f, 0, 0, side, side);
    if (current)
        U::Stretch(U::Sprite(dot, Icons::Get(Ic::Check), paint.key == "white" ? Black : White, "Check"), 8, 8,
                   8, 8);
    U::Clickable(ring, pick);
}

// The taps write through this reference after the function has returned, so it must name a string
// that outlives the page, as the fields of choice do, and never a local one.
void Swatches(Ui& ui, std::string& pick) {
    const Ui grid = ui.In(ui.Grid(static_cast<int>(NickLook::Palette.size()), 40, 8));
    for (auto& paint : NickLook::Palette)
        Swatch(grid, paint, paint.key == pick, [&pick, &paint, refresh = ui.Refresh] {
            pick = paint.key;
            refresh();
        });
}

// Drawn anew with every letter of the prefix; a long name becomes smaller until it fits.
void Preview(const ObjectRef& row, const Theme& theme, int size = 17) {
    if (!row) return;
    U::Clear(row);
    const auto me = Net::Me ? *Net::Me : NPlayer();
    const auto prefix = Strings::Trim(choice->prefix);
    // A prefix that is too short once trimmed is left out together with its colour, so the row
    // shows the bare nick.
    const bool shown = Strings::Length(prefix) >= ShortestPrefix;
    auto name = NickLook::Row(row, me.nick.empty() ? Widgets::PlayerName() : me.nick, size, theme.text,
                              NickLook::Pos(me.sr, me.sl), shown ? prefix : "",
                              shown ? HexOf(choice->prefixColor) : "", HexOf(choice->nickColor), me.zg);
    // Draws again one size smaller, and each call clears the row first. From 17 it goes down to 10
    // at most, which makes eight drawings; at 10 the name stays even if it is still too wide.
    if (name->rect.SizeDelta().x > Room && size > Smallest) Preview(row, theme, size - 1);
}

}  // namespace

void SettingsApp::NickStyle(Ui& ui) {
    if (!Net::Ready())
        return ui.Empty(Ic::Globe, "Нужен интернет",
                        "Оформление ника хранится на сервере — подключитесь к сети.");
    ui.Section("Примерка");
    auto card = ui.In(ui.Card(16, 6));
    auto row = card.Row(36, 0);
    Preview(row, ui.T);
    if (Net::Me && NickLook::Pos(Net::Me->sr, Net::Me->sl) > 0)
        ui.Sub("Вместо своего префикса у администрации показывается префикс должности.", 11);

    ui.Sub("Здесь цвет и префикс только примеряют. В чате их даёт администрация — напишите ей в «QEL».", 12);

    ui.Section("Цвет ника");
    Swatches(ui, choice->nickColor);

    ui.Section("Префикс");
    ui.Input(Strings::Format("Текст префикса ({0}–{1} символов)",
                             {std::to_string(ShortestPrefix), std::to_string(LongestPrefix)}),
             choice->prefix,
             [row, theme = ui.T](const std::string& text) {
                 // Redraws the preview alone. A refresh of the whole page would also rebuild the
                 // field in which the player is typing.
                 choice->prefix = text;
                 Preview(row, theme);
             },
             {.limit = LongestPrefix, .icon = Ic::Tag});
    Swatches(ui, choice->prefixColor);
    ui.Sub(
        "Нельзя упоминать роли: админ, администрация, модератор, VIP, премиум и т. п. Модераторы носят "
        "голубой префикс, главный администратор — чёрный.",
        11);
}
