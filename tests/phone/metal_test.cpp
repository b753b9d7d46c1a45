// The metal skin under a finger, and what its colours and numbers come to.
#include "Game/Fmt.h"
#include "UI/Dashboard.h"
#include "UI/Lux.h"
#include "UI/Lux/LuxGrad.h"
#include "kit_stage.h"
#include "phone_in_hand.h"

using namespace Engine;

// However large a piece of metal is, its middle tone lies at 42% of the height and its bright one at 84%.
TEST_F(KitStage, MetalHasItsTonesAtTheSameHeights) {
    const LuxMetal& m = LuxMetal::Copper;
    for (float height : {20.0f, 300.0f}) {
        auto metal = Lux::Metal(page, m, 14);
        U::LE(metal, height);
        Frame();
        VertexList list;
        metal->Fill(list);
        metal->object().Get<LuxGrad>()->Change(list);
        std::map<float, Color> tones;
        Box box = metal->object().rect.Local();
        for (auto& v : list.vertices)
            tones[std::round((v.position.y - box.y) / box.h * 100) / 100] = ToColor(v.color);
        for (int i = 0; i < 4; i++) {
            Color tone = tones[LuxMetal::At[static_cast<size_t>(i)]],
                  wanted = m.stops[static_cast<size_t>(i)];
            EXPECT_NEAR(tone.r, wanted.r, 0.01f) << height << " " << i;
            EXPECT_NEAR(tone.b, wanted.b, 0.01f) << height << " " << i;
        }
        float area = 0;  // cut, not torn
        for (size_t i = 0; i < list.indices.size(); i += 3) {
            Vec2 a = list.vertices[list.indices[i]].position,
                 b = list.vertices[list.indices[i + 1]].position - a,
                 c = list.vertices[list.indices[i + 2]].position - a;
            area += std::abs(b.x * c.y - b.y * c.x) / 2;
        }
        EXPECT_NEAR(area, box.w * box.h, 0.01f * box.w * box.h);
        metal->object().Destroy();
    }
}

TEST(Metal, SpacedLetters) {
    EXPECT_EQ(Lux::Track("ab c"), "A B    C");
    EXPECT_EQ(Lux::Track("ёж"), "Ё Ж");
    EXPECT_EQ(Lux::Track(""), "");
    EXPECT_EQ(Kit::Spaced("AB C"), "A\u200AB\u200A C");
    EXPECT_EQ(Kit::Spaced(""), "");
}

TEST_F(KitStage, ADisabledMetalButtonSwallowsTaps) {
    int taps = 0, below = 0;
    auto card = Build().Card();
    U::Clickable(card, [&] { below++; });
    auto on = Lux::Button(card, "Да", LuxMetal::Gold, [&] { taps++; }, {.h = 46});
    auto off = Lux::Button(card, "Нет", LuxMetal::Gold, [&] { taps += 10; }, {.enabled = false, .h = 46});
    Frame();
    Tap(on);
    Tap(off);
    EXPECT_EQ(taps, 1);
    EXPECT_EQ(below, 0);
}

TEST_F(KitStage, ADashboardWorksInBothSkins) {
    const Theme plain = Theme::Default(), metal = plain.Luxe(&LuxMetal::Chrome, "#15171C", "#0A0B0E");
    for (const Theme& theme : {plain, metal}) {
        int taps = 0;
        Ui ui = Build(theme);
        Ui hero = Kit::Hero(ui, "", "Парк", "", Ic::Taxi, theme.accent, {});
        auto button = hero.Button("Ниже", {});
        Kit::Head(ui, "Без ссылки", theme.accent);
        Kit::Head(ui, "Машины", theme.accent, "Все", [&] { taps++; });
        Kit::Kpis(ui, {{"рейс", "12", White}, {"день", "7", White}});
        Ui card = Kit::Card(ui, theme.accent);
        for (float part : {1.4f, -0.2f}) Kit::Bar(card, part, White);
        Frame();
        auto title = hero.Root->FindDeep("Col");
        EXPECT_GT(title->rect.CenterInWorld().y, button->object().rect.CenterInWorld().y);
        for (auto& link : page->GetInside<Text>())
            if (link->Touchable()) Tap(link);
        EXPECT_EQ(taps, 1);
        std::vector<float> widths;
        for (auto& child : card.Root->Children())
            if (auto fill = child->Find("Fill")) widths.push_back(fill->rect.Width() / child->rect.Width());
        EXPECT_EQ(widths, (std::vector<float>{1, 0}));
        U::Clear(page);
    }
}

// A pattern is decoration: it stays on its object and catches no touches.
TEST_F(KitStage, PatternsStayInside) {
    auto box = U::New("Box", page);
    U::LE(box, 100);
    Lux::Grid(box, 40, White);
    Lux::Lines(box, 3, White);
    Lux::Ribs(box, 9, White);
    Frame();
    for (auto& pattern : box->GetInside<Graphic>()) {
        VertexList list;
        pattern->Fill(list);
        EXPECT_GT(list.vertices.size(), 0u);
        Box area = pattern->object().rect.Local();
        for (auto& v : list.vertices) {
            EXPECT_GE(v.position.x, area.x - 0.01f);
            EXPECT_LE(v.position.x, area.Right() + 0.01f);
            EXPECT_GE(v.position.y, area.y - 0.01f);
        }
        EXPECT_FALSE(pattern->Touchable());
    }
}

using MetalPage = PhoneInHand;

TEST_F(MetalPage, SegmentsSlideOnceToTheTappedItem) {
    Unlock();
    std::vector<int> picked;
    ObjectRef list;
    OpenPage([&](Ui& ui) {
        list = ui.Root;
        Lux::SegmentsAnim(ui, {"День", "Ночь"}, -1, LuxMetal::Gold, [&](int i) { picked.push_back(i); });
        Lux::SegmentsAnim(ui, {}, 0, LuxMetal::Gold, {});
    });
    auto plate = list->FindDeep("Plate");
    EXPECT_FALSE(plate->Get<Image>()->Enabled());
    driver.Tap("Ночь");
    driver.Tap("День");  // while the plate is on its way
    EXPECT_TRUE(plate->Get<Image>()->Enabled());
    driver.Wait(0.4);
    EXPECT_EQ(picked, std::vector<int>{1});
    EXPECT_EQ(plate->rect.AnchorMin().x, 0.5f);
}

TEST_F(MetalPage, ANumberRollsFromWhatThePlayerSawLast) {
    Unlock();
    Ref<Text> text;
    auto show = [&](int64_t value) {
        OpenPage([&](Ui& ui) {
            text = ui.Label("");
            Lux::Count(text, "test", value);
        });
    };
    show(3'000'000'000);
    EXPECT_NE(text->GetText(), Fmt::Num(3'000'000'000));
    driver.Wait(1);
    EXPECT_EQ(text->GetText(), Fmt::Num(3'000'000'000));
    show(3'000'000'000);
    EXPECT_EQ(text->GetText(), Fmt::Num(3'000'000'000));
}
