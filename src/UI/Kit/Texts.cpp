/*
 * Makes the texts and icons of a page as children of Root. A colour that is not given is taken
 * from T at the moment the widget is made. Fixed, FlexText, TwoLine and Icon also state their
 * share of a row: fixed ones keep their width, flexible ones take what is left.
 */
#include "Engine/Strings.h"
#include "UI/Ui.h"

using namespace Engine;

Ui::Str Ui::Label(Text s, int size, MaybeColor c, FontStyle st, Align a) {
    return U::Txt(Root, s, size, c.value_or(T.text), a, st, "Label");
}

Ui::Str Ui::W(Text s, int size, U::Wt w, MaybeColor c, Align a) {
    return U::TxtW(Root, s, size, c.value_or(T.text), a, w, "Label");
}

Ui::Str Ui::Sub(Text s, int size) { return U::TxtW(Root, s, size, T.sub, Align::UpperLeft, U::Wt::Regular); }

Ui::Str Ui::Caption(Text s) {
    return U::TxtW(Root, Strings::Upper(s), 11, T.sub2, Align::UpperLeft, U::Wt::SemiBold);
}

Ui::Str Ui::Title(Text s, int size) { return U::TxtW(Root, s, size, T.text, Align::UpperLeft, U::Wt::Bold); }

Ui::Str Ui::Big(Text s, int size, MaybeColor c) {
    return U::TxtW(Root, s, size, c.value_or(T.text), Align::UpperLeft, U::Wt::Bold);
}

Ui::Str Ui::Fixed(Text s, int size, Color c, float w, Align a, FontStyle st) {
    auto text = U::Txt(Root, s, size, c, a, st);
    U::LE(text, {.w = w, .flexW = 0});
    text->SetWrap(false);  // an amount stays on its line, however large
    // May shrink to two thirds, in whole numbers: 15 goes down to 10, 11 to 7.
    text->SetBestFit(size * 2 / 3, size);
    return text;
}

Ui::Str Ui::FlexText(Text s, int size, MaybeColor c, FontStyle st, Align a) {
    auto text = U::Txt(Root, s, size, c.value_or(T.text), a, st);
    // The length of the text claims no width of its own, so a long one cannot push its neighbours
    // out of the row.
    U::LE(text, {.w = 0, .flexW = 1, .minW = 0});
    return text;
}

ObjectRef Ui::TwoLine(Text title, Text sub, int ts, MaybeColor tc, MaybeColor sc, Align a) {
    auto column = U::New("Col", Root);
    U::VL(column, 2);
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    U::TxtW(column, title, ts, tc.value_or(T.text), a, U::Wt::SemiBold);
    // An empty second line is left out altogether, so it leaves no gap under the title.
    if (!sub.empty()) U::TxtW(column, sub, 13, sc.value_or(T.sub), a, U::Wt::Regular);
    return column;
}

Ref<Image> Ui::Icon(SpritePtr s, float size, MaybeColor tint) {
    auto icon = U::Sprite(Root, std::move(s), tint);
    U::LE(icon, {.h = size, .w = size, .flexW = 0});
    return icon;
}
