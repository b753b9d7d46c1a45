// Text: a text element, and the answers to every question about how text will look.
//
// Tags: <b> <i> <size=n> <color=#RRGGBB> <color=#RRGGBBAA>, nested; unknown ones show as typed.
// Texts that people wrote go through Strings::Literal, or into an element with tags off.
// Measuring runs the very code that draws, at once, for hidden texts too.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Font.h"
#include "Engine/Graphic.h"
#include "Engine/Layout.h"

namespace Engine {

struct TextStyle {
    FontPtr font;
    int size = 14;
    bool bold = false, italic = false;  // drawn on top of the font's own weight
    float lineSpacing = 1;              // × the font's line height
    Align align = Align::UpperLeft;
    bool wrap = true;     // breaks lines at the width; else one endless line
    bool cutOff = false;  // leaves out whole lines that do not fit the height; the first always stays
    bool tags = true;
    int fitMin = 0, fitMax = 0;  // best fit: the largest size between them at which all fits; 0 = off
    bool operator==(const TextStyle&) const = default;
};

namespace TextMeasure {
float Width(std::string_view text, const TextStyle& style);                // on one endless line
float Height(std::string_view text, const TextStyle& style, float width);  // broken at that width
}  // namespace TextMeasure

class Text : public Graphic {
  public:
    void SetText(std::string_view text);
    const std::string& GetText() const { return text_; }
    const TextStyle& Style() const { return style_; }
    void SetStyle(const TextStyle& style);
    void SetFont(FontPtr font);
    void SetSize(int size);
    void SetAlign(Align align);
    void SetLineSpacing(float spacing);
    void SetWrap(bool wrap);
    void SetCutOff(bool cutOff);
    void SetTags(bool tags);
    void SetBestFit(int min, int max);

    float PreferredWidth() const;
    float PreferredHeight() const;  // at the element's present width

    // Where every 16-bit unit of the text stands, in the element's own rectangle.
    struct UnitPlace {
        float x = 0, y = 0, advance = 0;
    };
    struct Line {
        int32_t firstUnit = 0;
        float height = 0, top = 0;
    };
    struct Layout {
        std::vector<UnitPlace> units;
        std::vector<Line> lines;
    };
    Layout GetLayout() const;

    void Fill(VertexList& list) override;
    SizeRequest RequestSize(int axis) override;

  private:
    void Changed();
    const class Paragraph& Words() const;
    std::string text_;
    TextStyle style_;
    mutable std::shared_ptr<class Paragraph> words_;  // of the present text and style
};

}  // namespace Engine
