// The notification centre: the player's notes, grouped by app, the newest first.
#include "Core/Art.h"
#include "Engine/ScrollView.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Time/GameClock.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/State.h"

using namespace Engine;

namespace {

constexpr size_t CardsPerApp = 4;

struct NoteGroup {
    AppId app;
    std::vector<std::shared_ptr<Note>> notes;
};

// Groups stand in the order in which their apps first appear, and notes keep their order within a
// group: notes of the apps A, B, A give A with two notes, then B with one.
std::vector<NoteGroup> GroupByApp(const List<Note>& notes) {
    std::vector<NoteGroup> groups;
    for (auto& note : notes) {
        auto app = static_cast<AppId>(note->app);
        auto group = std::find_if(groups.begin(), groups.end(), [=](auto& g) { return g.app == app; });
        // The insertion may move the whole vector, so the iterator it returns replaces the old
        // one.
        if (group == groups.end()) group = groups.insert(group, {app, {}});
        group->notes.push_back(note);
    }
    return groups;
}

void NoteRow(Ui& ui, const Note& note) {
    auto panel = Phone::Glass(ui.Root, 18, "N");
    U::VL(panel, 2, 14, 14, 10, 10);
    Ui card = ui.In(panel);
    Ui row = card.In(card.Row(-1, 8));
    row.FlexText(Strings::Literal(note.title), 15, White, FontStyle::Bold);
    row.Fixed(Fmt::Ago(Game::Now() - note.time), 12, U::A(White, 0.5f), 80, Align::MiddleRight)
        ->SetWrap(false);
    card.W(Strings::Literal(note.text), 13, U::Wt::Regular, U::A(White, 0.78f));
    // Title and text are copied, for the handler may run after the note has left the list.
    auto open = [app = static_cast<AppId>(note.app), title = note.title, text = note.text] {
        Phone::I->CloseCenter();
        // The centre is already closing here; its cards stay until the fade ends, so this handler
        // is not destroyed under its own call.
        OpenNote(app, title, text);
    };
    U::Pressable(panel, open, 0.98f);
}

void NoteList(Ui& ui) {
    auto& notes = Game::S->notes;
    if (notes.empty()) {
        ui.W("Нет новых уведомлений", 15, U::Wt::Medium, U::A(White, 0.6f), Align::MiddleCenter);
        return;
    }
    for (auto& group : GroupByApp(notes)) {
        Ui head = ui.In(ui.Row(26, 8));
        head.Icon(Art::AppIcon(group.app), 20);
        head.FlexText(AppTitle(group.app), 14, U::A(White, 0.75f), FontStyle::Bold);
        // Further notes of an app stay in the record but get no card: of seven, the first four are
        // shown.
        for (size_t i = 0; i < std::min(CardsPerApp, group.notes.size()); ++i) NoteRow(ui, *group.notes[i]);
    }
}

// The scrolled column that holds the notes.
ObjectRef ListArea(ObjectArg panel, float top, float bottom) {
    auto area = U::Stretch(U::New("Area", panel), 0, top, 0, bottom);
    auto viewport = U::Img(area, Clear, 0, "VP");
    U::Stretch(viewport);
    // The image is invisible, but it catches the touches that land between the cards, so that the
    // list can be dragged there too.
    viewport->SetTouchable(true);
    viewport->object().Add<RectClip>();
    auto content = U::New("Content", viewport);
    // Pivot and anchors hold the column to the upper edge, so it grows downwards as FitV adapts
    // its height to the cards.
    content->rect.SetPivot({0.5f, 1});
    content->rect.SetAnchors({0, 1}, {1, 1});
    content->rect.SetOffsets({0, 0}, {0, 0});
    U::VL(content, 10, 14, 14, 4, 30);
    U::FitV(content);
    auto scroll = area->Add<ScrollView>();
    scroll->content = content;
    scroll->viewport = &viewport->object();
    scroll->wheelStep = 40;
    return content;
}

}  // namespace

void OpenNote(AppId app, const std::string& title, const std::string& text) {
    // Without a registered app of this id the tap opens nothing.
    if (auto* known = Phone::I->AppOf(app)) known->OpenNote(title, text);
}

void Phone::OpenCenter() {
    // NoteList reads the record unchecked, so the centre stays shut until there is one. It also
    // stays shut over the jail screen.
    if (state->centerOpen || !Game::S || state->jailScreen) return;
    if (PhoneHooks::KeyboardOpen()) PhoneHooks::CloseKeyboard();
    state->centerOpen = true;
    U::Clear(center);
    // The bright texts of an open chat would shine through.
    const float cover = PhoneHooks::ChatOpen() ? 1 : 0.92f;
    auto background = U::Img(center, {0.02f, 0.02f, 0.04f, cover}, 0, "CenterBg");
    // The layer starts 260 units too high and leaves up to 300 too high, so 300 more below cover
    // the gap in both moves.
    U::Stretch(background, 0, 0, 0, -300);  // reaches the lower edge while it drops down too
    background->SetTouchable(true);
    // CloseCenter finds this background by its name to release the back key, so the name must be
    // the same in both places.
    BackKey::On(background, [] { I->CloseCenter(); });
    auto panel = U::Stretch(U::New("Panel", center));
    auto date =
        U::TxtW(panel, RusDate(Game::GameDate()), 15, U::A(White, 0.7f), Align::MiddleLeft, U::Wt::Medium);
    U::Place(date, 0, 1, 20, -(StatusH + 6), 300, 22);
    auto title = U::TxtW(panel, "Уведомления", 30, White, Align::MiddleLeft, U::Wt::Bold);
    U::Place(title, 0, 1, 20, -(StatusH + 30), 300, 40);

    auto clear = U::Img(panel, U::A(White, 0.12f), 15, "Clear");
    U::Place(clear, 1, 1, -20, -(StatusH + 36), 30, 30);
    U::Stretch(U::Sprite(clear, Icons::Get(Ic::Trash)), 7, 7, 7, 7);
    U::Clickable(clear, [] {
        // The cards on screen are not rebuilt; they fade out with the layer and are cleared at the
        // end of the closing.
        if (Game::S) Game::S->notes.clear();
        I->CloseCenter();
        I->Toast("Уведомления очищены");
    });

    Ui ui(ListArea(panel, StatusH + 84, BottomSafe + 30), Theme::Default());
    NoteList(ui);
    Ui::Stagger(ui.Root, 0.03f);

    U::Place(U::Img(panel, White, 3, "Bar"), 0.5f, 0, 0, 8, 134, 5);
    auto close = U::Img(panel, Clear, 0, "Close");
    U::Place(close, 0.5f, 0, 0, 0, 430, BottomSafe + 26);
    U::Clickable(close, [] { I->CloseCenter(); }, false);

    auto group = center->GetOrAdd<Group>();
    group->SetInteractive(true);
    // Each move takes a new number, and a tween that finds another number in the state gives up.
    // If opening took 5 and closing begins halfway with 6, the opening tween stops touching the
    // layer and the two never pull against each other.
    Tween(0.32f, [=, layer = center, s = state, move = ++state->centerMoves](float t) {
        if (s->centerMoves != move) return;
        float e = Ease::OutCubic(t);
        // The layer drops from 260 to 0 as e rises: at e = 0.5 it stands at 130, half visible.
        layer->rect.SetPosition({0, 260 - 260 * Clamp01(e)});
        group->SetAlpha(e);
    });
}

void Phone::CloseCenter() {
    if (!state->centerOpen) return;
    state->centerOpen = false;
    // This must come before the clearing, while CenterBg can still be found.
    BackKey::Off(center->Find("CenterBg"));
    auto group = center->GetOrAdd<Group>();
    group->SetInteractive(false);  // a card tapped twice must not act twice
    // Closing starts from the present place and opacity, so an opening that is cut short turns
    // back without a jump. From 100, the middle of the time gives 100 + 200 * 0.25 = 150.
    float from = center->rect.Position().y, alpha = group->Alpha();
    int move = ++state->centerMoves;
    Tween(
        0.25f,
        [=, layer = center, s = state](float t) {
            if (s->centerMoves != move) return;
            layer->rect.SetPosition({0, Lerp(from, 300, t * t)});
            group->SetAlpha(alpha * (1 - t));
        },
        [=, layer = center, s = state] {
            // If the centre was opened again meanwhile, clearing here would wipe the new cards.
            if (s->centerMoves != move) return;
            U::Clear(layer);
            // The empty layer returns to its neutral place and opacity, but stays without touch
            // until OpenCenter allows it again.
            layer->rect.SetPosition({0, 0});
            group->SetAlpha(1);
        });
}
