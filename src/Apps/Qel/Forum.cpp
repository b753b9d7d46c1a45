// The forum, the player's own tickets, and the row that stands for a ticket in every list.
#include <algorithm>

#include "Apps/Qel/Desk.h"
#include "Apps/Qel/Kit.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Ideas.h"
#include "UI/Kit/LazyRows.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/NickLook.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace QelUi {

// The routes are empty here because Forum and Mine pass them to Await, put together from the
// chosen category and order.
Answer<NTicketsRes> forum{"", {.every = 20, .bridge = true}}, mine{"", {.every = 10, .bridge = true}};

namespace {

constexpr int Step = 50;  // rows at a time

// What the player chose, kept between builds of the page. A category of -1 means all of them.
struct Picked {
    int32_t forumCat = -1, forumSort = 0, mineSort = 0;
};
Game::OfPlayer<Picked> picked;

const std::vector<std::string> TopicSorts = {"Активные", "Новые", "Обсуждаемые", "Старые"};

// The reference points into picked, so the choice is stored before the refresh builds the page
// from it. Both lists expire, whichever of them the choice belongs to.
void Pick(int32_t& what, int32_t value) {
    what = value;
    forum.Expire();
    mine.Expire();
    Phone::I->RefreshNow();
}

void Heading(Ui& ui) {
    Ui hero = ui.In(ui.Hero(ui.T.heroTop, ui.T.heroBottom, 16, 6, 20));
    Ui row = hero.In(hero.Row(-1, 12));
    row.IconBadge(Ic::Comment, White, 42);
    row.TwoLine(
        "Форум QEL",
        "Вопросы, ошибки и идеи — отвечают игроки и поддержка. Жалобы и оплата — во «Мои», их видят только "
        "поддержка и вы.",
        15, White, U::A(White, 0.75f));
}

// Counts only the tickets that this reply brought. Open means a status number below Solved, so the
// order of the status numbers matters here.
void Statistics(Ui& ui, const std::vector<NTicket>& tickets) {
    const auto open = std::ranges::count_if(tickets, [](auto& t) { return t.status < Tickets::Solved; }),
               solved = std::ranges::count(tickets, Tickets::Solved, &NTicket::status);
    Ui grid = ui.In(ui.Grid(2, 66, 8));
    grid.Stat(Ic::Clock, "Открытых", std::to_string(open), StatusColor(Tickets::Waiting));
    grid.Stat(Ic::Check, "Решено", std::to_string(solved), StatusColor(Tickets::Solved));
}

}  // namespace

void Forum(Ui& ui) {
    Heading(ui);
    ui.Button("Зал почёта · идеи игроков в игре", Ideas::FameSheet, Btn::Glass,
              {.icon = Ic::Trophy, .h = 40, .textSize = 14});
    // The segments start at 0 and the categories at -1, hence the shift by one both ways: the
    // third segment, ideas, is category 1 and is shown again as index 2.
    ui.Segments({"Все", "Ошибки", "Вопросы", "Идеи"}, picked->forumCat + 1,
                [](int i) { Pick(picked->forumCat, i - 1); });
    ui.Segments(TopicSorts, picked->forumSort, [](int i) { Pick(picked->forumSort, i); });
    // The choice and the number of rows wanted are part of the route. The key must be the one
    // given to TicketList below, or the route would not grow with the list.
    const auto reply =
        forum.Await(ui, "/api/qel/topics?scope=public&cat=" + std::to_string(picked->forumCat) +
                            "&sort=" + std::to_string(picked->forumSort) + TakeFor("qel.forum"));
    if (!reply) return;
    if (reply->topics.empty())
        return ui.Empty(Ic::Comment, "Тем пока нет", "Создайте первую во вкладке «Новое».");
    TicketList(ui, ui.In(ui.Card(0, 0)), reply, "qel.forum", false);
}

void Mine(Ui& ui) {
    const auto reply =
        mine.Await(ui, "/api/qel/topics?scope=mine&cat=-1&sort=" + std::to_string(picked->mineSort) +
                           TakeFor("qel.mine"));
    if (!reply) return;
    if (reply->topics.empty())
        return ui.Empty(
            Ic::Doc, "Обращений нет",
            "Если что-то сломалось, нашли нарушителя или не пришла покупка — напишите во вкладке «Новое».");
    Statistics(ui, reply->topics);
    ui.Segments(TopicSorts, picked->mineSort, [](int i) { Pick(picked->mineSort, i); });
    TicketList(ui, ui.In(ui.Card(0, 0)), reply, "qel.mine", false);
}

// The list ------------------------------------------------------------------------------------------------

namespace {

// Row draws with these sizes and RowHeight calculates with them. A size changed in only one of the
// two would make rows overlap or leave gaps.
constexpr float Side = 14, Badge = 32, Gap = 12, Above = 10, Lines = 4, ChipGap = 6, ChipHeight = 22;
constexpr int TitleSize = 14, SubSize = 13, ChipSize = 12;

struct Mark {
    std::string text;
    Color color;
};

std::vector<Mark> MarksOf(const NTicket& t, Color accent, bool staffView) {
    std::vector<Mark> marks = {
        {Tickets::StatusNames[size_t(std::clamp(t.status, 0, 3))], StatusColor(t.status)}};
    if (t.replies > 0)
        marks.push_back(
            {std::to_string(t.replies) + " " + Fmt::Plural(t.replies, "ответ", "ответа", "ответов"), Grey});
    if (t.staffReplied) marks.push_back({"Ответ поддержки", accent});
    if (t.implemented) marks.push_back({"Идея в игре · обсуждение", Amber});
    if (staffView && !t.assigneeNick.empty())
        marks.push_back({"Ведёт: " + Strings::Literal(t.assigneeNick), Au2});
    if (staffView && !t.targetNick.empty())
        marks.push_back({"На: " + Strings::Literal(t.targetNick), Signal::Red});
    if (!t.isPublic) marks.push_back({"Лично", Grey});
    return marks;
}

std::string Facts(const NTicket& t) {
    return "#" + std::to_string(t.id) + " · " + CatOf(t.category).name + " · " +
           Strings::Literal(t.authorNick) + " · " + Seen(t.updated);
}

float LinesOf(const std::string& text, int size, U::Wt weight, float width) {
    return TextMeasure::Height(text, U::StyleOf(weight, size), width);
}

// As FlowLayout will place them
float MarksHeight(const std::vector<Mark>& marks, float width) {
    // Chips go from left to right and wrap when the next one would cross the width. With width 200
    // and chips of 90, 80 and 60, the first two end at 176; the third would reach 242 and starts a
    // second line, so the height is 2 * 22 + 6 = 50. A chip at the start of a line stays there
    // even if it is too wide.
    float x = 0, lines = 1;
    const auto style = U::StyleOf(U::Wt::SemiBold, ChipSize);
    for (auto& mark : marks) {
        // The 18 is the room a chip takes beside its text.
        const float w = std::ceil(TextMeasure::Width(mark.text, style)) + 18;
        if (x > 0 && x + w > width) {
            lines++;
            x = 0;
        }
        x += w + ChipGap;
    }
    return lines * ChipHeight + (lines - 1) * ChipGap;
}

// The height a row will have, worked out without building it. The texts share their line with the
// badge and so get less width, while the chips below have all of it. With texts 40 high and one
// line of chips it is 20 + 40 + 4 + 22 = 86.
float RowHeight(const NTicket& t, Color accent, bool staffView, float width) {
    const float words = width - Badge - Gap;
    const float texts = LinesOf(Strings::Literal(t.title), TitleSize, U::Wt::SemiBold, words) + 2 +
                        LinesOf(Facts(t), SubSize, U::Wt::Regular, words);
    return std::ceil(Above * 2 + std::max(Badge, texts) + Lines +
                     MarksHeight(MarksOf(t, accent, staffView), width));
}

void Row(Ui& row, const Ui& page, const NTicket& t, bool staffView, bool first) {
    // The line stands outside the layout and takes no height, which is why RowHeight does not
    // count it. The first row has nothing above it to be parted from.
    if (!first) {
        auto line = U::Img(row.Root, row.T.sep, 0, "Sep");
        U::NoLayout(line);
        U::TopStrip(line, 0, 1, Side, Side);
    }
    auto block = U::New("Ticket", row.Root);
    U::VL(block, Lines, Side, Side, Above, Above);
    Ui in = row.In(block);
    Ui head = in.In(in.Row(-1, Gap));
    head.IconBadge(CatOf(t.category).icon, row.T.accent, Badge);
    head.TwoLine(Strings::Literal(t.title), Facts(t), TitleSize);
    Ui marks = in.In(in.Flow(ChipGap));
    for (auto& mark : MarksOf(t, row.T.accent, staffView))
        marks.Chip(mark.text, mark.color, {.textSize = ChipSize});
    // The page and the id are copied, since the press comes after this function has returned. The
    // new page is pushed from the outer page and not from the row.
    U::Clickable(block, [page, id = t.id] {
        page.Push("#" + std::to_string(id), [id](Ui& ui) { TopicPage(ui, id); });
    });
}

// The width inside the scroll view less 32 for the page's margins, or 398 where no scroll view or
// viewport is found.
float PageWidth(const Ui& ui) {
    auto scroll = ui.Root->GetInParents<ScrollView>(true);
    return scroll && scroll->viewport ? scroll->viewport->rect.Width() - 32 : 398;
}

}  // namespace

// Nothing is added while fewer than 300 rows are shown. From there on the number is the next
// multiple of 300 above what is shown: 300 gives 600 and 650 gives 900, so there is something left
// for the button to reveal.
std::string TakeFor(const std::string& key) {
    constexpr int atATime = 300;
    const int shown = Widgets::PageSize(key, Step);
    return shown < atATime ? "" : "&take=" + std::to_string((shown / atATime + 1) * atATime);
}

void TicketList(Ui& page, Ui box, const Net::Reply<NTicketsRes>& reply, const std::string& key,
                bool staffView) {
    const auto& tickets = reply->topics;
    const int shown = std::min(static_cast<int>(tickets.size()), Widgets::PageSize(key, Step));
    // The width within a row's side padding, as Row will have it. A different value would wrap the
    // texts differently and spoil the heights.
    const float width = PageWidth(page) - 2 * Side;
    std::vector<float> heights;
    for (int i = 0; i < shown; i++)
        heights.push_back(RowHeight(tickets[size_t(i)], page.T.accent, staffView, width));
    // Rows may be built after this function has returned, so the builder holds the reply itself.
    // It needs one height per row, in the order of the tickets.
    LazyRows::Create(box, heights, 0, [=, page = page](Ui& row, size_t i) {
        Row(row, page, reply->topics[i], staffView, i == 0);
    });
    // The button gets the same key and step as PageSize above, so that a press lengthens this very
    // list.
    Widgets::MoreButton(page, key, shown, static_cast<int>(tickets.size()), Step);
}

}  // namespace QelUi
