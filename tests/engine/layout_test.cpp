/*
 * Builds small trees of objects under a test screen, lets a frame or LayOutNow lay them out, and
 * compares the resulting boxes with sums worked out by hand. Components answer RequestSize for
 * each axis with a minimum, preferred and flexible size, and groups and fitters turn those wishes
 * into places. Widths are settled before heights, which the texts that wrap rely on. The fuzz test
 * compares partial layout with full layout after random changes, and the last test counts how many
 * layouts a frame did.
 */
#include <cmath>
#include <vector>

#include "Engine/Random.h"
#include "stage.h"

using namespace Engine;

namespace {

class LayoutTest : public Stage {
  protected:
    Ref<Object> Panel(Vec2 size) {
        auto panel = Object::Create("Panel", screen);
        panel->rect.SetSizeDelta(size);
        return panel;
    }
};

// A row of children across a panel 300 × 100 with padding 10, 20, 5, 15 and spacing 4: where each begins, how
// wide.
TEST_F(LayoutTest, RowsShareTheirRoom) {
    struct Child {
        // A value of -1 means that the child has no wish of that kind.
        float min, preferred, flexible;
    };
    struct Case {
        const char* what;
        std::vector<Child> children;
        bool expand;
        Align align;
        std::vector<std::pair<float, float>> places;
    };
    // The padding leaves 270 units across. Children of 50 and 30 with the gap of 4 fill 84, so 186
    // are left over: aligned right the block starts at 10 + 186 = 196, centred at 103. Shares of 1
    // and 3 split the 186 into 46.5 and 139.5. When room is short, 266 remain beside the gap;
    // minimums of 100 and 40 against preferred sizes of 200 and 140 leave 126 of 200 to hand out,
    // so each child gets 63% of the way from minimum to preferred: 163 and 103.
    const Case cases[] = {
        {"room left over stays behind the block",
         {{-1, 50, -1}, {-1, 30, -1}},
         false,
         Align::UpperLeft,
         {{10, 50}, {64, 30}}},
        {"or before it", {{-1, 50, -1}, {-1, 30, -1}}, false, Align::UpperRight, {{196, 50}, {250, 30}}},
        {"or around it", {{-1, 50, -1}, {-1, 30, -1}}, false, Align::UpperCenter, {{103, 50}, {157, 30}}},
        {"flexible children take it by their shares",
         {{-1, 50, 1}, {-1, 30, 3}},
         false,
         Align::UpperRight,
         {{10, 96.5f}, {110.5f, 169.5f}}},
        {"expanding gives everybody a share",
         {{-1, 50, -1}, {-1, 30, -1}},
         true,
         Align::UpperLeft,
         {{10, 143}, {157, 123}}},
        {"too little room shrinks all in step",
         {{100, 200, -1}, {40, 140, -1}},
         false,
         Align::UpperLeft,
         {{10, 163}, {177, 103}}},
        {"but not below the minimum",
         {{200, 300, -1}, {100, 100, -1}},
         false,
         Align::UpperLeft,
         {{10, 200}, {214, 100}}},
        {"the minimum lifts the preferred size", {{60, 20, -1}}, false, Align::UpperLeft, {{10, 60}}},
    };
    for (auto& test : cases) {
        SCOPED_TRACE(test.what);
        auto panel = Panel({300, 100});
        auto row = panel->Add<LineGroup>();
        row->SetVertical(false);
        row->SetPadding({10, 20, 5, 15});
        row->SetSpacing(4);
        row->SetExpand(test.expand, false);
        row->SetAlign(test.align);
        // The pairs are width and height, in the order preferred, minimum, flexible. The height of
        // 10 plays no part in the widths checked here.
        for (auto& c : test.children) Wants(panel, {c.preferred, 10}, {c.min, -1}, {c.flexible, -1});
        Frame();
        for (size_t i = 0; i < test.places.size(); i++) {
            const Box place = PlaceOf(panel->Child(i));
            EXPECT_NEAR(place.x, test.places[i].first, 0.01) << i;
            EXPECT_NEAR(place.w, test.places[i].second, 0.01) << i;
            EXPECT_NEAR(place.y, 5, 0.01) << i;
        }
        panel->Destroy();
    }
}

TEST_F(LayoutTest, AcrossTheLineEachChildIsPlacedForItself) {
    auto panel = Panel({300, 100});
    auto row = panel->Add<LineGroup>();
    row->SetVertical(false);
    row->SetAlign(Align::MiddleLeft);
    // In a row 100 high, 40 is centred at (100 - 40) / 2 = 30, 400 is held to the full 100, and a
    // flexible height fills the row although it prefers 40.
    auto small = Wants(panel, {20, 40}), tall = Wants(panel, {20, 400}),
         flexible = Wants(panel, {20, 40}, {-1, -1}, {-1, 1});
    auto own = Object::Create("Own", panel);
    own->rect.SetSizeDelta({50, 60});
    Frame();
    EXPECT_EQ(PlaceOf(small), (Box{0, 30, 20, 40}));
    EXPECT_EQ(PlaceOf(tall), (Box{20, 0, 20, 100}));
    EXPECT_EQ(PlaceOf(flexible), (Box{40, 0, 20, 100}));
    EXPECT_EQ(PlaceOf(own), (Box{60, 50, 0, 0}));  // controlled, and wishes for nothing

    row->SetControl(false, false);
    // The first frame overwrote this size with zero, so it is set again now that the group has
    // given up control of sizes.
    own->rect.SetSizeDelta({50, 60});
    small->rect.SetScale(3);  // no matter for layout
    Frame();
    EXPECT_EQ(PlaceOf(own), (Box{60, 20, 50, 60}));
}

TEST_F(LayoutTest, AListGrowsWithItsContentFromItsPivot) {
    auto list = Panel({200, 0});
    list->rect.SetAnchors({0.5f, 0}, {0.5f, 0});
    list->rect.SetPivot({0.5f, 0});  // stands on its lower edge
    auto column = list->Add<LineGroup>();
    column->SetSpacing(5);
    column->SetPadding({0, 0, 10, 20});
    column->SetExpand(true, false);
    list->Add<SizeFitter>();
    auto card = Object::Create("Card", list);
    card->Add<LineGroup>()->SetPadding({8, 8, 8, 8});
    auto text = Wants(card, {50, 40});
    auto hidden = Wants(list, {50, 1000});
    hidden->SetActive(false);
    auto aside = Wants(list, {50, 1000});
    aside->Get<LayoutElement>()->SetIgnore(true);
    Wants(list, {50, 30});
    Frame();
    // Top padding, the card (40 of text and 8 on both sides), one gap, the last child, bottom
    // padding. The inactive child and the ignored one take neither height nor a gap.
    EXPECT_FLOAT_EQ(list->rect.Height(), 10 + 56 + 5 + 30 + 20);
    // The pivot is on the lower edge, so growing moves the upper edge and this one stays at the
    // anchor.
    EXPECT_FLOAT_EQ(list->rect.OffsetMin().y, 0);
    EXPECT_FLOAT_EQ(card->rect.Width(), 200);

    // A change deep inside reaches the list, at once when asked for.
    text->Get<LayoutElement>()->SetPreferredHeight(100);
    list->LayOutNow();
    EXPECT_FLOAT_EQ(list->rect.Height(), 10 + 116 + 5 + 30 + 20);
    hidden->SetActive(true);
    aside->Get<LayoutElement>()->SetIgnore(false);
    list->LayOutNow();
    // Each of the two children that joined brings its 1000 and a gap of 5.
    EXPECT_FLOAT_EQ(list->rect.Height(), 10 + 116 + 5 + 1000 + 5 + 1000 + 5 + 30 + 20);
    list->ClearChildren();
    list->LayOutNow();
    // Without children only the padding of 10 and 20 is left.
    EXPECT_FLOAT_EQ(list->rect.Height(), 30);
}

TEST_F(LayoutTest, TheHighestPriorityWithAWishWins) {
    struct Wish : Component {
        // The values are minimum, preferred, flexible and priority, in that order.
        SizeRequest wish;
        SizeRequest RequestSize(int) override { return wish; }
    };
    auto panel = Panel({0, 0});
    panel->Add<Wish>()->wish = {-1, 200, 3, 0};
    panel->Add<Wish>()->wish = {10, 300, -1, 0};
    EXPECT_EQ(RequestOf(*panel, 0).preferred, 300);  // the larger of equals
    // Priority goes before size: 250 at priority 1 beats 300 at priority 0.
    panel->Add<Wish>()->wish = {-1, 250, -1, 1};
    EXPECT_EQ(RequestOf(*panel, 0).preferred, 250);
    auto element = panel->Add<LayoutElement>();
    element->SetPreferred({50, -1});
    EXPECT_EQ(RequestOf(*panel, 0).preferred, 50);  // an element beats its equals
    // The element and the wish of priority 1 leave minimum and flexible at -1, so these come from
    // the wishes below: 10 from the second, 3 from the first.
    EXPECT_EQ(RequestOf(*panel, 0).min, 10);        // each value for itself
    EXPECT_EQ(RequestOf(*panel, 0).flexible, 3);
    // A disabled component no longer counts, so the wish of priority 1 is back in force.
    element->SetEnabled(false);
    EXPECT_EQ(RequestOf(*panel, 0).preferred, 250);
}

TEST_F(LayoutTest, GridsFillRowAfterRow) {
    auto panel = Panel({100, 10});
    auto grid = panel->Add<GridGroup>();
    grid->SetColumns(3);
    grid->SetCell({20, 10});
    grid->SetSpacing({5, 2});
    grid->SetPadding({1, 0, 3, 4});
    panel->Add<SizeFitter>();
    for (int i = 0; i < 7; i++) Object::Create("Cell", panel);
    Frame();
    EXPECT_EQ(PlaceOf(panel->Child(0)), (Box{1, 3, 20, 10}));
    // Child 5 is in the third column of the second row: x = 1 + 2 * (20 + 5) = 51 and y = 3 + 10 +
    // 2 = 15. Seven cells in three columns need three rows, the last holding one cell.
    EXPECT_EQ(PlaceOf(panel->Child(5)), (Box{51, 15, 20, 10}));
    EXPECT_EQ(PlaceOf(panel->Child(6)), (Box{1, 27, 20, 10}));
    EXPECT_FLOAT_EQ(panel->rect.Height(), 3 + 3 * 10 + 2 * 2 + 4);
}

TEST_F(LayoutTest, AspectIsKeptInsideOrAroundTheParent) {
    auto frame = Panel({200, 100});
    auto photo = Object::Create("Photo", frame);
    auto fitter = photo->Add<AspectFitter>();
    fitter->SetAspect(1.5f);
    Frame();
    // Inside 200 × 100 the height is the limit: 100 * 1.5 = 150 wide, centred with 25 on both
    // sides.
    EXPECT_EQ(PlaceOf(photo), (Box{25, 0, 150, 100}));
    fitter->SetCover(true);
    Frame();
    EXPECT_NEAR(PlaceOf(photo).h, 200 / 1.5f, 1e-3);
    EXPECT_NEAR(PlaceOf(photo).w, 200, 1e-3);
    frame->rect.SetSizeDelta({300, 10});
    Frame();
    // Covering a parent of 300 × 10 goes by the width, so the height is 300 / 1.5 and far exceeds
    // the parent.
    EXPECT_NEAR(photo->rect.Height(), 200, 1e-3);
}

// A long word stands in for a text: 8 units a letter, lines of 10.
struct FakeText : Component {
    int letters = 0;
    SizeRequest RequestSize(int axis) override {
        const float all = 8.0f * static_cast<float>(letters);
        if (axis == 0) return {0, all, -1};
        // The height comes from the width the object has at this moment, so the widths must be
        // laid out before heights are asked for. The lower bound of 1 keeps a width of zero from
        // dividing by zero.
        return {0, 10 * std::ceil(all / std::max(1.0f, object().rect.Width())), -1};
    }
};

TEST_F(LayoutTest, HeightsFollowTheFinalWidths) {
    auto list = Panel({220, 0});
    list->Add<LineGroup>()->SetExpand(true, false);
    list->Add<SizeFitter>();
    auto bubble = Object::Create("Bubble", list);
    bubble->Add<LineGroup>()->SetPadding({10, 10, 10, 10});
    auto text = Object::Create("Text", bubble)->Add<FakeText>();
    text->letters = 100;  // 800 units: 4 lines of 200
    Frame();
    // The bubble's padding leaves 200 of 220 for the text, so four lines of 10 and 20 of padding
    // make 60. At a width of 120 the text gets 100, which makes eight lines.
    EXPECT_FLOAT_EQ(list->rect.Height(), 60);
    list->rect.SetWidth(120);
    Frame();
    EXPECT_FLOAT_EQ(list->rect.Height(), 100);
    text->letters = 3;
    // The field letters is plain data and tells nobody that it changed, so the layout has to be
    // marked by hand.
    text->object().MarkLayout();
    Frame();
    EXPECT_FLOAT_EQ(list->rect.Height(), 30);
}

// A rounded panel: its sprite wishes for the size of its borders, so the group on it speaks louder.
struct GroupSize : Component {
    SizeRequest RequestSize(int axis) override {
        SizeRequest wish = object().Get<LayoutGroup>()->RequestSize(axis);
        // Passes on what the group wants at priority 1, but leaves flexible open so that the
        // element can decide it.
        return {wish.min, wish.preferred, -1, 1};
    }
};

TEST_F(LayoutTest, ABubbleIsAsWideAsItsTextUpToALimit) {
    auto list = Panel({398, 0});
    list->Add<LineGroup>()->SetExpand(true, false);
    list->Add<SizeFitter>();
    const auto bubble = [&](int letters) {
        auto row = Object::Create("Row", list);
        row->Add<LineGroup>()->SetVertical(false);
        auto bubble = Object::Create("Bubble", row);
        bubble->Add<GroupSize>();
        auto column = bubble->Add<LineGroup>();
        column->SetPadding({12, 12, 8, 8});
        column->SetExpand(true, false);
        auto text = Object::Create("Text", bubble)->Add<FakeText>();
        text->letters = letters;
        auto element = bubble->Add<LayoutElement>();
        // One letter wants 8 + 26 = 34 and is lifted to 80; a hundred want 826 and are held to
        // 270. The 26 covers the side padding of 24 and 2 to spare. FakeText's width wish doesn't
        // depend on its rect, so it can be asked before any layout.
        element->SetPreferredWidth(std::clamp(RequestOf(text->object(), 0).preferred + 26, 80.0f, 270.0f));
        element->SetFlexibleWidth(0);
        // An empty filler takes the room left in the row, so the bubble isn't stretched.
        Wants(row, {-1, -1}, {-1, -1}, {1, -1});
        return bubble;
    };
    auto shortOne = bubble(1), longOne = bubble(100);
    Frame();
    EXPECT_EQ(shortOne->rect.Size(), (Vec2{80, 26}));
    EXPECT_EQ(longOne->rect.Size(), (Vec2{270, 16 + 40}));  // 800 units in lines of 246
}

// Groups of one's own: three chips of 80 in 200 make two lines.
struct Flow : LayoutGroup {
    // Measuring and placing share this one walk, so the height asked for is the height used. With
    // place false nothing is moved.
    float Run(bool place) {
        const float width = object().rect.Width() - padding_.left - padding_.right;
        float x = 0, y = 0, line = 0;
        for (Object* child : LaidOutChildren()) {
            const float w = std::min(RequestOf(*child, 0).preferred, width),
                        h = RequestOf(*child, 1).preferred;
            // The first chip of a line doesn't wrap, and since w is capped at the width, an
            // overlong chip gets a line to itself.
            if (x > 0 && x + w > width) y += line + 6, line = x = 0;
            if (place) {
                PlaceChild(*child, 0, padding_.left + x, w);
                PlaceChild(*child, 1, padding_.top + y, h);
            }
            line = std::max(line, h);
            x += w + 6;
        }
        return y + line + padding_.top + padding_.bottom;
    }
    SizeRequest RequestSize(int axis) override {
        // No width is demanded, only a share of what is left over. The height below is then
        // measured at the width actually received.
        if (axis == 0) return {0, 0, 1};
        const float height = Run(false);
        return {height, height, 0};
    }
    // Places both axes whichever one is asked for.
    void LayOut(int) override { Run(true); }
};

TEST_F(LayoutTest, ChipsFlowIntoLines) {
    auto list = Panel({200, 0});
    list->Add<LineGroup>()->SetExpand(true, false);
    list->Add<SizeFitter>();
    auto flow = Object::Create("Flow", list);
    flow->Add<Flow>()->SetPadding({0, 0, 3, 4});
    Wants(flow, {80, 24});
    Wants(flow, {80, 30});
    auto third = Wants(flow, {80, 20});
    Frame();
    // Two chips end at 166, and a third would reach 252, past 200. The first line is as high as
    // its taller chip, so the third starts at 3 + 30 + 6 = 39.
    EXPECT_FLOAT_EQ(list->rect.Height(), 30 + 20 + 6 + 7);
    EXPECT_EQ(PlaceOf(third), (Box{0, 39, 80, 20}));
}

// Whatever happens to a tree, laying out only what changed gives the same as laying out everything.
class LayoutFuzz : public LayoutTest {
  protected:
    // The tree itself can be picked, so Change has to guard it wherever losing it would end the
    // run.
    Ref<Object> Any() {
        auto all = tree->GetInside<LayoutElement>(true);
        return &all[static_cast<size_t>(random.Next(static_cast<int32_t>(all.size())))]->object();
    }
    float Size() { return static_cast<float>(random.Next(80)); }
    bool Coin() { return random.Next(2) == 0; }
    void Grow(Ref<Object> parent) {
        auto child = Wants(parent, {Size(), Size()}, {Size() - 40, -1}, {Coin() ? 1.0f : -1.0f, -1});
        // A height that depends on the width makes a stale width show up in the heights as well.
        child->Add<FakeText>()->letters = random.Next(30);
        if (Coin()) child->Add<LineGroup>()->SetVertical(Coin());
        if (Coin()) child->Add<SizeFitter>()->SetFit(Coin(), Coin());
    }
    void Change() {
        auto object = Any();
        auto line = object->Get<LineGroup>();
        auto element = object->Get<LayoutElement>();
        switch (random.Next(14)) {
            case 0:
                return element->SetPreferred({Size(), Size()});
            case 1:
                return element->SetFlexible({Coin() ? 1.0f : -1.0f, Coin() ? 1.0f : -1.0f});
            case 2:
                return element->SetIgnore(Coin());
            case 3:
                return element->SetEnabled(Coin());
            case 4:
                return object->SetActive(object == tree || Coin());
            case 5:
                return object->MoveTo(static_cast<size_t>(random.Next(3)));
            case 6:
                return object->rect.SetSizeDelta({Size(), Size()});
            case 7:
                // The new parent is picked at random too and can be the object itself or something
                // below it. The void() branches do nothing and only give both sides the same type.
                return object == tree ? void() : object->SetParent(Any());
            case 8:
                return object == tree ? void() : object->Destroy();
            case 9:
                return line ? line->SetPadding({Size(), 0, Size(), 0}) : void();
            case 10:
                return line ? line->SetControl(Coin(), Coin()) : void();
            case 11:
                return line ? line->SetExpand(Coin(), Coin()) : void();
            case 12:
                return line ? line->SetEnabled(Coin()) : void();
            default:
                return Grow(object);
        }
    }
    std::vector<Box> Places() {
        std::vector<Box> places;
        tree->ForEach([&](Object& o) {
            const Affine place = o.rect.ToParent();
            places.push_back({place.x, place.y, o.rect.Width(), o.rect.Height()});
        });
        return places;
    }
    Random random{7};
    Ref<Object> tree;
};

TEST_F(LayoutFuzz, PartialLayoutEqualsFullLayout) {
    for (int run = 0; run < 60; run++) {
        tree = Wants(screen, {300, 300});
        tree->Add<LineGroup>();
        for (int i = 0; i < 20; i++) Grow(Any());
        for (int step = 0; step < 100; step++) {
            // The change itself has to mark what it touches, and the first layout works from those
            // marks alone. Marking every object and laying out again gives the truth to compare
            // with; a difference means that some change marked too little. Places walks the same
            // tree both times, so equal indices are the same object.
            Change();
            tree->LayOutNow();
            const auto partial = Places();
            tree->ForEach([](Object& o) { o.MarkLayout(); });
            tree->LayOutNow();
            const auto full = Places();
            ASSERT_EQ(partial.size(), full.size());
            for (size_t i = 0; i < full.size(); i++) {
                ASSERT_NEAR(partial[i].x, full[i].x, 0.01) << "run " << run << " step " << step;
                ASSERT_NEAR(partial[i].y, full[i].y, 0.01) << "run " << run << " step " << step;
                ASSERT_NEAR(partial[i].w, full[i].w, 0.01) << "run " << run << " step " << step;
                ASSERT_NEAR(partial[i].h, full[i].h, 0.01) << "run " << run << " step " << step;
            }
        }
        tree->Destroy();
        Frame();
    }
}

TEST_F(LayoutTest, AnIdleScreenLaysNothingOut) {
    auto list = Panel({200, 0});
    list->Add<LineGroup>();
    auto first = Object::Create("Row", list);
    first->Add<LineGroup>();
    auto text = Wants(first, {10, 10});
    for (int i = 0; i < 10; i++) Wants(Object::Create("Row", list)->Add<LineGroup>(), {10, 10});
    Frame();
    // The list, the first row and ten more rows are twelve groups, each laid out once.
    EXPECT_EQ(App::LastFrame().layouts, 12);
    Frame();
    EXPECT_EQ(App::LastFrame().layouts, 0);
    text->Get<LayoutElement>()->SetPreferredHeight(20);
    Frame();
    EXPECT_EQ(App::LastFrame().layouts, 2);  // the list and its first row
}

}  // namespace
