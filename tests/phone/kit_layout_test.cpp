// Sizes that widgets take from what they hold.
#include "Engine/Layout.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Lux.h"
#include "UI/Widgets.h"
#include "kit_stage.h"

using namespace Engine;

// Builds widgets on an empty page and checks the sizes and the parts they end up with. The stage's
// page is 398 units wide, and the expected numbers below follow from that. Tests that read a size
// step a frame first, because rects are settled by the layout of that frame; tests that look only
// at the names of children read them right after building. Where a text or the page changes
// midway, another frame has to pass before the new size can be compared with the old one.
static float Width(ObjectArg o) { return o->rect.Width(); }
static float Height(ObjectArg o) { return o->rect.Height(); }

TEST_F(KitStage, ACardIsAsHighAsItsTextAndGrowsWithIt) {
    Ui ui = Build();
    auto card = ui.Card();
    auto text = ui.In(card).Label("Коротко");
    Frame();
    float one = Height(card);
    // Whatever the text takes, the card adds 32 units to its height; this one-line height is also
    // the measure for the checks below.
    EXPECT_NEAR(one, Height(text) + 32, 0.1f);

    text->SetText("Длинный текст, который не помещается в одну строку и переносится на вторую");
    Frame();
    EXPECT_GT(Height(card), one * 1.3f);
    float wide = Height(card);
    // Margins of 100 on both sides leave 230 of the screen's 430 units, so the same text needs
    // more lines.
    U::TopStrip(page, 0, 100, 100, 100);  // narrower: more lines
    Frame();
    EXPECT_GT(Height(card), wide + 10);
}

TEST_F(KitStage, AChipFitsItsTextWhateverItBecomes) {
    Ui row = Build().In(Build().Row());
    auto chip = row.Chip("VIP", White);
    Frame();
    float before = Width(chip);
    // The text is changed directly and the chip is not told, so the new width can come only from
    // the layout of the next frame.
    chip->GetInside<Text>()[0]->SetText("Один владелец");
    Frame();
    EXPECT_GT(Width(chip), before + 40);
    // Only the width follows the text; the height stays at 22.
    EXPECT_EQ(Height(chip), 22);
}

TEST_F(KitStage, AFlowBeginsANewLineWhereTheRoomEnds) {
    Ui ui = Build();
    auto flow = ui.Flow();
    // Five items of 80 need 400 units even without gaps, two more than the page has, so the fifth
    // goes to a second line.
    for (int i = 0; i < 5; i++) U::LE(U::New("Item", flow), 20, 80);  // four fit into 398
    U::LE(U::New("Wide", flow), 30, 900);
    Frame();
    // Three lines with gaps of 6: the first four items, the fifth alone, and the wide one, 82 in
    // all.
    EXPECT_EQ(Height(flow), 20 + 6 + 20 + 6 + 30);
    // The item asks for 900 and is cut down to the width of the flow.
    EXPECT_EQ(Width(flow->Find("Wide")), 398);
    // A new line starts at the left again, so the fifth item stands right beneath the first.
    EXPECT_NEAR(flow->Child(4)->rect.CenterInWorld().x, flow->Child(0)->rect.CenterInWorld().x, 0.1f);
}

TEST_F(KitStage, AGridSharesItsWidthAmongTheColumns) {
    auto grid = Build().Grid(2, 50);
    for (int i = 0; i < 3; i++) U::New("Cell", grid);
    Frame();
    // Two columns share what the gap of 10 leaves: (398 - 10) / 2 = 194. Three cells make two
    // rows, so the height is 50 + 10 + 50 = 110.
    EXPECT_EQ(Width(grid->Child(0)), 194);
    EXPECT_EQ(Height(grid), 110);
    // The page is now 430 - 16 - 33 = 381 wide, and (381 - 10) / 2 = 185.5 is no whole number.
    U::TopStrip(page, 0, 100, 16, 33);
    Frame();
    EXPECT_EQ(Width(grid->Child(0)), 185);  // whole units; the last cell still ends with the grid
    EXPECT_NEAR(grid->Child(1)->rect.WorldBounds().Right(), page->rect.WorldBounds().Right(), 0.01f);
}

TEST_F(KitStage, LongPairsOfKeyAndValueAreStacked) {
    Ui ui = Build();
    ui.KV("Цена", "1 000 000 ₽");
    ui.KV("Доставка автовозом", "Владивосток — Екатеринбург");
    // No frame has passed yet: whether a pair stands in one row or is stacked is settled while it
    // is built.
    EXPECT_EQ(page->Child(0)->Name(), "Row");
    EXPECT_EQ(page->Child(1)->Name(), "KV");
}

TEST_F(KitStage, AListHasLinesOnlyBetweenItsRows) {
    auto list = Build().List();
    for (int i = 0; i < 3; i++) list.Item({}, White, "Строка", "", "", {});
    int lines = 0;
    for (auto& child : list.Root()->Children()) lines += child->Name() == "Sep";
    EXPECT_EQ(lines, 2);
    EXPECT_NE(list.Root()->Child(1)->Name(), "Sep");
}

TEST_F(KitStage, ALicenceShowsTheCategoriesThatWereEarned) {
    Ui ui = Build();
    auto badges = [&](std::vector<std::string> earned) {
        std::vector<float> places;
        // The badges are picked out by their shape, 24 high with the pivot at the lower right
        // corner, so another child of that shape would be counted too. Their places are negative
        // because they run leftwards from the right edge.
        auto card = Widgets::License(ui, {.last = "Орлов", .avatar = -1, .cats = std::move(earned)});
        for (auto& child : card->Children())
            if (child->rect.Size().y == 24 && child->rect.Pivot() == Vec2{1, 0})
                places.push_back(child->rect.Position().x);
        return places;
    };
    EXPECT_EQ(badges({}), (std::vector<float>{-14, -52, -90}));  // B, B1 and M
    // Three of the four earned strings join the usual three badges, and "?" gets none. With six
    // badges the step shrinks from 38 to 34 units.
    EXPECT_EQ(badges({"CE", "C", "D", "?"}), (std::vector<float>{-14, -48, -82, -116, -150, -184}));
}

TEST_F(KitStage, AMetalThemeSkinsOnlyWhatItShould) {
    Ui ui = Build(Theme::Default().Luxe(&LuxMetal::Gold, "#16140F", "#070606"));
    // The skin is recognised by the children it adds. A card with a colour of its own, or with the
    // fourth argument given, goes without "Fill".
    EXPECT_TRUE(ui.Card()->Find("Fill"));
    EXPECT_FALSE(ui.Card(16, 10, White.WithAlpha(0.03f))->Find("Fill"));
    EXPECT_FALSE(ui.Card(16, 10, {}, 4)->Find("Fill"));
    EXPECT_TRUE(ui.Button("Купить", {})->object().Find("Gloss"));
    // A dangerous button is decorated as well, but its part goes by another name than that of the
    // plain one.
    EXPECT_TRUE(ui.Button("Удалить", {}, Btn::Danger)->object().Find("Face"));
}

TEST_F(KitStage, ALineThatIsTooLongEndsInAnEllipsisAndNeverHalvesAnEmoji) {
    auto text = Ellipsis::Line(page, "Семья", 16, White, U::Wt::Regular);
    // This component is given the whole string, while the text beside it holds only what is shown.
    auto line = text->object().Get<Ellipsis>();
    Frame();
    EXPECT_EQ(text->GetText(), "Семья");

    std::string family = "👨‍👩‍👧‍👦";
    std::string many;
    for (int i = 0; i < 60; i++) many += family;
    line->Set(many);
    Frame();
    std::string shown = text->GetText();
    ASSERT_TRUE(shown.ends_with("…"));
    // One family is several emoji joined into a single sign. What remains without the ellipsis
    // must be a whole number of families; a cut after the first person would leave a remainder of
    // 4 bytes.
    EXPECT_EQ((shown.size() - std::string("…").size()) % family.size(), 0u);
    EXPECT_LE(text->PreferredWidth(), Width(text));

    line->Set("Две строки и ещё много слов, которым здесь уже никак не хватит места до самого конца");
    // Set cuts at once, so no frame is needed here. A cut that falls after a word must drop the
    // space before the ellipsis.
    EXPECT_EQ(text->GetText().find(" …"), std::string::npos);

    auto lines = Ellipsis::Lines(page, many, 16, White, U::Wt::Regular);
    U::TopStrip(lines, 0, 45);
    Frame();
    EXPECT_TRUE(lines->GetText().ends_with("…"));
    EXPECT_LE(lines->PreferredHeight(), 45.5f);
    EXPECT_GT(lines->PreferredHeight(), 30) << "two of them";

    // "х" and "Р" end in bytes that are spaces elsewhere.
    for (std::string letter : {"х", "Р"}) {
        std::string same;
        for (int i = 0; i < 200; i++) same += letter;
        line->Set(same);
        std::string kept = text->GetText();
        kept.resize(kept.size() - std::string("…").size());
        // Both letters take two bytes, ending in 0x85 and 0xA0. If trimming took that last byte
        // for a space, 41 bytes would be left, say, and would differ from the 40 that rounding
        // down to whole letters gives.
        EXPECT_EQ(kept, same.substr(0, kept.size() / 2 * 2));
    }

    std::string wide;  // at its full size
    while (TextMeasure::Width(wide, text->Style()) <= Width(text)) wide += "ш";
    // The string is just one letter too wide at full size, so a slightly smaller size is enough
    // and nothing has to be cut.
    text->SetBestFit(8, 16);
    line->Set(wide);
    EXPECT_EQ(text->GetText(), wide) << "smaller before it is cut";

    auto tight = Ellipsis::TightLine(page, wide, 16, White, U::Wt::Regular);
    auto plain = Ellipsis::Line(page, wide + wide, 16, White, U::Wt::Regular);
    Frame();
    EXPECT_EQ(tight->GetText(), wide);
    // A tight line shrinks for one letter too many, but for twice the length it returns to its
    // full size and is cut exactly where the plain line is.
    tight->object().Get<Ellipsis>()->Set(wide + wide);
    EXPECT_EQ(tight->GetText(), plain->GetText()) << "cut at its full size";
}
