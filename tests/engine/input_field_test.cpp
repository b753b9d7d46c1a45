/*
 * Drives an input field as a player would: keys, text and pointer presses are fed to Input, and a
 * frame then lets the field act on them. Other tests call the field directly, to see which
 * characters it takes and where it puts the caret. The text kept and the text shown are checked
 * apart, since passwords and long lines make them differ. Lengths and caret positions count 16-bit
 * units, so an emoji takes several, yet editing must never split it.
 */
#include "Engine/Device.h"
#include "Engine/Input.h"
#include "Engine/InputField.h"
#include "Engine/Strings.h"
#include "stage.h"

using namespace Engine;

namespace {

class InputFieldTest : public Stage {
  protected:
    void SetUp() override {
        Stage::SetUp();
        auto box = Object::Create("Field", screen);
        box->rect.SetSizeDelta({300, 40});
        field = box->Add<InputField>();
        auto text = Object::Create("Text", box);
        text->rect.SetAnchors({0, 0}, {1, 1});
        text->rect.SetOffsets({0, 0}, {0, 0});
        field->text = text->Add<Text>();
        TextStyle style;
        style.font = Font::BuiltIn();
        // One line without wrapping is the rule here. Tests that need wrapping change a copy of
        // this style and set it again.
        style.tags = style.wrap = false;
        style.align = Align::MiddleLeft;
        field->text->SetStyle(style);
        field->placeholder = Object::Create("Placeholder", box);
    }
    // Enter as the second key stands for "nothing held". The held key goes down first and up last,
    // and all of it happens before the one frame: by then it is up again, yet the shortcut must
    // work.
    void Press(Key key, Key with = Key::Enter) {
        if (with != Key::Enter) Input::FeedKey(with, true);
        Input::FeedKey(key, true);
        Input::FeedKey(key, false);
        if (with != Key::Enter) Input::FeedKey(with, false);
        Frame();
    }
    void Type(const std::string& text) {
        Input::FeedText(text);
        Frame();
    }
    Ref<InputField> field;
};

TEST_F(InputFieldTest, OnlyWhatFitsIsTaken) {
    using Content = InputField::Content;
    struct Case {
        Content content;
        const char *typed, *taken;
    };
    // A minus counts only at the front and only the first point stays. A lone minus is taken, as
    // digits may follow. Names get a capital at the start and after a space, but not after an
    // apostrophe, and lose digits.
    const Case cases[] = {
        {Content::Standard, "Кот\n и 👍", "Кот и 👍"},
        {Content::Whole, "-12a-3.4", "-1234"},
        {Content::Whole, "-", "-"},
        {Content::Decimal, "1.5.2", "1.52"},
        {Content::LettersAndDigits, "А-12 z", "А12z"},
        {Content::Pin, "-12x", "12"},
        {Content::Name, "анна-Мария о'нил 2", "Анна-Мария О'нил "},
    };
    for (auto& test : cases) {
        field->content = test.content;
        field->SetText(test.typed);
        // Setting the field to what it already holds must change nothing, so the filter has to
        // accept its own results.
        field->SetText(field->GetText());  // its own text
        EXPECT_EQ(field->GetText(), test.taken);
    }
    // The content is still Name from the last case, which drops digits. With the check off they
    // pass.
    field->checkCharacters = false;
    field->SetText("1 000");
    EXPECT_EQ(field->GetText(), "1 000");

    field->content = Content::Standard;
    // Three letters and one emoji of two units make 5, so the field is full and takes nothing
    // more. With three letters alone there is room for two.
    field->limit = 5;
    field->SetText("абв👍👍");  // 16-bit units: a half of the second thumb would fit
    EXPECT_EQ(field->GetText(), "абв👍");
    EXPECT_EQ(field->Accepted("гд", 0), "");
    field->SetText("абв");
    EXPECT_EQ(field->Accepted("гдежз", 3), "гд");
}

TEST_F(InputFieldTest, ChangesAreToldOnce) {
    int told = 0;
    field->onChange = [&](const std::string&) { told++; };
    EXPECT_TRUE(field->placeholder->ActiveSelf());
    field->SetText("one");
    field->SetText("one");
    EXPECT_EQ(told, 1);
    EXPECT_FALSE(field->placeholder->ActiveSelf());
    // The shown text follows, but nobody is told.
    field->SetTextSilently("two");
    EXPECT_EQ(told, 1);
    EXPECT_EQ(field->text->GetText(), "two");
    field->content = InputField::Content::Password;
    field->SetText("abc");
    EXPECT_EQ(field->text->GetText(), "•••");
}

TEST_F(InputFieldTest, TheHardwareKeyboardEdits) {
    std::string ended;
    // Every call is appended, so an edit that ended twice would show up as "!;!;".
    field->onEndEdit = [&](const std::string& text) { ended += text + ";"; };
    Type("lost");
    EXPECT_EQ(field->GetText(), "");
    field->StartEditing();
    Type("Прив👍т");
    Press(Key::Left);
    // Left has passed the last letter, so this removes the emoji before it, both units at once.
    Press(Key::Backspace);
    Type("е");
    EXPECT_EQ(field->GetText(), "Привет");
    Press(Key::Home);
    Press(Key::Delete);
    Type("п");
    EXPECT_EQ(field->GetText(), "привет");
    // The caret stands after the first letter. Two steps with Shift select the next two, which are
    // cut here and pasted at the end below.
    Press(Key::Right, Key::Shift);
    Press(Key::Right, Key::Shift);
    Press(Key::X, Key::Control);
    EXPECT_EQ(field->GetText(), "пвет");
    Press(Key::End);
    Press(Key::V, Key::Control);
    EXPECT_EQ(field->GetText(), "пветри");
    // In a field of one line the break and tab between the words become a single space, and the
    // break at the end goes.
    Device::SetClipboard("раз\r\n\tдва\n");
    Press(Key::A, Key::Control);
    Press(Key::V, Key::Control);
    EXPECT_EQ(field->GetText(), "раз два");
    Press(Key::A, Key::Control);
    Type("!");
    EXPECT_EQ(field->GetText(), "!");
    Press(Key::Enter);
    EXPECT_EQ(ended, "!;");
    EXPECT_FALSE(field->Editing());
}

TEST_F(InputFieldTest, LinesAreWalkedUpAndDown) {
    field->multiline = true;
    field->object().rect.SetSizeDelta({300, 200});
    field->StartEditing();
    Type("111");
    Press(Key::Enter);
    Type("222");
    Press(Key::Up);
    Press(Key::Left);
    Type("a");
    // The caret stands behind "11a", so it comes down behind "222". Later it goes down from behind
    // "c" to an empty line, where the only place is the start.
    Press(Key::Down);
    Type("b");
    EXPECT_EQ(field->GetText(), "11a1\n222b");
    Press(Key::Enter);
    Press(Key::Up);
    Type("c");
    EXPECT_EQ(field->GetText(), "11a1\nc222b\n") << "the new line begins below the first letter";
    Press(Key::Down);
    Type("d");
    EXPECT_EQ(field->GetText(), "11a1\nc222b\nd");
}

TEST_F(InputFieldTest, AfterEnterTheCaretStandsWhereTheNextLetterWill) {
    std::string wrapped;
    for (int i = 0; i < 30; i++) wrapped += "слово ";
    field->multiline = true;
    field->object().rect.SetSizeDelta({300, 200});
    TextStyle style = field->text->Style();
    style.wrap = true;
    for (Align align : {Align::UpperLeft, Align::UpperCenter, Align::UpperRight}) {
        style.align = align;
        field->text->SetStyle(style);
        for (auto& text : {std::string("\n"), std::string("раз\n\n"), std::string("👍\n"), wrapped + "\n"}) {
            const int32_t end = Strings::Length(text);
            field->SetText(text);
            // Taken before the letter is added: the last line is still empty, so there is no
            // letter to measure the caret by.
            const Box caret = field->CaretAt(end);
            field->SetText(text + "ш");
            const auto letter = field->text->GetLayout().units.at(static_cast<size_t>(end));
            // On an empty line the caret stands at the left edge, the middle or the right edge.
            // The next letter starts there, is centred there or ends there, hence the share of its
            // width.
            EXPECT_NEAR(caret.x, letter.x + letter.advance * AlignX(align), 0.01) << text;
            EXPECT_NEAR(caret.Top(), letter.y, 0.01) << text;
        }
    }
}

TEST_F(InputFieldTest, ATapPutsTheCaretBesideAnEmoji) {
    const auto indexAt = [&](float x) {
        const Box box = field->text->object().rect.WorldBounds();
        // Bounds are in canvas units and a tap is in screen pixels, hence the factor. Ten units
        // below the top lies in the first line.
        return field->IndexAt(Vec2{box.x + x, box.Top() - 10} * screen->Get<Canvas>()->ScaleFactor());
    };
    // From one code point to several joined ones. Each is a single picture, so a tap left of its
    // middle gives 0 and right of it the full length, never a place inside.
    for (std::string emoji : {"👍", "❤️", "🤷‍♂", "👨‍👩‍👧"}) {
        field->SetText(emoji);
        const float width = field->text->PreferredWidth();
        EXPECT_EQ(indexAt(0.4f * width), 0) << emoji;
        EXPECT_EQ(indexAt(0.6f * width), Strings::Length(emoji)) << emoji;
    }
    // Nor does it leave the line that was tapped.
    std::string row;
    for (int i = 0; i < 40; i++) row += "👨‍👩‍👧";
    field->multiline = true;
    TextStyle style = field->text->Style();
    style.wrap = true;
    style.align = Align::UpperLeft;
    field->text->SetStyle(style);
    field->SetText(row);
    const int32_t next = field->text->GetLayout().lines.at(1).firstUnit;
    // The tap is nearer to the end of the last emoji, but that index already belongs to the second
    // line. So the caret goes before this emoji, one whole emoji back.
    EXPECT_EQ(indexAt(299), next - Strings::Length("👨‍👩‍👧"));
}

TEST_F(InputFieldTest, APressElsewhereEndsTheEdit) {
    field->StartEditing();
    EXPECT_EQ(Input::Selected(), Ref<Object>(&field->object()));
    // The pointer is pressed and not released: the press alone ends the edit.
    Input::FeedPointer(0, {5, 5}, true);
    Frame();
    EXPECT_FALSE(field->Editing());
}

TEST_F(InputFieldTest, ALongLineShowsThePartAroundTheCaret) {
    std::string all;
    for (int i = 0; i < 100; i++) all += std::to_string(i) + " ";
    field->StartEditing();
    Type(all);
    // The caret is behind the last number, so what is shown must be the end of the text, cut to
    // the field's width of 300.
    const std::string end = field->text->GetText();
    EXPECT_LT(end.size(), all.size());
    EXPECT_TRUE(all.ends_with(end));
    EXPECT_LE(TextMeasure::Width(end, field->text->Style()), 300);
    field->StopEditing();  // at rest it shows how the text begins
    EXPECT_TRUE(all.starts_with(field->text->GetText()));
    EXPECT_EQ(field->GetText(), all);
}

}  // namespace
