/*
 * Builds message bubbles, stars and the review card. Reviews puts a summary on top and then the
 * first few reviews, each with an avatar and stars. The total and the bars of the summary are made
 * up from the seed, the rating and the length of the list, not counted from the reviews, so they
 * need not agree with the items below.
 */
#include <algorithm>

#include "Core/Art.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/Review.h"
#include "UI/Ui.h"

using namespace Engine;

// Messages. What people wrote shows as they typed it: its elements read no tags.

void Ui::Bubble(Text text, bool mine, Text author, Text time, MaybeColor color) {
    Ui row = In(Row(-1, 8, mine ? Align::UpperRight : Align::UpperLeft));
    // The flexible space stands before an own message and after one of somebody else, which pushes
    // the bubble to its side.
    if (mine) row.Flex();
    auto bubble = U::Img(row.Root, color.value_or(mine ? T.accent : T.card2), 18, "Bubble");
    U::VL(bubble, 2, 12, 12, 8, 8);
    if (!author.empty())
        U::TxtW(bubble, author, 12, mine ? T.onAccent.WithAlpha(0.8f) : T.accent2, Align::UpperLeft,
                U::Wt::SemiBold)
            ->SetTags(false);
    auto message = U::TxtW(bubble, text, 14, mine ? T.onAccent : T.text, Align::UpperLeft, U::Wt::Regular);
    message->SetTags(false);
    if (!time.empty())
        U::TxtW(bubble, time, 10, mine ? T.onAccent.WithAlpha(0.6f) : T.sub2, Align::LowerRight,
                U::Wt::Regular);
    // Only the message is measured, not the author or the time; 26 leaves room for the padding of
    // 12 on both sides. A message of 40 gets the least width, 80, and one of 300 is held at 270.
    float width = std::clamp(message->PreferredWidth() + 26, 80.0f, 270.0f);
    U::LE(bubble, {.flexW = 0})->SetPreferredWidth(width);
    if (!mine) row.Flex();
}

// Stars

Color Ui::RatingColor(float r) { return r >= 4.2f ? Signal::Green : r >= 3 ? Signal::Amber : Signal::Red; }

void Ui::Stars(float rating, int size, bool number) {
    auto side = static_cast<float>(size);
    Ui row = In(Row(side, 2));
    for (int i = 0; i < 5; i++) {
        auto star = row.Icon(Art::Star(), side, White.WithAlpha(0.14f));
        // The share of this star: a rating of 3.4 fills three, gives the fourth 0.4 and leaves the
        // fifth pale.
        float part = Clamp01(rating - static_cast<float>(i));
        if (part <= 0) continue;
        auto fill = U::Sprite(star, Art::Star(), U::Hex("#FBBF24"), "Fill", false);
        fill->SetMode(Image::Mode::FilledLeft);
        fill->SetAmount(part);
        U::Stretch(fill);
    }
    if (!number) return;
    auto text = U::TxtW(row.Root, " " + Fmt::Rating(rating), static_cast<int>(side * 0.95f),
                        RatingColor(rating), Align::MiddleLeft, U::Wt::SemiBold);
    U::LE(text, {.flexW = 0});
}

void Ui::RatingSummary(float rating, int count, int seed) {
    auto row = Row(-1, 16);
    auto left = U::New("L", row);
    U::VL(left, 0, 0, 0, 0, 0, Align::MiddleCenter);
    U::LE(left, {.w = 92, .flexW = 0});
    U::TxtW(left, Fmt::Rating(rating), 40, T.text, Align::MiddleCenter, U::Wt::Bold);
    auto reviews = std::to_string(count) + " " + Fmt::Plural(count, "отзыв", "отзыва", "отзывов");
    U::TxtW(left, reviews, 12, T.sub, Align::MiddleCenter, U::Wt::Regular);

    auto bars = U::New("Bars", row);
    U::VL(bars, 4);
    U::LE(bars, {.flexW = 1});
    Random random(seed);
    for (int stars = 5; stars >= 1; stars--) {  // a plausible spread around the average
        // Falls with the distance from the average and reaches zero at 2.2 stars: for 4.5 the rows
        // of 5 and 4 get 0.77, that of 3 gets 0.32, and those of 2 and 1 stay empty.
        float near = Clamp01(1 - std::abs(rating - static_cast<float>(stars)) / 2.2f);
        // The random part can only scale a bar, so an empty one stays empty.
        float part = Clamp01(near * (0.6f + 0.4f * static_cast<float>(random.Sample())));
        Ui line = In(In(bars).Row(10, 6));
        line.Fixed(std::to_string(stars), 11, T.sub, 10, Align::MiddleCenter);
        auto holder = U::New("B", line.Root);
        U::LE(holder, {.h = 6, .flexW = 1});
        U::VL(holder, 0, 0, 0, 2, 2);
        In(holder).Bar(part, U::Hex("#FBBF24"), 6);
    }
}

void Ui::ReviewItem(const Review& r) {
    Ui group = In(Group(6));
    Ui row = In(group.Row());
    row.Avatar(r.ava, r.author, 34);
    row.TwoLine(Strings::Literal(r.author), Fmt::Ago(r.ago), 14);
    row.Stars(r.stars, 11, false);
    // The text is shown as typed, so tags are switched off here, while the author's name above
    // goes through Literal.
    group.Label(r.text, 14)->SetTags(false);
}

void Ui::Reviews(const std::vector<Review>& list, float rating, int seed, int show) {
    Ui card = In(Card(16, 12));
    // The total shown is larger than the list: two reviews with seed 53 give 13 + 3 * 7 = 34.
    // Fewer than three reviews count as three.
    card.RatingSummary(rating, seed % 40 + std::max(static_cast<int>(list.size()), 3) * 7, seed);
    // With show at zero or below, the summary stands alone.
    for (size_t i = 0; i < list.size() && static_cast<int>(i) < show; i++) {
        card.Sep();
        card.ReviewItem(list[i]);
    }
}
