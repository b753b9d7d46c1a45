/*
 * Checks text from measuring to vertices: widths and heights, line breaks, tags, fitting,
 * alignment and colours. Make puts a Text on the test screen, GetLayout gives its lines and a
 * place for each unit of the string, and TextMeasure answers for the same style without an object,
 * so the two can be held against each other. Positions are UTF-16 units counted from the centre of
 * the box, with y growing upwards.
 */
#include <array>
#include <cmath>
#include <map>

#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Engine/Text.h"
#include "stage.h"

using namespace Engine;

namespace {

FontPtr Inter(const char* weight = "Inter-Regular") {
    // Fonts stay loaded for the whole run, one for each weight. They come from the system's font
    // directory, so the tests need Inter installed there.
    static std::map<std::string, FontPtr> fonts;
    auto& font = fonts[weight];
    if (!font) font = Font::Load(std::string("/usr/share/fonts/opentype/inter/") + weight + ".otf");
    return font;
}

TextStyle Style(int size = 20) {
    TextStyle style;
    style.font = Inter();
    style.size = size;
    return style;
}

class TextTest : public Stage {
  protected:
    Ref<Text> Make(std::string_view text, Vec2 size, const TextStyle& style = Style()) {
        auto object = Object::Create("Text", screen);
        object->rect.SetSizeDelta(size);
        auto made = object->Add<Text>();
        made->SetStyle(style);
        made->SetText(text);
        return made;
    }
};

TEST_F(TextTest, MeasuringEqualsDrawingAtEveryScale) {
    const std::vector<std::string> parts = {"Гараж",
                                            " ",
                                            "AVTO",
                                            "\u00A0",
                                            "12 500 ₽",
                                            "👍",
                                            "<b>Ж</b>",
                                            "ё",
                                            "−",
                                            ".",
                                            "<size=31>Т</size>",
                                            "W",
                                            "👨‍👩‍👧",
                                            "<i>fi</i>",
                                            "\u200A",
                                            "🇷🇺",
                                            "и\u0306"};
    for (float scale : {1.0f, 14.0f}) {
        screen->rect.SetScale(scale);
        for (size_t i = 0; i < 200; i++) {
            std::string text;
            // Strides through the list by different steps, so strings of one to seven parts mix
            // scripts, tags and emoji the same way in every run.
            for (size_t k = 0; k < 1 + i % 7; k++) text += parts[(i * 5 + k * (3 + i % 4)) % parts.size()];
            auto made = Make(text, {5000, 100});
            auto layout = made->GetLayout();
            ASSERT_EQ(layout.units.size(), size_t(Strings::Length(text))) << text;
            const auto& last = layout.units.back();
            // The box is 5000 wide and x counts from its centre, so adding 2500 gives the distance
            // from the left edge. The end of the last unit must then equal the measured width.
            EXPECT_NEAR(TextMeasure::Width(text, made->Style()), last.x + last.advance + 2500, 0.01) << text;
            EXPECT_EQ(made->PreferredWidth(), TextMeasure::Width(text, made->Style()));
            made->object().Destroy();
        }
    }
}

TEST_F(TextTest, EveryUnitHasItsPlace) {
    auto layout = Make("ok 👍!", {400, 50})->GetLayout();
    // An emoji outside the basic plane is two units: o, k, space, two halves and the exclamation
    // mark make six.
    ASSERT_EQ(layout.units.size(), 6u);
    for (size_t i = 1; i < 6; i++) EXPECT_GE(layout.units[i].x, layout.units[i - 1].x);
    EXPECT_GT(layout.units[3].advance, 15);
    EXPECT_EQ(layout.units[4].advance, 0);  // the second half of the emoji
    EXPECT_GT(layout.units[5].advance, 0);
    EXPECT_FLOAT_EQ(layout.units[5].x, layout.units[3].x + layout.units[3].advance);

    // With a skin tone, or joined of two, it is still one.
    const float one = TextMeasure::Width("👍", Style());
    for (auto* emoji : {"✌🏻", "🤷‍♂", "🤷‍♂️", "❤‍🔥"})
        EXPECT_EQ(TextMeasure::Width(emoji, Style()), one) << emoji;

    // Tags take no room, and positions count them.
    layout = Make("a<b>б</b>", {400, 50})->GetLayout();
    ASSERT_EQ(layout.units.size(), 9u);
    for (size_t unit : {1, 2, 3, 5, 6, 7, 8}) EXPECT_EQ(layout.units[unit].advance, 0) << unit;
    EXPECT_GT(layout.units[4].advance, 5);
}

TEST_F(TextTest, SignsLookAsTheyShould) {
    const auto width = [](const char* text) { return TextMeasure::Width(text, Style()); };
    for (const char* digit : {"1", "7"}) EXPECT_EQ(width(digit), width("0")) << "amounts stand in columns";
    EXPECT_LT(width("-"), 0.8f * width("0"));
    // The second character is for private use and stands for one no font knows.
    EXPECT_NE(width("ツ"), width("\U000FFFFD")) << "a box";
}

TEST_F(TextTest, LinesBreakWhereTheyShould) {
    struct Case {
        std::string text;
        float width;
        std::vector<int> firstUnits;
    };
    const float word = TextMeasure::Width("слово", Style()), space = TextMeasure::Width(" ", Style());
    // Each number is the unit that begins a line, with spaces and tags counted. In the first case
    // two words and their spaces take units 0 to 11, so the third word begins at 12. A line break
    // at the end opens one more, empty line. The hyphen after a digit is no place to break, so
    // 7-словослово is cut between letters. A word whose ending is bold is cut at 10, after the
    // tag.
    const std::vector<Case> cases = {
        {"слово слово слово", 2 * word + space, {0, 12}},
        {"слово слово", 2 * word + space - 1, {0, 6}},
        {"слово   слово", word + space, {0, 8}},  // spaces hang over the end
        {"слово\u00A0слово слово", 2 * word + space, {0, 12}},
        {"слово\nслово", 1000, {0, 6}},
        {"слово\n\nслово\n", 1000, {0, 6, 7, 13}},
        {"словослово", word + 1, {0, 5}},
        {"слово-словослово", 2 * word, {0, 6}},  // after a hyphen, if there is one
        {"а слово-слово", 2 * word + space, {0, 2, 8}},
        {"7-словослово", word + 1, {0, 5, 10}},
        {"и слово<b>сло</b>", word + 2, {0, 2, 10}},
        {"", 100, {0}},
    };
    for (const Case& c : cases) {
        auto layout = Make(c.text, {c.width, 500})->GetLayout();
        std::vector<int> found;
        for (auto& line : layout.lines) found.push_back(line.firstUnit);
        EXPECT_EQ(found, c.firstUnits) << c.text;
    }
}

TEST_F(TextTest, HeightsFollowLineSpacing) {
    TextStyle style = Style();
    const float line = style.font->LineHeight(20);
    EXPECT_NEAR(line, 24.2, 0.1);
    style.lineSpacing = 1.5f;
    EXPECT_FLOAT_EQ(TextMeasure::Height("а", style, 100), line);
    // Spacing applies to lines after the first: 1 + 2 * 1.5 = 4 line heights.
    EXPECT_FLOAT_EQ(TextMeasure::Height("а\nб\nв", style, 100), line * 4);
    EXPECT_FLOAT_EQ(TextMeasure::Height("", style, 100), line);
    style.wrap = false;
    EXPECT_FLOAT_EQ(TextMeasure::Height("много разных слов в одной строке", style, 50), line);
    // The first line is twice as high for its size of 40, and the second adds its own height times
    // 1.5.
    EXPECT_FLOAT_EQ(TextMeasure::Height("<size=40>а</size>\nб", style, 100), line * 2 + line * 1.5f);
}

TEST_F(TextTest, CutsOffWholeLinesButNeverTheFirst) {
    TextStyle style = Style();
    style.cutOff = true;
    const float line = style.font->LineHeight(20);
    EXPECT_EQ(Make("а\nб\nв", {100, 2.5f * line}, style)->GetLayout().lines.size(), 2u);
    auto shown = Make("а\nб\nв", {100, 3}, style)->GetLayout();
    EXPECT_EQ(shown.lines.size(), 1u);
    EXPECT_EQ(shown.units.size(), 1u);  // what was cut off has no place
}

TEST_F(TextTest, BestFitTakesTheLargestSizeThatFits) {
    TextStyle style = Style();
    style.fitMin = 10, style.fitMax = 30;
    auto sizeOf = [&](const char* text, Vec2 box) {
        // Line height grows in step with the size, so dividing by the height at 100 gives back the
        // size that was chosen.
        return int(std::lround(Make(text, box, style)->GetLayout().lines[0].height /
                               style.font->LineHeight(100) * 100));
    };
    EXPECT_EQ(sizeOf("а", {200, 200}), 30);
    // One size more needs about 1.2 units of height, so the spare 0.5 isn't enough for 18.
    EXPECT_EQ(sizeOf("а", {200, style.font->LineHeight(17) + 0.5f}), 17);
    // Nothing fits into a height of 5, and the smallest size is used all the same.
    EXPECT_EQ(sizeOf("а", {200, 5}), 10);
    TextStyle at = Style(16);
    EXPECT_EQ(sizeOf("Недвижимость", {TextMeasure::Width("Недвижимость", at), 200}),
              16);  // no word is broken
}

TEST_F(TextTest, ReadsItsTagsAndShowsAllOthers) {
    struct Case {
        const char* text;
        const char* plain;  // what it looks like, without any style
    };
    // Both texts must be equally wide, the second measured with tags switched off. A tag that
    // isn't understood, such as a colour by name, a size of 0 or a closing tag without its opening
    // one, stays visible as plain text. A tag left open still works to the end.
    const Case cases[] = {
        {"<color=#FF0000>а</color>", "а"},
        {"<color=#FF000080>а</color>б", "аб"},
        {"<color=red>а", "<color=red>а"},
        {"<u>а</u>", "<u>а</u>"},
        {"а < б > в", "а < б > в"},
        {"а</color>", "а</color>"},
        {"<color=#00FF00>а\nб</color>", "а\nб"},
        {"<size=0>а", "<size=0>а"},
        {"<size=20>а</size>", "а"},
        {"<<color=#00FF00>а", "<а"},
        {"<color=#1>", "<color=#1>"},
    };
    TextStyle raw = Style();
    raw.tags = false;
    for (const Case& c : cases)
        EXPECT_FLOAT_EQ(TextMeasure::Width(c.text, Style()), TextMeasure::Width(c.plain, raw)) << c.text;
    for (const char* weight :
         {"Inter-Regular", "Inter-Medium", "InterDisplay-SemiBold", "InterDisplay-Bold"}) {
        TextStyle style = Style();
        style.font = Inter(weight);
        // Even the boldest of these fonts must have something different to show for bold.
        EXPECT_NE(TextMeasure::Width("<b>Ш</b>", style), TextMeasure::Width("Ш", style)) << weight;
    }
}

TEST_F(TextTest, AlignsTheWholeBlock) {
    TextStyle style = Style();
    style.wrap = false;
    const float width = TextMeasure::Width("Текст", style), height = style.font->LineHeight(20);
    // The remainder by 3 is the column and the quotient the row. The line is about 24 high in a
    // box of 10, so the room left is negative: in the middle row its top is at 5 + 14.2 / 2 =
    // 12.1, above the box.
    for (int align = 0; align < 9; align++) {
        style.align = Align(align);
        auto layout = Make("Текст", {50, 10}, style)->GetLayout();  // overflowing keeps the alignment
        EXPECT_NEAR(layout.units[0].x, -25 + (50 - width) * float(align % 3) / 2, 0.001);
        EXPECT_NEAR(layout.lines[0].top, 5 - (10 - height) * float(align / 3) / 2, 0.001);
    }
}

TEST_F(TextTest, ColoursReachTheVertices) {
    auto text = Make("а<color=#FF800080>б</color>👍", {200, 50});
    text->SetColor({0, 0, 1, 0.5f});
    VertexList list;
    text->Fill(list);
    ASSERT_EQ(list.vertices.size(), 12u);
    auto color = [&](size_t glyph) {
        Color8 c = list.vertices[glyph * 4].color;
        return std::array<int, 4>{c.r, c.g, c.b, c.a};
    };
    EXPECT_EQ(color(0), (std::array{0, 0, 255, 128}));
    // The tag replaces the blue, but its alpha of 128 is multiplied by the text's 0.5.
    EXPECT_EQ(color(1), (std::array{255, 128, 0, 64}));     // fades with the text
    EXPECT_EQ(color(2), (std::array{255, 255, 255, 128}));  // emoji keep their own colours
}

// Whatever comes from outside: broken characters, torn tags, endless words.
TEST_F(TextTest, SurvivesAnyText) {
    // The zero byte is built by count, because a literal would end at it and give an empty string.
    const std::vector<std::string> parts = {"<b>",  "</b>", "<color=#12", "<size=99>", ">",
                                            " ",    "\n",   "\xC2",       "\xF0\x9F",  "\x80",
                                            "\xFF", "👩",   "\u200D",     "\uFE0F",    "е\u0301",
                                            "שלום", "漢字", "\t",         "\r",        std::string(1, '\0')};
    Random random(3);
    for (int i = 0; i < 600; i++) {
        std::string text;
        // About one piece in three is a random byte, so broken characters also turn up inside
        // whole ones.
        for (int k = random.Next(30); k > 0; k--)
            text += random.Next(3) ? random.Pick(parts) : std::string(1, char(random.Next(256)));
        if (i % 50 == 0) text += std::string(5000, char(random.Next(256)));
        TextStyle style = Style();
        style.cutOff = i % 2, style.wrap = i % 3;
        if (i % 5 == 0) style.fitMin = 8, style.fitMax = 20;
        auto made = Make(text, {float(random.Next(200)), 60}, style);
        auto layout = made->GetLayout();
        EXPECT_GE(layout.lines.size(), 1u);
        EXPECT_TRUE(std::isfinite(made->PreferredWidth() + made->PreferredHeight()));
        VertexList list;
        // Filling goes on from layout to vertices, so damaged text has to pass that stage as well.
        made->Fill(list);
        made->object().Destroy();
    }
}

}  // namespace
