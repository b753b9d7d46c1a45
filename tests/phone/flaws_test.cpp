// The eye that walks through all apps must see what is wrong, and nothing else.
#include "Start/Driver/Flaws.h"

#include "Engine/App.h"
#include "Engine/ScrollView.h"
#include "Engine/Strings.h"
#include "Start/Driver/Explorer.h"
#include "phone_in_hand.h"

namespace {

// Builds small pages with one known flaw each and compares what Flaws::Find tells of them.
class FlawsTest : public PhoneInHand {
  protected:
    // What is told of a page with this text on a card, at a place from its upper left.
    std::vector<std::string> Of(const std::function<void(ObjectRef card)>& print) {
        Unlock();
        // The builder keeps its own copy of print, since the phone may build the page again after
        // Of has returned.
        OpenPage([print](Ui& ui) {
            auto card = U::Img(ui.Root, U::Hex("#202020"), 0, "Card");
            U::LE(card, 60);
            print(&card->object());
        });
        driver.Wait(1);
        return Flaws::Find();
    }
    // The box is w wide and 40 high, whatever the length of the text. The text is returned so that
    // a case can switch off its wrapping and let it run out of the box.
    static Ref<Engine::Text> Print(ObjectRef card, const char* text, float x, float w,
                                   Color color = Engine::White) {
        auto printed = U::TxtW(card, text, 16, color, Align::MiddleLeft, U::Wt::Regular);
        U::Place(printed, 0, 1, x, -10, w, 40);
        return printed;
    }
    // Covers what was printed, but for a dim sliver of its letters.
    static void CoverMost(ObjectRef card) {
        // The text takes 10 to 50 from the top of the card. Cover hides 26 to 56, and Edge dims 10
        // to 26. Both come after the text and so lie over it.
        U::Place(U::Img(card, Engine::Black, 0, "Cover"), 0, 1, 0, -26, 200, 30);
        U::Place(U::Img(card, Engine::Black.WithAlpha(0.7f), 0, "Edge"), 0, 1, 0, -10, 200, 16);
    }
};

// A word may break at its hyphen, so "Санкт-Петербург" in 100 is no flaw, while "Недвижимость" in
// 60 has no such place. Without wrapping, a short text at 350 only leaves the card, and a longer
// one runs off the screen.
TEST_F(FlawsTest, EachKindIsTold) {
    const struct {
        const char* told;  // "" = nothing
        std::function<void(ObjectRef)> print;
    } cases[] = {
        {"", [](auto card) { Print(card, "Всё хорошо", 10, 200); }},
        {"", [](auto card) { Print(card, "Санкт-Петербург", 10, 100); }},
        {"", [](auto card) { Print(card, "1", 10, 200, U::Hex("#808080")), CoverMost(card); }},
        {"overlaps", [](auto card) { Print(card, "Одно слово", 10, 200), Print(card, "Другое", 20, 200); }},
        {"hard to read", [](auto card) { Print(card, "Бледное", 10, 200, U::Hex("#282828")); }},
        {"breaks a word", [](auto card) { Print(card, "Недвижимость", 10, 60); }},
        {"leaves its card", [](auto card) { Print(card, "Длинно", 350, 40)->SetWrap(false); }},
        {"cut", [](auto card) { Print(card, "За краем экрана", 350, 40)->SetWrap(false); }},
    };
    for (auto& c : cases) {
        const auto flaws = Of(c.print);
        SCOPED_TRACE(Engine::Strings::Join(flaws, "\n"));
        if (*c.told) {
            ASSERT_FALSE(flaws.empty()) << c.told;
            // Only the first flaw is compared, so the order in which they are told matters.
            EXPECT_TRUE(flaws[0].starts_with(c.told)) << c.told;
        } else
            EXPECT_TRUE(flaws.empty());
        Phone::I->GoHome();
        driver.Wait(1);
    }
}

TEST_F(FlawsTest, APageIsReadToItsEndInAWideWindow) {
    Unlock();
    Engine::App::Resize(900, 1200);
    driver.Wait(1);
    Phone::I->OpenApp(AppId::Stats);
    driver.Wait(1);
    Explorer(driver, "").ReadDown();
    // The scroll position runs from 1 at the top to 0 at the end.
    EXPECT_LT(Phone::I->apps->GetInside<Engine::ScrollView>()[0]->Normalized().y, 0.01f);
    Engine::App::Resize(1080, 2400);
}

}  // namespace
