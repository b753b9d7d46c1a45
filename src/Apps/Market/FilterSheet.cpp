// The sheet in which the player says what he looks for. He changes a draft; only "Показать" applies it.
#include <algorithm>

#include "Apps/Market/Feed.h"
#include "Core/Art.h"
#include "Engine/InputField.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Phone.h"

using namespace Engine;

namespace MarketOnline {
namespace {

using Draft = std::shared_ptr<MFilter>;

// A strip of chips; a tap changes the draft and rebuilds the sheet.
class Chips {
  public:
    Chips(Ui& ui, const char* caption, Draft draft) : draft_(std::move(draft)), refresh_(ui.Refresh) {
        ui.Caption(caption);
        strip_ = ui.Carousel(34, 8);
    }
    void Add(const std::string& text, bool on, std::function<void(MFilter&)> change, MaybeColor dot = {}) {
        // The closure takes its own hold of the draft and the refresh, since the Chips object is a
        // local of the function that draws the strip and is gone by the time of a tap. The change
        // runs before the refresh so that the rebuilt sheet shows it.
        auto tapped = [draft = draft_, refresh = refresh_, change = std::move(change)] {
            change(*draft);
            refresh();
        };
        Lux::Chip(strip_, text, M, on, tapped, 12, dot);
    }

  private:
    Draft draft_;
    Action refresh_;
    ObjectRef strip_;
};

void BrandChips(Ui& ui, const Draft& draft) {
    Chips chips(ui, "Марка", draft);
    // The chosen brand comes right after "Любая", so it is in sight without scrolling through the
    // strip, and a tap on it clears it. The loop then skips it to avoid a second chip.
    const auto set = draft->brand;
    auto clear = [](MFilter& f) { f.brand.clear(); };
    chips.Add("Любая", set.empty(), clear);
    if (!set.empty()) chips.Add(set, true, clear);
    for (auto& brand : Brands())
        if (brand != set) chips.Add(brand, false, [brand](MFilter& f) { f.brand = brand; });
}

// From … to …: pairs to choose from, and two fields for any others

template <class T>
struct Range {
    // A bound of 0 means that this side is open.
    const char* text;
    T least, most;
};

template <class T, size_t N>
void RangeChips(Ui& ui, const char* caption, const Draft& draft, T MFilter::* least, T MFilter::* most,
                const Range<T> (&ranges)[N]) {
    Chips chips(ui, caption, draft);
    for (auto& range : ranges) {
        // Lit when both bounds match exactly. A typed pair such as 3 and 7 million lights no chip,
        // though it lies partly inside one.
        const bool on = (*draft).*least == range.least && (*draft).*most == range.most;
        // The range is copied into the closure along with the two member pointers, so nothing here
        // depends on the loop variable later.
        chips.Add(range.text, on, [=](MFilter& f) {
            f.*least = range.least;
            f.*most = range.most;
        });
    }
}

template <class T>
Ref<PhoneInput> BoundField(Ui& row, const char* hint, const Draft& draft, T MFilter::* bound, int64_t highest,
                           int limit) {
    // A bound below 1 means no limit and is shown as an empty field, which leaves the hint
    // readable.
    const T value = (*draft).*bound;
    auto holder = U::New("Field", row.Root);
    U::VL(holder, 0);
    U::LE(holder, {.w = 0, .flexW = 1, .minW = 0});
    // Cut to the highest value before the cast, so the number fits T: 9999 typed as a year becomes
    // 2100. An emptied field gives 0, which lifts the limit. The sheet is not rebuilt while the
    // player types.
    auto changed = [=](const std::string& text) {
        (*draft).*bound = static_cast<T>(std::min(ParseL(text), highest));
    };
    return row.In(holder).Input(hint, value < 1 ? "" : std::to_string(value), changed,
                                {.limit = limit, .content = static_cast<int>(InputField::Content::Whole)});
}

void Price(Ui& ui, const Draft& draft) {
    static constexpr int64_t mln = 1'000'000;
    static constexpr Range<int64_t> ranges[] = {{"Любая", 0, 0},
                                                {"до 1 млн", 0, mln},
                                                {"1–5 млн", mln, 5 * mln},
                                                {"5–20 млн", 5 * mln, 20 * mln},
                                                {"20–100 млн", 20 * mln, 100 * mln},
                                                {"от 100 млн", 100 * mln, 0}};
    RangeChips(ui, "Цена, ₽", draft, &MFilter::pmin, &MFilter::pmax, ranges);
    Ui row = ui.In(ui.Row(52, 8));
    // Thirteen characters are just enough for 1000000000000, the most that ParseL returns, so
    // INT64_MAX adds no tighter bound.
    BoundField(row, "от", draft, &MFilter::pmin, INT64_MAX, 13)->HoldsSum();
    BoundField(row, "до", draft, &MFilter::pmax, INT64_MAX, 13)->HoldsSum();
}

void Year(Ui& ui, const Draft& draft) {
    // The upper year belongs to the range, which is why "до 2000" is stored as 1999.
    static constexpr Range<int32_t> ranges[] = {{"Любой", 0, 0},           {"2022 и новее", 2022, 0},
                                                {"2018 и новее", 2018, 0}, {"2010 и новее", 2010, 0},
                                                {"2000–2009", 2000, 2009}, {"до 2000", 0, 1999}};
    RangeChips(ui, "Год выпуска", draft, &MFilter::ymin, &MFilter::ymax, ranges);
    Ui row = ui.In(ui.Row(52, 8));
    BoundField(row, "с года", draft, &MFilter::ymin, 2100, 4);
    BoundField(row, "по год", draft, &MFilter::ymax, 2100, 4);
}

// One of a few limits

void Limit(Ui& ui, const char* caption, const Draft& draft, int32_t MFilter::* field, const Names& names,
           const std::vector<int32_t>& values) {
    ui.Caption(caption);
    // Names and values run in parallel and must have the same length and order. A value that is
    // not among them selects no segment.
    const auto place = std::ranges::find(values, (*draft).*field);
    const int selected = place == values.end() ? -1 : static_cast<int>(place - values.begin());
    // Captures the values by copy, as FilterSheet passes a temporary list that is gone before a
    // tap.
    Lux::SegmentsAnim(ui, names, selected, M, [=, refresh = ui.Refresh](int picked) {
        (*draft).*field = values[static_cast<size_t>(picked)];
        refresh();
    });
}

// One of many names

bool ByKind(int32_t body) {
    return body >= 5 && body <= 7;
}  // these bodies are chosen as a kind of transport

MaybeColor Paint(int32_t color) {
    // The cast turns a negative index into a huge one, so a single comparison catches both ends. A
    // colour without an entry gets a grey dot.
    const auto index = static_cast<size_t>(color);
    return index < Art::CarColorHex.size() ? U::Hex(Art::CarColorHex[index]) : Color{0.5f, 0.5f, 0.5f, 1};
}

void OneOf(Ui& ui, const char* caption, const char* any, const Draft& draft, int32_t MFilter::* field,
           const Names& names) {
    Chips chips(ui, caption, draft);
    const int32_t set = (*draft).*field;
    chips.Add(any, set < 0, [field](MFilter& f) { f.*field = -1; });
    for (int32_t i = 0; i < static_cast<int32_t>(names.size()); i++) {
        // Compares addresses, so it works for the Bodies object itself and not for a copy of it.
        // Skipping inside the loop keeps the other numbers in place: the body after 7 is still 8.
        if (&names == &Bodies && ByKind(i)) continue;
        // Tapping the chosen name again takes the choice back to -1, the same as the first chip
        // does.
        chips.Add(
            NameAt(names, i), set == i, [field, i](MFilter& f) { f.*field = f.*field == i ? -1 : i; },
            &names == &ColorNames ? Paint(i) : MaybeColor());
    }
}

void More(Ui& ui, const Draft& draft) {
    ui.Caption("Ещё");
    auto list = ui.List();
    // The inner closure copies the shared draft and the member pointer, so it can outlive this
    // function. It does not refresh; the label in Finish follows the draft by itself.
    auto toggle = [&](Ic icon, const char* color, const char* title, const char* sub, bool MFilter::* field) {
        list.Toggle(icon, U::Hex(color), title, sub, (*draft).*field, [=](bool on) { (*draft).*field = on; });
    };
    toggle(Ic::Plate, "#60A5FA", "С номерами", "Машина продаётся с номерным знаком", &MFilter::plate);
    toggle(Ic::Users, "#22C55E", "Продавец в сети", "Можно сразу договориться в чате сделки",
           &MFilter::online);
    toggle(Ic::Signature, "#FBBF24", "Оригинал ПТС", "Без дубликатов и машин без документов", &MFilter::orig);
    toggle(Ic::Bolt, "#F472B6", "Только новинки", "Объявления за последние 3 дня", &MFilter::fresh);
}

template <class T>
void InOrder(T& least, T& most) {
    // Swaps when both bounds are set: from 2015 to 2010 becomes 2010 to 2015. With one side at 0
    // there is nothing to swap, as 0 means open and not small.
    if (least > 0 && most > 0 && most < least) std::swap(least, most);
}

std::string ShowLabel(const MFilter& draft) {
    const auto count = draft.Count();
    return count == 0 ? "Показать все" : "Показать · условий " + std::to_string(count);
}

void Finish(Ui& ui, const Draft& draft) {
    ui.Space(6);
    // Bounds are put in order here and not while typing, since a half-typed number would be
    // swapped too early: "20" on the way to 2020 is less than 2010.
    auto apply = [draft, close = ui.Close] {
        InOrder(draft->ymin, draft->ymax);
        InOrder(draft->pmin, draft->pmax);
        choice->filter = *draft;
        close();
        // The sheet has just been closed, so the phone is refreshed instead of using ui.Refresh,
        // which rebuilds the sheet.
        AskAnew([] { Phone::I->RefreshNow(); });
    };
    // The label below is looked up by the child names "Inner" and "Text", so it depends on how
    // Button builds its objects.
    auto show = ui.Button(ShowLabel(*draft), apply, {.icon = Ic::Search});
    // Switches and fields change the draft without a rebuild.
    auto label = show->object().Find("Inner")->Find("Text")->Get<Text>();
    ui.Live([draft, label] { label->SetText(ShowLabel(*draft)); });
    // Empties the draft alone. The applied filter stays until "Показать" is pressed, unlike with
    // the reset in FilterBar.
    auto drop = [draft, refresh = ui.Refresh] {
        *draft = {};
        refresh();
    };
    ui.Button("Сбросить всё", drop, Btn::Ghost, {.icon = Ic::Cross, .h = 40, .textSize = 14});
}

}  // namespace

void FilterSheet() {
    // A copy of the applied filter, made outside build: rebuilding the sheet keeps the changes so
    // far, and closing it without applying leaves choice->filter as it was.
    auto draft = std::make_shared<MFilter>(choice->filter);
    auto build = [draft](Ui& ui) {
        BrandChips(ui, draft);
        Price(ui, draft);
        Year(ui, draft);
        // The leading 0 in these lists is the value for no limit, matching the first name.
        Limit(ui, "Пробег", draft, &MFilter::mmax,
              {"Любой", "до 30 тыс", "до 60 тыс", "до 100 тыс", "до 200 тыс"},
              {0, 30'000, 60'000, 100'000, 200'000});
        Limit(ui, "Состояние", draft, &MFilter::cmin, {"Любое", "от 50%", "от 70%", "от 90%"},
              {0, 50, 70, 90});
        OneOf(ui, "Кузов", "Любой", draft, &MFilter::body, Bodies);
        OneOf(ui, "Страна марки", "Любая", draft, &MFilter::origin, Origins);
        OneOf(ui, "Тип транспорта", "Любой", draft, &MFilter::kind, Kinds);
        OneOf(ui, "Цвет", "Любой", draft, &MFilter::color, ColorNames);
        More(ui, draft);
        Finish(ui, draft);
    };
    Phone::I->Sheet("Фильтры ReruDuvoа", build, &Th);
}

}  // namespace MarketOnline
