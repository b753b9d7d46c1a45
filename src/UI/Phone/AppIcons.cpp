// Icons of apps and folders on the home screen, their badges, and the open folder.
#include <algorithm>

#include "Core/Art.h"
#include "Game/Model.h"
#include "UI/Kit/Ticker.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Places.h"
#include "UI/Phone/State.h"

using namespace Engine;

namespace {

constexpr float IconSize = 64;
constexpr int FolderColumns = 3;
constexpr float FolderRow = 104;

ObjectRef DropShadow(ObjectArg icon, float alpha) {
    return U::Place(U::Sprite(icon, Art::Shadow(), U::A(Black, alpha), "Shadow", false), 0.5f, 1, 0, 14, 100,
                    100);
}

// Who taps the name or the badge means the picture.
void PlacePicture(ObjectArg picture) {
    U::Place(picture, 0.5f, 1, 0, 0, IconSize, IconSize);
    // The reach of 24 beyond the 64 units of the picture ends at 88, just past the caption, which
    // lies from 69 to 87.
    U::Reach(picture, 14, 8, 14, 24);
}

Ref<Image> Glyph(ObjectArg icon, AppId id) {
    auto glyph = U::Sprite(icon, Art::AppIcon(id), {}, "Glyph");
    PlacePicture(glyph);
    return glyph;
}

Ref<Text> Caption(ObjectArg icon, const std::string& name) {
    auto text = U::TxtW(icon, name, 12, White, Align::UpperCenter, U::Wt::Medium);
    text->SetWrap(false);
    U::Place(text, 0.5f, 1, 0, -69, 100, 18);
    return text;
}

void AddTextShadow(Ref<Text> text) { text->object().Add<Shadow>()->Set(U::A(Black, 0.5f), {0, -1}); }

// The red pill with a number; hidden at zero.
struct Badge {
    ObjectRef pill;
    Ref<Text> number;

    explicit Badge(ObjectArg icon) {
        auto image = U::Img(icon, U::Hex("#FF3B30"), 11, "Badge");
        pill = U::Place(image, 0.5f, 1, 28, 8, 24, 22);
        Ui::Border(pill, 11, 0.25f);
        number = U::TxtW(pill, "", 13, White, Align::MiddleCenter, U::Wt::SemiBold);
        U::Stretch(number, 2, 0, 2, 0);
        number->SetWrap(false);
        number->SetBestFit(10, 13);  // for "99+"
        pill->SetActive(false);
    }
    void Show(int count) const {
        pill->SetActive(count > 0);
        // 99 is still written out, 100 becomes "99+".
        if (count > 0) number->SetText(count < 100 ? std::to_string(count) : "99+");
    }
};

int BadgeOf(const std::vector<AppId>& apps) {
    int sum = 0;
    for (AppId app : apps) sum += Phone::BadgeCount(app);
    return sum;
}

}  // namespace

// Zero until there is a game. An id that is not in the registry makes at() throw, so only
// registered apps may be asked for.
int Phone::BadgeCount(AppId id) { return Game::S ? I->registry.at(id)->Badge() : 0; }

// x is the middle of the icon, hence x - 34 for a width of 68. In the dock the icon is centred
// vertically, y is ignored and there is no caption, whatever label says.
void Phone::MakeIcon(ObjectArg parent, AppId id, float x, float y, bool label, bool dock) {
    auto icon = U::New("Icon_" + AppName(id), parent);
    U::Place(icon, 0, dock ? 0.5f : 1, x - 34, dock ? 0 : y, 68, label && !dock ? 90 : 68);
    DropShadow(icon, 0.5f);
    auto glyph = Glyph(icon, id);
    iconRects[id] = &glyph->object();
    if (label && !dock) AddTextShadow(Caption(icon, AppTitle(id)));
    // The badge is made once, when the lambda is created, and lives in it. The ticker then asks
    // for the count every half second, so nobody has to tell the icon that it changed.
    icon->Add<Ticker>()->Set(0.5f, [badge = Badge(icon), id] { badge.Show(BadgeCount(id)); });
    U::Pressable(glyph, [id] { I->OpenApp(id); }, 0.86f);
}

// The ticker and the tap keep a reference to the folder, not a copy: it must outlive the icon, and
// a temporary must not be passed.
void Phone::MakeFolder(ObjectArg parent, const Folder& folder, float x, float y) {
    auto icon = U::Place(U::New("Folder_" + folder.name, parent), 0, 1, x - 34, y, 68, 90);
    DropShadow(icon, 0.35f);
    auto box = U::Img(icon, U::A(White, 0.24f), 16, "Box");
    PlacePicture(box);
    Ui::Border(box, 16, 0.18f);
    // At most nine small pictures, three to a row. The fifth (i = 4) gets column 1 and row 1, so
    // 24.5 from the left and the top. The last column ends at 7 + 35 + 15 = 57, which leaves the
    // same 7 at the right of the 64.
    for (size_t i = 0; i < std::min<size_t>(9, folder.apps.size()); ++i) {
        auto mini = U::Sprite(box, Art::AppIcon(folder.apps[i]), {}, "Mini");
        U::Place(mini, 0, 1, 7 + 17.5f * static_cast<float>(i % 3), -7 - 17.5f * static_cast<float>(i / 3),
                 15, 15);
    }
    AddTextShadow(Caption(icon, folder.name));
    icon->Add<Ticker>()->Set(0.5f, [badge = Badge(icon), &folder] { badge.Show(BadgeOf(folder.apps)); });
    // While the folder is closed, each of its apps is found at the folder's box.
    for (AppId app : folder.apps) iconRects[app] = &box->object();
    U::Pressable(box, [&folder, box] { I->OpenFolder(folder.name, folder.apps, &box->object()); }, 0.9f);
}

// An open folder is asked first, because there the app has a picture of its own, while iconRects
// knows only the folder's box. An entry whose object is gone or inactive counts as not found, and
// the result may be null.
ObjectRef Phone::IconOf(AppId id) const {
    auto shown = [id](auto& places) -> ObjectRef {
        auto found = places.find(id);
        return found != places.end() && found->second && found->second->Active() ? found->second : nullptr;
    };
    if (state->folder)
        if (auto icon = shown(state->folderIcons)) return icon;
    return shown(iconRects);
}

// The open folder

void Phone::OpenFolder(const std::string& name, const std::vector<AppId>& apps, ObjectRef from) {
    // At most one folder is open: the former one goes without a fade before state->folder is
    // overwritten.
    CloseFolder(true);
    // Rounded up to whole rows: 7 apps give (7 + 2) / 3 = 3 rows and a panel 3 * 104 + 40 = 352
    // high.
    auto rows = (apps.size() + FolderColumns - 1) / FolderColumns;
    float height = static_cast<float>(rows) * FolderRow + 40;
    auto root = U::Stretch(U::New("FolderOpen", overlay));
    root->MoveToFirst();  // the mentor, who may have sent the player here, stays in sight
    state->folder = root;
    BackKey::On(root, [] { I->CloseFolder(false); });
    auto dim = U::Img(root, Clear, 0, "Dim");
    U::Stretch(dim);
    U::Clickable(dim, [] { I->CloseFolder(false); }, false);
    auto title = U::TxtW(root, name, 30, White, Align::MiddleCenter, U::Wt::Bold, "Title");
    U::Place(title, 0.5f, 0.5f, 0, height / 2 + 40, 320, 40);
    auto image = U::Img(root, U::A(White, 0.16f), 38, "Panel");
    // The panel takes touches itself, or a tap between two icons would reach the dim behind it and
    // close the folder.
    image->SetTouchable(true);
    auto panel = U::Place(image, 0.5f, 0.5f, 0, 0, 316, height);
    Ui::Border(panel, 38, 0.14f);
    for (size_t i = 0; i < apps.size(); ++i) FolderApp(panel, apps[i], i);

    // The middle of the tapped icon, measured from the middle of the root, where the panel comes
    // to rest. Without an icon the panel grows in place.
    Vec2 start =
        from ? from->rect.PointIn(*root, from->rect.Local().Center()) - root->rect.Local().Center() : Vec2{};
    auto panelGroup = panel->GetOrAdd<Group>(), titleGroup = title->object().GetOrAdd<Group>();
    Tween(
        0.32f,
        [=](float t) {
            float b = Ease::OutBack(t, 0.9f);
            panel->rect.SetPosition(start * (1 - b));
            panel->rect.SetScale(0.2f + 0.8f * b);
            panelGroup->SetAlpha(std::min(1.0f, 3 * t));
            // The title waits for the panel: it starts to show at t = 0.2 and is full at 0.7.
            titleGroup->SetAlpha(Clamp01(t * 2 - 0.4f));
            dim->SetColor(U::A(Black, 0.5f * std::min(1.0f, 2 * t)));
        },
        [=] {
            if (!panel) return;
            panel->rect.SetPosition({0, 0});
            panel->rect.SetScale(1);
            panelGroup->SetAlpha(1);
            titleGroup->SetAlpha(1);
        });
}

void Phone::FolderApp(ObjectArg panel, AppId id, size_t index) {
    // The cells are 92 apart and 80 wide, so their middles lie at 66, 158 and 250, even about the
    // middle of the 316 wide panel. Index 4 is column 1, row 1: 118 from the left, 128 down.
    float column = static_cast<float>(index % FolderColumns), row = static_cast<float>(index / FolderColumns);
    auto icon =
        U::Place(U::New("App", panel), 0, 1, 92 * (column + 0.5f) - 20, -24 - FolderRow * row, 80, 96);
    auto glyph = Glyph(icon, id);
    state->folderIcons[id] = &glyph->object();
    Caption(icon, AppTitle(id));
    // Counted once on opening; unlike the icons on the home screen, these have no ticker.
    Badge(icon).Show(BadgeCount(id));
    U::Pressable(
        glyph,
        [id] {
            I->CloseFolder(true);
            I->OpenApp(id);
        },
        0.86f);
}

void Phone::CloseFolder(bool instant) {
    // The state is emptied before anything else, so a second call during the fade does nothing,
    // and IconOf goes back to the home screen at once.
    auto root = std::exchange(state->folder, nullptr);
    if (!root) return;
    if (instant) return root->Destroy();
    auto group = root->GetOrAdd<Group>();
    // A folder that is fading must not catch the taps meant for what lies under it.
    group->SetBlocksTouches(false);
    BackKey::Off(root);
    Tween(
        0.18f, [=](float t) { group->SetAlpha(1 - t); },
        [=] {
            if (root) root->Destroy();
        });
}
