/*
 * Adds the text to the column, then measures it in the style it really has. Only a text higher
 * than `most` gets a scroll area, into which the same text object is moved.
 */
#include "UI/Shows/ScrollText.h"

#include "UI/Kit/ScrollColumn.h"

using namespace Engine;

void ScrollText(ObjectArg column, const std::string& text, const ScrollTextArgs& args) {
    auto words = U::TxtW(column, text, args.size, args.color, args.align, U::Wt::Regular);
    words->SetLineSpacing(args.lineSpacing);
    if (TextMeasure::Height(text, words->Style(), args.width) <= args.most) return;
    auto area = U::New("Scroll", column);
    U::LE(area, args.most);
    words->object().SetParent(ScrollColumn(area, 0, {})->content);
}
