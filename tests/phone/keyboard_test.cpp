// The phone's own keyboard, used as a player uses it.
#include "Engine/Device.h"
#include "Engine/Input.h"
#include "Engine/InputField.h"
#include "Engine/ScrollView.h"
#include "Engine/Strings.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Keyboard/Spell.h"
#include "UI/Keyboard/SysKeyboard.h"
#include "UI/Phone/IosSheet.h"
#include "phone_in_hand.h"

using Content = Engine::InputField::Content;

// Drives text fields through the keyboard the way a hand would, by taps on labels, swipes, held
// keys and hardware keys, and compares what the field then holds. Edit opens a page, keeps its
// field and waits for the keyboard to rise; it or a page opened by the test must come before
// Text(), which reads that field. The second half uses a fixture built on this one, with three
// fields on a page, to measure how far the page is raised and which taps still reach it while it
// moves. Settings such as OwnKeyboard are static and are put back after each test.
class Keyboard : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
        Engine::Device::SetClipboard("");
    }
    void TearDown() override {
        // These outlive a test. KeyboardPx may still hold a function that refers to a local
        // variable of the finished test, so it is emptied before anything can call it again.
        PhoneInput::OwnKeyboard = true;
        SysKeyboard::KeyboardPx = {};
        Spell::SetAutoCorrect(false);
        Spell::ForgetAll();
        PhoneInHand::TearDown();
    }

    // A page with one field, and the keyboard up for it.
    void Edit(const std::string& text = "", int limit = 0, Content content = Content::Standard) {
        // The page may be built again after Edit has returned, so the builder copies the
        // arguments. Each build also renews the field, which keeps the pointer on the one that is
        // shown.
        OpenPage([=, this](Ui& ui) {
            field = ui.Input("Поле", text, [this](const std::string&) { ++changes; },
                             {.limit = limit, .content = static_cast<int>(content)});
        });
        field->Focus();
        driver.Wait(0.4);
    }
    void Press(const std::string& keys) {
        // Keys are found by their label, so letters must be given in the case that the keyboard
        // shows at that moment. Splitting by graphemes makes one tap of what a reader sees as one
        // character.
        for (auto& key : Engine::Strings::Graphemes(keys)) driver.Tap(key == " " ? "Пробел" : key);
    }
    void Hold(const std::string& key, double seconds) {
        driver.Do("hold \"" + key + "\" " + std::to_string(seconds));
    }
    std::string Text() const { return field->GetText(); }

    Ref<PhoneInput> field;
    int changes = 0;
};

TEST_F(Keyboard, TypesFromTheScreenAndFromAHardwareKeyboard) {
    Edit();
    Press("Привет");
    Press(" ");
    driver.Type("Oleg 👨‍👩‍👧!");
    EXPECT_EQ(Text(), "Привет Oleg 👨‍👩‍👧!");
    // Seven taps on the screen and seven characters typed: the family counts once, although it is
    // made of several code points.
    EXPECT_EQ(changes, 7 + 7);
    driver.Do("key backspace");
    driver.Do("key backspace");
    EXPECT_EQ(Text(), "Привет Oleg ");
    // Home and delete take away the first letter, right and backspace the one after it, and end
    // and left put the caret before the last space, where the Z goes.
    for (const char* key : {"key home", "key delete", "key right", "key backspace", "key end", "key left"})
        driver.Do(key);
    driver.Type("Z");
    EXPECT_EQ(Text(), "ивет OlegZ ");
    driver.Do("key back");
    EXPECT_FALSE(IosKeyboard::IsOpen());
    EXPECT_TRUE(field) << "the page stays";
}

TEST_F(Keyboard, OpensThePageThatTheFieldNeeds) {
    // Each kind comes with a label that its first page must show and one that it must not. Only
    // the decimal page has a comma, and only the standard one is expected to offer the space bar.
    const std::tuple<Content, const char*, const char*> kinds[] = {{Content::Standard, "Пробел", ","},
                                                                   {Content::Whole, "АБВ", ","},
                                                                   {Content::Pin, "АБВ", ","},
                                                                   {Content::Decimal, ",", "Пробел"}};
    for (auto& [content, seen, hidden] : kinds) {
        Edit("", 0, content);
        EXPECT_TRUE(driver.Sees(seen)) << seen;
        EXPECT_FALSE(driver.Sees(hidden)) << hidden;
        // The keys of one kind have to be gone before the next is looked at, or Sees would find
        // the old labels.
        IosKeyboard::Close();
        driver.Wait(0.4);
    }
}

TEST_F(Keyboard, NumbersStayNumbers) {
    Edit("", 0, Content::Decimal);
    // The comma is stored as a point, and a second one is refused because the number already has
    // its point.
    Press("1,5,");
    EXPECT_EQ(Text(), "1.5");
    field->SetText("");
    driver.Type("1,5");
    EXPECT_EQ(Text(), "1.5");
    // Pasted into 1.5 this would make a number with two points, so the whole paste is dropped and
    // not just the part that disturbs.
    IosKeyboard::Paste("2.5");
    EXPECT_EQ(Text(), "1.5");
    field->SetText("");
    driver.Wait(0.1);
    IosKeyboard::Paste("1.2.3");  // no number either
    EXPECT_EQ(Text(), "");

    Edit("", 0, Content::Whole);
    // Only the digits 0 to 9 count: the letter, the minus and the Arabic digit fall away.
    driver.Type("a-1٣2");
    EXPECT_EQ(Text(), "12");
    // Spaces and the currency sign are left out and the digits go in at the caret: 12 and 3000
    // make 123000.
    IosKeyboard::Paste("3 000 ₽");
    EXPECT_EQ(Text(), "123000");
}

TEST_F(Keyboard, SumsAreReadInGroups) {
    OpenPage([this](Ui& ui) {
        field = ui.Input("Цена", "1500000", {}, {.limit = 12, .content = int(Content::Whole)});
        // From here on the field draws its digits in groups while GetText() still gives them
        // without spaces.
        field->HoldsSum();
    });
    EXPECT_TRUE(driver.Sees("1 500 000"));
    for (bool own : {true, false}) {  // whose keyboard it is
        PhoneInput::OwnKeyboard = own;
        // A sum is taken only when the text holds a single clear one. Kopecks are dropped, a point
        // before three digits separates thousands, and 2,5 with the word for million is multiplied
        // out. Two numbers paste nothing, even when a line break between them could pass for a
        // separator; 13 digits do not fit the limit of 12 and are not cut to a wrong sum.
        const std::pair<const char*, const char*> pasted[] = {{"1 500 000,00 ₽", "1500000"},
                                                              {"1,500,000", "1500000"},
                                                              {"2,5 млн", "2500000"},
                                                              {"12 машин по 700 ₽", ""},
                                                              {"Пробег 45\n500 000 ₽", ""},
                                                              {"1 500 000 000 000", ""},  // has no room
                                                              {"12.000", "12000"}};
        for (auto& [text, sum] : pasted) {
            field->SetText("");
            field->Focus();
            driver.Wait(0.4);
            Engine::Device::SetClipboard(text);
            // The order is Control down, V down, Control up, V up, so Control is held at the
            // moment V is pressed.
            for (const bool down : {true, false})
                for (const auto key : {Engine::Key::Control, Engine::Key::V})
                    Engine::Input::FeedKey(key, down);
            driver.Wait(0.1);
            EXPECT_EQ(Text(), sum) << text << " " << own;
            IosKeyboard::Close();
            driver.Wait(0.4);
        }
    }
    EXPECT_TRUE(driver.Sees("12 000"));

    PhoneInput::OwnKeyboard = true;
    field->SetText("1500000");
    field->Focus();
    driver.Wait(0.4);
    EXPECT_TRUE(driver.Sees("1 500 000"));
    // Three steps left of the end the caret stands after 1500. Backspace leaves 150 and 000, and
    // 77 goes between them; counted in the drawn text with its spaces, it would land elsewhere.
    for (int i = 0; i < 3; i++) driver.Do("key left");
    driver.Do("key backspace");
    EXPECT_EQ(Text(), "150000");
    driver.Type("77");
    EXPECT_EQ(Text(), "15077000") << "the caret stands in what is typed, not in what is drawn";
}

TEST_F(Keyboard, SentencesBeginWithACapital) {
    Edit();
    Press("Да");
    driver.Tap("123");
    driver.Tap("!");
    driver.Tap("Пробел");
    driver.Tap("АБВ");
    Press("Ну");
    EXPECT_EQ(Text(), "Да! Ну");
    // With both letters gone the text ends in an exclamation mark and a space again, so the next
    // key shows a capital once more.
    for (int i = 0; i < 2; i++) driver.TapName("Backspace");
    Press("Я");
    EXPECT_EQ(Text(), "Да! Я");

    // A message that was sent leaves an empty field for the next sentence.
    field->onReturn = [this] { field->SetText(""); };
    driver.Do("key enter");
    Press("О");
    EXPECT_EQ(Text(), "О");
    // Spaces alone do not begin a sentence: the keyboard shows small letters here, though an empty
    // field gets a capital.
    field->SetText("  ");
    driver.Wait(0.1);
    Press("а");
    EXPECT_EQ(Text(), "  а");
}

TEST_F(Keyboard, ShiftTypesOneCapitalOrLocks) {
    Edit("а");
    driver.TapName("Shift");
    Press("Бв");
    // One tap on Shift lasts for a single letter, two in a row lock it, and the next tap unlocks
    // it.
    driver.TapName("Shift");
    driver.TapName("Shift");
    Press("ГД");
    driver.TapName("Shift");
    Press("е");
    EXPECT_EQ(Text(), "аБвГДе");
}

TEST_F(Keyboard, AHeldLetterTurnsIntoItsOther) {
    Edit();
    // The replacement keeps the case of the letter that was held, and that letter uses up the
    // capital, so the key pressed next is small.
    Hold("Е", 0.5);  // at the start of a sentence
    Press("е");
    EXPECT_EQ(Text(), "Ёе");
    // A hold of 0.3 s is still an ordinary press and types the letter itself; one of 0.5 s swaps
    // it for its other.
    Hold("ь", 0.3);
    Hold("ь", 0.5);
    EXPECT_EQ(Text(), "Ёеьъ");

    Edit("ёлка", 4);  // full: the press types nothing, so there is nothing to replace
    Hold("е", 0.5);
    EXPECT_EQ(Text(), "ёлка");
    EXPECT_TRUE(driver.Sees("Не больше 4 символов"));
}

TEST_F(Keyboard, HeldBackspaceGoesOn) {
    Edit("абвгдежзик");
    // This is just short of the first repetition, so only the press itself deletes.
    driver.Do("hold @Backspace 0.5");
    EXPECT_EQ(Text(), "абвгдежзи");
    driver.Do("hold @Backspace 0.72");  // at once, then four times from 0.52 s on
    EXPECT_EQ(Text(), "абвг");
}

TEST_F(Keyboard, DeletesWholeCharacters) {
    Edit("ай🚗👨‍👩‍👧");
    // One step removes what is seen as one character, the joined family as well as the car.
    // Deleting by code points would leave parts of the family behind.
    const char* left[] = {"ай🚗", "ай", "а", ""};
    for (const char* text : left) {
        IosKeyboard::Backspace();
        EXPECT_EQ(Text(), text);
    }
}

TEST_F(Keyboard, TheSpaceBarMovesTheCaret) {
    Edit("абвгд");
    const Engine::Vec2 space{200, 900};
    // After the first 6 units 64 remain, which is room for five characters at 11 units each.
    driver.Swipe(space, {200 - 70, 900}, 1);  // 6 units to notice it, then 11 for each character
    driver.Type("-");
    // A Cyrillic letter takes two bytes in UTF-8. An even offset shows that the caret stopped
    // between letters and not inside one.
    EXPECT_EQ(Text().find('-') % 2, 0u);
    EXPECT_NE(Text(), "абвгд-");
    EXPECT_FALSE(Engine::Strings::Contains(Text(), " "));
    const std::string before = Text();
    driver.Swipe(space, {200 - 70, 900}, 0.15);  // too fast to mean that
    // One byte more is the space: the quick swipe counts as a press of the bar.
    EXPECT_EQ(Text().size(), before.size() + 1);
}

TEST_F(Keyboard, FastFingersKeepTheOrder) {
    Edit("а");
    driver.Do("down \"Пробел\"");
    Engine::Vec2 pixel = ScreenReader::PixelOf(*ScreenReader::FindText("в"));
    // The second finger lands while the first still holds the space bar. The space has to be typed
    // before the letter, so it cannot wait until its own finger lifts.
    Engine::Input::FeedPointer(1, pixel, true);  // before the first finger is up
    driver.Wait(0.02);
    driver.Do("up");
    Engine::Input::FeedPointer(1, pixel, false);
    driver.Wait(0.02);
    EXPECT_EQ(Text(), "а в");
}

TEST_F(Keyboard, ATapPlacesTheCaret) {
    Edit("мммммммммм");
    auto text = Named("KbDisplay")->Find("Text");
    const Engine::Box box = text->rect.WorldBounds();
    const float scale = U::RootCanvas(text)->ScaleFactor();
    const auto tap = [&](float part) {
        // The bounds are in canvas units while the pointer is fed in pixels, hence the scale.
        const Engine::Vec2 pixel{(box.x + (box.w - 4) * part) * scale, box.Center().y * scale};
        Engine::Input::FeedPointer(0, pixel, true);
        driver.Wait(0.02);
        Engine::Input::FeedPointer(0, pixel, false);
        driver.Wait(0.02);
    };
    // The letters are alike and equally wide, so 0.32 of ten letters is 3.2 and the nearest gap is
    // the one after the third.
    tap(0.32f);
    driver.Type("А");
    EXPECT_EQ(Text(), "мммАммммммм");
    tap(0);
    driver.Type("Б");
    EXPECT_EQ(Text(), "БмммАммммммм");
}

TEST_F(Keyboard, ALongTextFollowsTheCaret) {
    Edit(std::string(80, 'w'));
    auto box = Named("KbDisplay");
    auto text = box->Find("Text"), caret = box->Find("Caret");
    const float width = box->rect.Width();
    // The text is wider than its box, so its position is negative: it is pushed left until its end
    // meets the right edge, where the caret is.
    EXPECT_FLOAT_EQ(text->rect.Position().x, width - text->rect.Width());
    EXPECT_LE(caret->rect.Position().x, width);
    driver.Do("key home");
    EXPECT_FLOAT_EQ(text->rect.Position().x, 0);
    for (int i = 0; i < 3; i++) driver.Do("key right");
    EXPECT_FLOAT_EQ(text->rect.Position().x, 0) << "it moves no more than it must";
}

TEST_F(Keyboard, AFieldOfSeveralLinesStaysOneWhileItIsEdited) {
    OpenPage([this](Ui& ui) { field = ui.Input("Описание", "", {}, {.limit = 500, .lines = 3}); });
    field->Focus();
    driver.Wait(0.4);
    // The height of the empty field is what the grown one is compared with, so it is read before
    // anything is typed.
    const float empty = field->object().rect.Height();
    driver.Type(
        "раз два три четыре пять шесть семь восемь девять десять одиннадцать двенадцать тринадцать "
        "четырнадцать пятнадцать шестнадцать семнадцать");
    driver.Wait(0.1);
    EXPECT_GT(field->object().rect.Height(), empty) << "the text breaks into lines and makes room";
    auto caret = Named("KbDisplay")->Find("Caret");
    const float atTheEnd = caret->rect.Position().y;
    // The caret's y counts downwards from the top as a negative number, so a smaller value is a
    // lower line.
    EXPECT_LT(atTheEnd, -40);
    driver.Do("key enter");
    driver.Wait(0.1);
    EXPECT_LT(caret->rect.Position().y, atTheEnd) << "it stands where the next letter will";
    EXPECT_FLOAT_EQ(caret->rect.Position().x, 0);
    // Up goes back to the last line of the long text, at the same height as before; down returns
    // to the empty line, so the next letter follows the line break.
    driver.Do("key up");
    driver.Wait(0.1);
    EXPECT_FLOAT_EQ(caret->rect.Position().y, atTheEnd);
    driver.Do("key down");
    driver.Type("я");
    EXPECT_TRUE(Text().ends_with("\nя")) << Text();

    // A tap into the first line puts the caret there.
    const auto box = field->text->object().rect.WorldBounds();
    const float scale = U::RootCanvas(field->text)->ScaleFactor();
    // World y grows upwards, so y + h is the upper edge. The point lies 8 units below it and 1
    // inside the left edge, within the first line.
    const Engine::Vec2 pixel{(box.x + 1) * scale, (box.y + box.h - 8) * scale};
    for (bool down : {true, false}) {
        Engine::Input::FeedPointer(0, pixel, down);
        driver.Wait(0.02);
    }
    driver.Type("Ы");
    EXPECT_TRUE(Text().starts_with("Ы")) << Text();
}

TEST_F(Keyboard, EnterBeginsANewLineWhereThereAreSeveral) {
    OpenPage([this](Ui& ui) { field = ui.Input("Описание", "Раз\nДва", {}, {.limit = 500, .lines = 3}); });
    EXPECT_EQ(Text(), "Раз\nДва") << "also when the page is built again";
    for (bool own : {true, false}) {
        // The line break must come out the same whether the phone's keyboard or the system's one
        // takes the keys.
        PhoneInput::OwnKeyboard = own;
        field->SetText("");
        field->Focus();
        driver.Wait(0.4);
        driver.Type("Раз");
        driver.Do("key enter");
        driver.Type("Два");
        EXPECT_EQ(Text(), "Раз\nДва") << own;
        IosKeyboard::Close();
        driver.Wait(0.4);
    }
}

TEST_F(Keyboard, EnterDoesTheSameOnBoth) {
    std::string sent;
    Ref<PhoneInput> next;
    OpenPage([&](Ui& ui) {
        field = ui.Input("Сообщение", "", {});
        // The object before the arrow is evaluated before the argument, so the surname is placed
        // on the page first and the given name under it. Enter then goes from one to the other,
        // and from there on to the third.
        ui.Input("Фамилия", "", {})->LeadTo(next = ui.Input("Имя", "", {}));
        next->LeadTo(ui.Input("Отчество", "", {}));
    });
    // A field with this handler sends instead of moving on. It empties itself but stays in use, so
    // the second word can be typed without another tap.
    field->onReturn = [&] {
        sent += Text() + ".";
        field->SetText("");
    };
    for (bool own : {true, false}) {
        PhoneInput::OwnKeyboard = own;
        field->Focus();
        driver.Wait(0.4);
        for (const char* text : {"Раз", "Два"}) {  // one after the other, without another tap
            driver.Type(text);
            driver.Do("key enter");
        }
        IosKeyboard::Close();
        driver.Wait(0.4);
        driver.Tap("Фамилия");
        driver.Wait(0.4);
        driver.Do("key enter");
        driver.Wait(0.4);
        // Enter has moved on to the given name, so the letter lands there. One round for each
        // keyboard makes two letters.
        driver.Type("А");
        IosKeyboard::Close();
        driver.Wait(0.4);
    }
    EXPECT_EQ(sent, "Раз.Два.Раз.Два.");
    EXPECT_EQ(next->GetText(), "АА");
}

TEST_F(Keyboard, ATapOnThePageShowsAtOnceWhatItChanges) {
    int chosen = 0;
    OpenPage([&](Ui& ui) {
        field = ui.Input("Поиск", "ВАЗ", {}, {.icon = Ic::Search});
        U::Clickable(ui.Chip("Седан", Signal::Green), [&, refresh = ui.Refresh] {
            chosen++;
            refresh();
        });
        ui.Label("Выбрано " + std::to_string(chosen), 15, Engine::White);
    });
    field->Focus();
    driver.Wait(0.4);
    driver.TapName("ClearHit");
    // The clear button is part of the field, so a tap on it does not count as one outside that
    // would close the keyboard.
    EXPECT_TRUE(IosKeyboard::IsEditing(field)) << "whoever empties the field types on";
    driver.Tap("Седан");
    // There is no wait after the tap: the keyboard is closed and the new page built by the time it
    // returns.
    EXPECT_FALSE(IosKeyboard::IsOpen());
    EXPECT_TRUE(driver.Sees("Выбрано 1"));
}

// The keyboard closes, and the page shows what has come meanwhile while the knob is still on its way.
TEST_F(Keyboard, ASwitchThatEndsAnEditShowsWhatWasChosen) {
    bool chosen = false;
    OpenPage([&](Ui& ui) {
        field = ui.Input("Комментарий", "", {});
        ui.ToggleRow(Ic::Plate, Signal::Green, "Оставить номера", "", chosen, [&](bool on) { chosen = on; });
    });
    // Each round must flip the value exactly once. A tap that is lost in the rebuilding, or
    // counted twice, would leave the switch where it was.
    for (const bool wanted : {true, false}) {
        field->Focus();
        driver.Wait(0.4);
        // The page is out of date while the field is edited, so the end of the edit and the tap on
        // the switch meet a pending rebuild.
        Phone::I->MarkDirty();
        driver.TapName("Toggle");
        driver.Wait(1);
        EXPECT_EQ(chosen, wanted);
    }
}

TEST_F(Keyboard, PastesWhatFits) {
    Engine::Device::SetClipboard("  раз\nдва ");
    Edit("12345", 11);
    driver.Tap("Вставить");
    // Spaces at both ends are trimmed, the line break becomes a space, and the six places that are
    // left take the first six characters.
    EXPECT_EQ(Text(), "12345раз дв");
    Edit("12345", 9);
    // Three letters bring the text to 8 of 9. The emoji needs more than the one place left, so it
    // is left out whole.
    IosKeyboard::Paste("abc🚗");  // no half of an emoji
    EXPECT_EQ(Text(), "12345abc");
    // The clipboard still has text, but a password field does not offer to paste it.
    Edit("", 0, Content::Password);
    EXPECT_FALSE(driver.Sees("Вставить"));
}

TEST_F(Keyboard, CorrectsAWordAndTakesItBack) {
    Spell::SetAutoCorrect(true);
    Edit();
    driver.Type("Превет ");
    EXPECT_EQ(Text(), "Привет ");
    // Right after a correction backspace restores what was typed instead of deleting a character.
    // The word counts as known from then on and is left alone the next time.
    driver.Do("key backspace");
    EXPECT_EQ(Text(), "Превет ") << "the space stays";
    driver.Type("превет, ");
    EXPECT_EQ(Text(), "Превет превет, ") << "it learned the word";

    // With the learned word forgotten it is corrected again. Moving the caret left and right ends
    // the chance to undo, so backspace deletes just the space.
    Spell::ForgetAll();
    driver.Type("превет ");
    driver.Do("key left");
    driver.Do("key right");
    driver.Do("key backspace");
    EXPECT_EQ(Text(), "Превет превет, привет") << "after a movement nothing is taken back";

    // The limit of 30 is what switches correction off here; the same word was changed in the field
    // without a limit.
    Edit("превет", 30);
    driver.Type(" ");
    EXPECT_EQ(Text(), "превет ") << "a short field holds names";
}

TEST_F(Keyboard, OffersWords) {
    Edit();
    driver.Type("я продамм");
    EXPECT_TRUE(driver.Sees("Готово"));
    // The suggestion replaces the unfinished word and adds a space, so typing can go on at once.
    driver.Tap("продам");
    EXPECT_EQ(Text(), "я продам ");
    driver.Type("жжж");
    EXPECT_TRUE(driver.Sees("запомнить"));
    // A tap on the quoted word keeps it as typed and teaches it to the keyboard, which is why the
    // same word brings no offer afterwards.
    driver.Tap("«жжж»");
    EXPECT_TRUE(driver.Sees("Слово «жжж» запомнено"));
    EXPECT_EQ(Text(), "я продам жжж ");
    driver.Type("жжж");
    EXPECT_FALSE(driver.Sees("запомнить"));
    // Four steps back, over three letters and a space, put the caret at the end of the first of
    // the two words. Accepting the longer word there uses the space that follows and moves past
    // it, as the plus sign shows.
    for (int i = 0; i < 4; i++) driver.Do("key left");
    driver.Type("ж");
    driver.Tap("«жжжж»");
    EXPECT_EQ(Text(), "я продам жжжж жжж") << "one space is enough";
    driver.Type("+");
    EXPECT_EQ(Text(), "я продам жжжж +жжж");
}

// Lifting

class Lifting : public Keyboard {
  protected:
    void SetUp() override {
        Keyboard::SetUp();
        OpenPage([this](Ui& ui) {
            high = ui.Input("Вверху", "", {});
            // The space pushes the two lower fields to where the keyboard will be, while the upper
            // one stays clear of it.
            ui.Space(430);
            middle = ui.Input("Ниже", "", {});
            low = ui.Input("Внизу", "", {});
        });
        window = Phone::I->View()->root;
        // The place at rest is read before any field has the focus. Tests that open a page of
        // their own still measure against this window and this place.
        rest = window->rect.Position();
    }
    float Raised() const { return window->rect.Position().y - rest.y; }
    // From the field's lower edge to the keyboard.
    float Clearance(Ref<PhoneInput> f) const {
        // World y grows upwards, so the difference is how high the field stands above the lower
        // edge of the screen. Less the keyboard's height it is the gap between them, and a
        // negative result means the field is covered.
        return f->object().rect.WorldBounds().y - Phone::I->screen->rect.WorldBounds().y -
               IosKeyboard::Height();
    }

    Ref<PhoneInput> high, middle, low;
    ObjectRef window;
    Engine::Vec2 rest;
};

TEST_F(Lifting, KeepsTheFieldInSight) {
    high->Focus();
    driver.Wait(0.5);
    // This field is above the keyboard already, so the page must not move at all.
    EXPECT_EQ(Raised(), 0);
    low->Focus();
    driver.Wait(0.5);
    EXPECT_NEAR(Clearance(low), 14, 0.1);
    IosKeyboard::Close();
    driver.Wait(0.5);
    // The page returns to exactly its old place, so repeated lifting cannot let it drift.
    EXPECT_EQ(window->rect.Position(), rest);
}

// The first tap closes the keyboard, and the page goes down with it.
TEST_F(Lifting, TheSecondTapOfADoubleOneFollowsNoPage) {
    std::vector<int> taps(12);
    OpenPage([&](Ui& ui) {
        high = ui.Input("Вверху", "", {});
        // Each handler refers to its own element of the vector, which must therefore keep its size
        // while the page exists.
        for (int& count : taps) ui.Button("Ряд", [&] { count++; }, {.h = 40});
        low = ui.Input("Внизу", "", {});
    });
    // The lower field raises the page and the upper one does not, so both cases are covered by the
    // same two taps.
    for (auto& field : {low, high}) {
        field->Focus();
        driver.Wait(0.5);
        const bool lifted = Raised() > 0;
        std::ranges::fill(taps, 0);
        for (int i = 0; i < 2; i++, driver.Wait(0.25)) driver.Tap(Engine::Vec2{215, 300});
        EXPECT_FALSE(IosKeyboard::IsOpen());
        // On a page that sinks the row under the finger changes, so just the first tap counts,
        // once on one row. On a page that stands still the same row gets both. The line after it
        // makes sure that no other row was touched.
        EXPECT_EQ(std::ranges::count(taps, lifted ? 1 : 2), 1);
        EXPECT_EQ(std::ranges::count(taps, 0), std::ssize(taps) - 1) << "lifted: " << lifted;
        driver.Wait(0.6);
    }
}

TEST_F(Lifting, ScrollsAFieldAtTheEdgeIntoView) {
    OpenPage([this](Ui& ui) {
        for (int i = 0; i < 30; i++) {
            auto input = ui.Input("Поле", "", {});
            if (i == 12) low = input;  // half of it is seen
        }
    });
    // The field must begin partly below the screen, or there would be no scrolling to test.
    ASSERT_LT(low->object().rect.WorldBounds().y, 0);
    low->Focus();
    driver.Wait(0.5);
    // Raising the page by the keyboard's height is not enough for a field below the screen: the
    // rest of the way has to come from scrolling.
    EXPECT_NEAR(Clearance(low), 14, 0.5);
    EXPECT_LE(Raised(), IosKeyboard::Height()) << "nothing shows between the page and the keyboard";
}

TEST_F(Lifting, KeepsTheFieldClearOfTheTabs) {
    OpenPage(
        [this](Ui& ui) {
            for (int i = 0; i < 30; i++) {
                auto input = ui.Input("Поле", "", {});
                if (i == 11) low = input;  // behind the tabs
            }
        },
        AppId::Race);
    auto tabs = Phone::I->View()->root->Find("TabBar");
    ASSERT_TRUE(tabs);
    // The upper edge of the tab bar in world units, where y grows upwards. A field whose lower
    // edge is under it is hidden at least in part.
    const auto top = [&] {
        const auto bar = tabs->rect.WorldBounds();
        return bar.y + bar.h;
    };
    ASSERT_LT(low->object().rect.WorldBounds().y, top());
    low->Focus();
    driver.Wait(0.5);
    EXPECT_GT(low->object().rect.WorldBounds().y, top());
    EXPECT_NEAR(Clearance(low), 14, 0.5);
}

// The page sinks back beneath the finger.
TEST_F(Lifting, ADoubleTapPressesOnlyWhatItSaw) {
    std::string pressed;
    OpenPage([&](Ui& ui) {
        for (char name = 'a'; name < 'l'; name++) U::Clickable(ui.Row(40), [&, name] { pressed += name; });
        low = ui.Input("Внизу", "", {});
    });
    low->Focus();
    driver.Wait(0.5);
    // The page has to be raised well, or the two taps would meet the same row and prove nothing.
    ASSERT_GT(Raised(), 100);
    for (int i = 0; i < 2; i++) {
        driver.Tap(Engine::Vec2{215, 300});
        driver.Wait(0.2);
    }
    // Each press adds the letter of its row, so the length counts the presses and the message
    // names the rows.
    EXPECT_EQ(pressed.size(), 1u) << pressed;
}

// The page has slid beneath the status bar: a tap there presses nothing of it.
TEST_F(Lifting, TheStatusBarTakesTheTapsOnIt) {
    int pressed = 0;
    OpenPage([&](Ui& ui) {
        // The tall row starts at the top of the page, so once the page is raised part of it lies
        // under the status bar.
        U::Clickable(ui.Row(460), [&] { pressed++; });
        ui.Space(100);
        low = ui.Input("Внизу", "", {});
    });
    low->Focus();
    driver.Wait(0.5);
    ASSERT_GT(Raised(), 100);
    driver.Tap(Engine::Vec2{350, 20});
    EXPECT_EQ(pressed, 0);
}

TEST_F(Lifting, TabGoesOnButNeverSends) {
    int sent = 0;
    high->LeadTo(middle);
    middle->LeadTo(low);
    low->onReturn = [&] { sent++; };
    high->Focus();
    // The last field leads nowhere: another tab stays on it, and its return handler is not called,
    // as Enter would do.
    for (auto& next : {middle, low, low}) {
        driver.Do("key tab");
        driver.Wait(0.3);
        EXPECT_EQ(IosKeyboard::Active(), next);
    }
    EXPECT_EQ(sent, 0);
}

// The next field is measured where it belongs, not where the page happens to be.
TEST_F(Lifting, GoesFromFieldToField) {
    low->Focus();
    // The wait is too short for the page to arrive. A goal reckoned from where the page is now,
    // and not from its place at rest, would be off by the part still to go.
    driver.Wait(0.1);  // still rising
    middle->Focus();
    driver.Wait(0.5);
    EXPECT_NEAR(Clearance(middle), 14, 0.1);
    high->Focus();
    driver.Wait(0.1);  // still sinking
    low->Focus();
    // Closing in the middle of a movement must still bring the page back to its old place.
    driver.Wait(0.05);
    IosKeyboard::Close();
    driver.Wait(0.5);
    EXPECT_EQ(window->rect.Position(), rest);
}

TEST_F(Lifting, AnOwnerMovesItsOwnLayout) {
    std::vector<float> heights;
    // A field with this handler leaves the page where it is and only reports: the height when the
    // keyboard opens and 0 when it closes, the latter before Close returns.
    low->onKeyboard = [&](float height) { heights.push_back(height); };
    low->Focus();
    driver.Wait(0.5);
    EXPECT_EQ(Raised(), 0);
    IosKeyboard::Close();
    EXPECT_EQ(heights, (std::vector<float>{IosKeyboard::Height(), 0}));
}

TEST_F(Lifting, MakesRoomForTheSystemsKeyboard) {
    PhoneInput::OwnKeyboard = false;
    SysKeyboard::Ensure();
    float pixels = 0;
    // This stands in for the system, which reports its keyboard in pixels. The test changes the
    // number behind the reference to open or resize it.
    SysKeyboard::KeyboardPx = [&] { return pixels; };
    const float perUnit = U::RootCanvas(window)->ScaleFactor();
    driver.Tap("Внизу");
    EXPECT_FALSE(IosKeyboard::IsOpen());
    // 300 units of keyboard and the usual gap of 14 put the field at 314.
    pixels = 300 * perUnit;
    driver.Wait(0.5);
    EXPECT_NEAR(low->object().rect.WorldBounds().y, 314, 0.5);
    pixels = 340 * perUnit;  // a strip of suggestions appeared
    driver.Wait(0.5);
    EXPECT_NEAR(low->object().rect.WorldBounds().y, 314, 0.5);
    driver.Type("Да");
    EXPECT_EQ(low->GetText(), "Да");
    // The system's keyboard no longer counts once the phone uses its own, so the page sinks
    // although the reported height is unchanged.
    PhoneInput::OwnKeyboard = true;
    driver.Wait(0.5);
    EXPECT_EQ(Raised(), 0);
}

// What else may happen meanwhile

TEST_F(Keyboard, ADragOverAFieldScrollsThePage) {
    OpenPage([](Ui& ui) {
        for (int i = 0; i < 30; i++) ui.Input("Поле " + std::to_string(i), "", {});
    });
    auto field = ScreenReader::FindText("Поле 5");
    const float y = field->rect.WorldBounds().y;
    driver.Swipe({200, 700}, {200, 400}, 0.3);
    driver.Wait(0.5);
    // The content follows the finger upwards, which makes world y larger. The touch began on the
    // list, so a drag must not count as a tap on a field.
    EXPECT_GT(field->rect.WorldBounds().y, y + 100);
    EXPECT_FALSE(IosKeyboard::IsOpen());
    driver.Wait(4);  // until it has come to rest
    driver.Tap("Поле 9");
    EXPECT_TRUE(IosKeyboard::IsOpen());
}

TEST_F(Keyboard, ClosesWithItsField) {
    std::string ended = "-";
    Edit("а");
    field->onEndEdit = [&](const std::string& text) { ended = text; };
    // A field that can no longer be used gives up the keyboard by itself, and the end of the edit
    // is still reported with its text.
    field->interactable = false;
    driver.Wait(0.05);
    EXPECT_FALSE(IosKeyboard::IsOpen());
    EXPECT_EQ(ended, "а");

    Edit("б");
    // The keyboard must notice that its field is gone and let go of it; otherwise the phone would
    // still count as typing.
    field->object().Destroy();
    driver.Wait(0.05);
    EXPECT_FALSE(IosKeyboard::IsOpen());
    EXPECT_FALSE(Phone::I->Typing());
}

// A menu at the lower edge would be hidden by it.
TEST_F(Keyboard, GivesWayToWhatOpens) {
    const std::function<void()> opens[] = {
        [] { IosSheet::Actions("Чат", "", {{"Очистить", [] {}}}); },
        [] { Phone::I->Sheet("Группа", [](Ui&) {}); },
        [] { Phone::I->Alert("Удалить?", "", {}); },
    };
    for (auto& open : opens) {
        Edit("Привет");
        ASSERT_TRUE(IosKeyboard::IsOpen());
        open();
        // There is no wait in between: the keyboard is closed as part of the opening, and what was
        // typed stays in the field.
        EXPECT_FALSE(IosKeyboard::IsOpen());
        EXPECT_EQ(Text(), "Привет");
    }
}

// A listener may put the text in order while it is typed, or take the whole page away.
TEST_F(Keyboard, LivesWithListeners) {
    Edit("", 0, Content::Whole);
    field->onChange = [this](const std::string& text) {
        // The listener changes the text in the middle of a key press. At four digits it adds a
        // fifth, so the condition is no longer met and the change does not repeat itself. The
        // caret moves behind the added digit, as the next key shows.
        if (Engine::Strings::Length(text) == 4) field->SetText(text + "0");
    };
    Press("1234");
    EXPECT_EQ(Text(), "12340");
    Press("5");
    EXPECT_EQ(Text(), "123405");
    // This time the page leaves while the key is still being handled, so the keyboard must cope
    // with losing its field after the call.
    field->onChange = [](const std::string&) { Phone::I->GoHome(); };
    Press("6");
    driver.Wait(1);
    EXPECT_FALSE(IosKeyboard::IsOpen());
}
