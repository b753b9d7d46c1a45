// The pages of keys: letters in two languages, two of symbols, and a pad of digits.
#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "UI/Keyboard/KbKey.h"
#include "UI/Keyboard/SpaceTrackpad.h"
#include "UI/Keyboard/State.h"

using namespace Engine;

namespace IosKeyboard {
namespace {

using Rows = const char* [3];
constexpr Rows Russian = {"йцукенгшщзх", "фывапролджэ", "ячсмитьбю"};
constexpr Rows English = {"qwertyuiop", "asdfghjkl", "zxcvbnm"};
constexpr Rows FirstSymbols = {"1234567890", "-/:;()₽&@\"", ".,?!'"};
constexpr Rows SecondSymbols = {"[]{}#%^*+=", "_\\|~<>€$£•", ".,?!'"};

// From one row of keys to the next. Rows go down from 0, so the third one lies at -2 * Pitch.
constexpr float Pitch = KeyH + RowGap;
constexpr double DoubleTap = 0.35;  // seconds between two presses of shift

// What a letter turns into when it is held.
std::string AltOf(const std::string& ch) { return ch == "е" ? "ё" : ch == "ь" ? "ъ" : ""; }

// What Relabel needs of a letter key: where it is written and its lower case form, from which both
// cases are made.
struct Letter {
    Ref<Text> label;
    std::string ch;
};
std::vector<Letter> letters;  // of the present page
Ref<KbKey> shiftKey;
Ref<Image> shiftIcon;
// Far enough back that the very first press of shift cannot pass for the second of two.
double lastShift = -9;

ObjectRef popup;
Ref<Text> popupT;
Ref<KbKey> popupOf;

// --- The popup over a pressed letter ---

void MakePopup() {
    popup = U::New("Popup", s.panel);
    U::Stretch(U::Img(popup, U::A(Black, 0.35f), 11, "Sh"), -1, -1, -1, -2);
    U::Stretch(U::Img(popup, KeyDown, 10, "Face"));
    popupT = U::TxtW(popup, "", 32, TextC, Align::UpperCenter, U::Wt::Regular);
    U::Stretch(popupT, 0, 6, 0, 0);
}

void ShowPopup(Ref<KbKey> key, const std::string& text) {
    if (!s.panel || !key) return;
    // A popup under an earlier panel would not be seen on this one, so it is made anew whenever
    // the panel has changed.
    if (!popup || popup->Parent() != s.panel) MakePopup();
    popupOf = key;
    popup->SetActive(true);
    popup->MoveToLast();
    const Rect& rect = key->object().rect;
    const Box box = rect.Local();
    const Vec2 corner = rect.PointIn(*s.panel, {box.x, box.y});
    popup->rect.SetPivot({0.5f, 0});
    // Positions count from the middle of the panel. With W = 390 and a key 34 wide the popup is 50
    // wide and most is 170: over a key centred at -178 it moves to -170, where its left edge is
    // just at -195, the edge of the screen.
    const float width = box.w + 16, most = (s.W - width) / 2;  // at the edges it stays on the screen
    popup->rect.SetSizeDelta({width, box.h * 2.15f});
    popup->rect.SetPosition({std::clamp(corner.x + box.w / 2, -most, most), corner.y});
    popupT->SetText(text);
}

// Of this key only: by the time a finger lifts, the next one may have pressed another.
void HidePopup(Ref<KbKey> key) {
    if (popup && popupOf == key) popup->SetActive(false);
}

// --- Keys ---

ObjectRef PlaceKey(ObjectArg key, float x, float y, float w) { return U::Place(key, 0, 1, x, y, w, KeyH); }

Ref<KbKey> MakeKey(float x, float y, float w, Color color) {
    PlaceKey(U::Img(s.keys, U::A(Black, 0.45f), 6, "Sh"), x, y - 1.2f, w);
    auto bg = U::Img(s.keys, color, 6, "Key");
    PlaceKey(bg, x, y, w);
    bg->SetTouchable(true);
    auto key = bg->object().Add<KbKey>();
    key->bg = bg;
    key->baseC = color;
    return key;
}

Ref<Text> Caption(Ref<KbKey> key, const std::string& text, int size, U::Wt weight = U::Wt::Regular,
                  float bottom = 0) {
    auto label = U::TxtW(key, text, size, TextC, Align::MiddleCenter, weight);
    label->SetTags(false);  // "<" is a key
    label->SetWrap(false);
    U::Stretch(label, 0, 0, 0, bottom);
    return label;
}

void CharKey(const std::string& ch, float x, float y, float w) {
    auto key = MakeKey(x, y, w, KeyC);
    key->label = Caption(key, ch, 23, U::Wt::Regular, 2);
    key->ch = ch;
    // What onDown leaves for onAlt of the same press. They share it through the pointer, since
    // each lambda has its own copy of what it captures. If anything has changed Now() since the
    // letter was typed, the held letter is not replaced.
    struct Press {
        bool typed = false, upper = false;
        Moment after;
    };
    auto press = std::make_shared<Press>();
    key->onDown = [key, press] {
        // Read before Insert and kept: should the insertion change shift and relabel the keys, the
        // popup still shows the letter that was typed, and its case is still known for the
        // alternative.
        const std::string c = key->Current();
        const bool typed = Insert(c);
        *press = {typed, c != Strings::Lower(c), Now()};
        ShowPopup(key, c);
    };
    if (const std::string alt = AltOf(ch); !alt.empty())
        key->onAlt = [key, press, alt] {
            // Only what this very press typed is replaced: at the limit it typed nothing.
            if (!press->typed || Now() != press->after) return;
            const std::string another = press->upper ? Strings::Upper(alt) : alt;
            ReplaceTyped(another);
            ShowPopup(key, another);
        };
    key->onUp = [key] { HidePopup(key); };
    // Only letters follow shift. Symbols stay out of the list, so Relabel never touches them.
    if (s.mode == Page::Letters) letters.push_back({key->label, ch});
}

Ref<KbKey> TextKey(float x, float y, float w, const std::string& label, Action act) {
    auto key = MakeKey(x, y, w, FnC);
    Caption(key, label, 15);
    key->onDown = std::move(act);
    return key;
}

// Returns the picture and not the key, because shift recolours it. Who needs the key takes the
// picture's parent, as ThirdRow and BackspaceKey do.
Ref<Image> IconKey(float x, float y, float w, Ic icon, const char* name, Action act) {
    auto key = MakeKey(x, y, w, FnC);
    key->onDown = std::move(act);
    auto image = U::Sprite(key, Icons::Get(icon), TextC, name);
    U::Place(image, 0.5f, 0.5f, 0, 0, 22, 22);
    return image;
}

void BackspaceKey(float x, float y, float w) {
    IconKey(x, y, w, Ic::Backspace, "Backspace", Backspace)->object().Parent()->Get<KbKey>()->repeat = true;
}

// --- Touches ---

// A finger between two keys means the nearer one: each key takes touches up to half way to its neighbours,
// and at the end of a row up to the edge, when that is near.
void SpreadTouches() {
    // Rows are told apart by an exactly equal y, so all keys of a row must get theirs from the
    // same product of Pitch. This has to run after the last key is placed: a key added later would
    // overlap the reach of its neighbours.
    auto keys = s.keys->GetInside<KbKey>();
    for (auto& key : keys) {
        const Vec2 at = key->object().rect.Position();
        const float right = at.x + key->object().rect.Width();
        // At first the room up to both edges of the screen, then cut down to half the distance to
        // the nearest key on each side. Two keys 6 apart get 3 each and leave no dead strip
        // between them.
        float before = at.x, after = s.W - right;  // free room
        for (auto& other : keys) {
            const Rect& rect = other->object().rect;
            if (rect.Position().y != at.y || other == key) continue;
            if (rect.Position().x < at.x)
                before = std::min(before, (at.x - rect.Position().x - rect.Width()) / 2);
            else
                after = std::min(after, (rect.Position().x - right) / 2);
        }
        // Room as wide as a key is high, or wider, is an empty place and not a margin. There the
        // key takes only its usual half gap, so that a touch far away from it types nothing.
        const auto reach = [](float room) { return room < KeyH ? room : Gap / 2; };
        U::Reach(key, reach(before), RowGap / 2, reach(after), RowGap / 2);
    }
}

// --- Pages ---

void GoTo(Page page) {
    s.mode = page;
    BuildKeys();
}

// From a page of symbols, too, this leads to letters, already in the other language.
void OtherLanguage() {
    s.en = !s.en;
    Prefs::Set("kb_en", s.en ? 1 : 0);
    GoTo(Page::Letters);
}

// From Off the first tap gives Once, a second within 0.35 s gives Lock, and the next gives Off.
// Lock is asked about first: otherwise a quick third tap would count as a double one and lock
// again.
void ShiftTap() {
    const double now = Clock::Now();
    const bool twice = now - lastShift < DoubleTap;
    lastShift = now;
    if (s.shift == Shift::Lock)
        SetShift(Shift::Off);
    else if (twice)
        SetShift(Shift::Lock);
    else
        SetShift(s.shift == Shift::Off ? Shift::Once : Shift::Off);
}

// A row of character keys, each k wide, in the middle of the room between left and left + room.
void CharRow(const std::vector<std::string>& chars, float y, float k, float left, float room) {
    const auto n = static_cast<float>(chars.size());
    // Half of what n keys and n - 1 gaps leave free goes before the first key. Ten keys of 33 with
    // gaps of 6 take 384 of 390, so the row begins at 3.
    float x = left + (room - k * n - Gap * (n - 1)) / 2;
    for (auto& ch : chars) {
        CharKey(ch, x, y, k);
        x += k + Gap;
    }
}

// The row between shift and backspace.
void ThirdRow(const std::vector<std::string>& chars, float e) {
    const float y = -2 * Pitch, inner = s.W - 2 * Side;
    const auto n = static_cast<float>(chars.size());
    const bool abc = s.mode == Page::Letters;
    // The n keys and the two at the sides have n + 1 gaps between them. Letters keep the width e
    // and the side keys share the rest, but get no less than 1.3 e. In English, with 10 keys in
    // the longest row and 7 here, that makes 1.5 e and half a gap; in Russian, with 11 and 9, only
    // e would be left, so 1.3 e holds.
    const float g = abc ? std::max(1.3f * e, (inner - e * n - Gap * (n + 1)) / 2) : 1.45f * e;
    if (abc) {
        shiftIcon = IconKey(Side, y, g, Ic::Up, "Shift", ShiftTap);
        shiftKey = shiftIcon->object().Parent()->Get<KbKey>();
    } else {
        const bool first = s.mode == Page::Symbols;
        TextKey(Side, y, g, first ? "#+=" : "123",
                [first] { GoTo(first ? Page::MoreSymbols : Page::Symbols); });
    }
    const float room = inner - 2 * g - 2 * Gap;
    // Where the side keys took their least width the letters give way: nine Russian ones shrink to
    // about 0.93 e. The five marks of a symbols page would have room for more, but stop at 1.4 e.
    const float k = std::min(abc ? e : 1.4f * e, (room - Gap * (n - 1)) / n);
    CharRow(chars, y, k, Side + g + Gap, room);
    BackspaceKey(s.W - Side - g, y, g);
}

void LastRow(float e) {
    const float y = -3 * Pitch;
    const bool abc = s.mode == Page::Letters;
    TextKey(Side, y, 1.35f * e,
            abc    ? "123"
            : s.en ? "ABC"
                   : "АБВ",
            [abc] { GoTo(abc ? Page::Symbols : Page::Letters); });
    IconKey(1.35f * e + Side + Gap, y, 1.2f * e, Ic::Globe, "Globe", OtherLanguage);

    // 2.55 is the sum of the two keys before it (1.35 + 1.2) and 4.95 adds the return key's 2.4.
    // The space bar takes all that remains, so a change to one of those widths must be carried
    // into both sums.
    auto space = MakeKey(2.55f * e + Side + 2 * Gap, y, s.W - 4.95f * e - 2 * Side - 3 * Gap, KeyC);
    Caption(space, s.en ? "space" : "Пробел", 15);
    // This key has no onDown: KbKey only tints it and clicks, while the SpaceTrackpad on the same
    // object types the space when the finger lifts.
    space->object().Add<SpaceTrackpad>();

    // Label and colour of the return key are read here only, so a field that changes them while it
    // is edited shows that after the next BuildKeys. There may be no active field at all.
    auto f = s.active;
    const std::string label = f && !f->returnLabel.empty() ? f->returnLabel : "Готово";
    auto enter = MakeKey(s.W - Side - 2.4f * e, y, 2.4f * e, f && f->onReturn ? Blue : FnC);
    Caption(enter, label, Strings::Length(label) > 7 ? 13 : 15, U::Wt::SemiBold);
    enter->onDown = Return;
}

// Here letters is the small caption under the digit and hides the list of the same name. 0 and 1
// have none, so their digit stands in the middle, while the others are raised by 9 to make room.
void DigitKey(int digit, int column, int row, float w) {
    static constexpr const char* captions[] = {"",    "",    "АБВ", "ГДЕ", "ЖЗИ",
                                               "КЛМ", "НОП", "РСТ", "УФХ", "ЦЧШ"};
    const std::string text = std::to_string(digit), letters = captions[digit];
    auto key =
        MakeKey(Side + (w + Gap) * static_cast<float>(column), -Pitch * static_cast<float>(row), w, KeyC);
    Caption(key, text, 25, U::Wt::Regular, letters.empty() ? 0 : 9);
    if (!letters.empty())
        U::Stretch(U::TxtW(key, letters, 9, Sub, Align::LowerCenter, U::Wt::SemiBold), 0, 0, 0, 4);
    key->onDown = [text] { Insert(text); };
}

void NumPad() {
    const float w = (s.W - 2 * Side - 2 * Gap) / 3;
    // Three to a row from the top: i = 5 is the digit 6, in column 2 of row 1. The 0 stands alone
    // in the middle of the fourth row.
    for (int i = 0; i < 9; i++) DigitKey(i + 1, i % 3, i / 3, w);
    DigitKey(0, 1, 3, w);
    if (s.active && s.active->content == InputField::Content::Decimal) {
        auto comma = MakeKey(Side, -3 * Pitch, w, FnC);
        Caption(comma, ",", 25);
        comma->onDown = [] { Insert("."); };  // the point that the field reads
    }
    BackspaceKey(Side + 2 * (w + Gap), -3 * Pitch, w);
}

}  // namespace

// Builds the page that s describes from nothing, so any change of mode, language or return key
// ends here. The list of letters is emptied along with the keys it points to, and the popup is
// hidden because the key that would hide it is gone.
void BuildKeys() {
    if (!s.keys) return;
    U::Clear(s.keys);
    letters.clear();
    if (popup) popup->SetActive(false);
    if (s.mode == Page::Numbers) {
        NumPad();
    } else {
        const Rows& rows = s.mode == Page::Symbols       ? FirstSymbols
                           : s.mode == Page::MoreSymbols ? SecondSymbols
                           : s.en                        ? English
                                                         : Russian;
        // By graphemes and not by bytes: a Cyrillic letter takes two bytes in UTF-8 and must still
        // make one key.
        const auto first = Strings::Graphemes(rows[0]), second = Strings::Graphemes(rows[1]);
        const auto longest = static_cast<float>(std::max(first.size(), second.size()));
        // The width at which the longer of the two upper rows just fills the screen between its
        // side margins. The other rows are measured in it.
        const float e = (s.W - 2 * Side - Gap * (longest - 1)) / longest;
        CharRow(first, 0, e, 0, s.W);
        CharRow(second, -Pitch, e, 0, s.W);
        ThirdRow(Strings::Graphemes(rows[2]), e);
        LastRow(e);
    }
    // The order matters: touches are spread once every key has its place, and the new labels,
    // which are in lower case, are then brought in line with shift.
    SpreadTouches();
    Relabel();
}

void SetShift(Shift shift) {
    if (s.shift == shift) return;
    s.shift = shift;
    Relabel();
}

void Relabel() {
    const bool upper = s.shift != Shift::Off;
    for (auto& letter : letters)
        if (letter.label) letter.label->SetText(upper ? Strings::Upper(letter.ch) : letter.ch);
    if (!shiftKey) return;
    shiftKey->SetBase(upper ? White : FnC);
    shiftIcon->SetColor(upper ? Black : TextC);
    // The bar that marks the lock is found by its name, so the name given below must be the same.
    // It is looked up once, before either change, so that repeated calls neither add a second bar
    // nor lose the one there is.
    auto caps = shiftKey->object().Find("Caps");
    if (caps && s.shift != Shift::Lock) caps->Destroy();
    if (!caps && s.shift == Shift::Lock) U::Place(U::Img(shiftKey, Black, 1, "Caps"), 0.5f, 0, 0, 7, 12, 2);
}

}  // namespace IosKeyboard
