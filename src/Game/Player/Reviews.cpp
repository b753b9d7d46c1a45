/*
 * Invents reviews, names and remarks from random draws. For seeds a generator of its own and
 * passes it through Stars, PersonName and Words, so the order of the draws is part of the result:
 * an added or moved draw changes every review after it. BuyerHello and LotComment draw from the
 * caller's generator instead.
 */
#include "Game/Player/Reviews.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/ReviewTexts.h"
#include "Game/Records.h"
#include "Game/Tables/Data.h"

namespace Reviews {
namespace {

// Unsigned arithmetic wraps on overflow, so large and negative seeds are allowed. Seller (1) with
// seed 2 gives 101 + 19946 = 20047.
int32_t SeedOf(ReviewKind kind, int32_t seed) {
    return static_cast<int32_t>(static_cast<uint32_t>(kind) * 101 + static_cast<uint32_t>(seed) * 9973);
}

float Stars(float rating, Engine::Random& r) {
    // Shifts the rating by up to 0.8 either way. A rating of 4 with a draw of 0.25 becomes 3.6 and
    // is rounded to 4 whole stars.
    const auto spread = static_cast<float>((r.Sample() - 0.5) * 1.6);
    return std::nearbyint(std::clamp(rating + spread, 1.0f, 5.0f));
}

// Two people do not write the same words while there are others.
std::string Words(const Texts& pool, const std::vector<Review>& others, Engine::Random& r) {
    // Starts at a random text and goes round the pool until one is unused; when all are taken, the
    // first pick is repeated. It makes one draw however long the search is. The pool must not be
    // empty.
    const auto count = static_cast<int32_t>(pool.size()), first = r.Next(count);
    for (int32_t i = 0; i < count; i++) {
        const auto& text = pool[static_cast<size_t>((first + i) % count)];
        if (std::ranges::find(others, text, &Review::text) == others.end()) return text;
    }
    return pool[static_cast<size_t>(first)];
}

Tone ToneOf(float stars) { return stars >= 4 ? GoodTone : stars >= 3 ? NeutralTone : BadTone; }

}  // namespace

std::vector<Review> For(ReviewKind kind, int32_t seed, float rating, int32_t count) {
    Engine::Random r(SeedOf(kind, seed));
    std::vector<Review> reviews;
    for (int32_t i = 0; i < count; i++) {
        Review review;
        review.stars = Stars(rating, r);
        const bool woman = r.Sample() < 0.3;
        review.author = Engine::Strings::Replace(PersonName(r, woman), " ", Fmt::NB);
        review.text = Words(Pools(kind)[ToneOf(review.stars)], reviews, r);
        review.ava = 100 + r.Next(64);
        // From 1 to 720 hours, that is up to 30 days.
        review.ago = (r.Next(720) + 1) * 3600.0;
        reviews.push_back(review);
    }
    // Stable, so reviews of the same age keep the order in which they were made.
    std::ranges::stable_sort(reviews, {}, &Review::ago);
    return reviews;
}

std::string BuyerHello(int64_t price, Engine::Random& r) {
    static const Texts hellos = {"Здравствуйте! Машина ещё в продаже? Готов забрать сегодня за {0}.",
                                 "Добрый день. Без торга не отдадите? Предлагаю {0}.",
                                 "Привет! Осмотр завтра можно? Даю {0} наличкой.",
                                 "Здравствуйте, по фото всё устраивает. {0} — и я выезжаю.",
                                 "Добрый вечер! Беру сыну, предлагаю {0}. Что по документам?"};
    return Engine::Strings::Format(r.Pick(hellos), {Fmt::Rub(price)});
}

std::string LotComment(const Lot& lot, Engine::Random& r) {
    if (r.Sample() < 0.45) return r.Pick(Neutral());
    const bool truthful = r.Sample() < 0.65;
    const bool bad = lot.cond < 45;
    // The bad texts suit an honest word on a bad car and a false one on a good car. Condition 30
    // with a truthful onlooker and condition 80 with an untruthful one both lead there.
    return r.Pick(bad == truthful ? BadTrue() : GoodTrue());
}

std::string PersonName(Engine::Random& r, bool woman) {
    const auto& first = r.Pick(woman ? Data::FemaleFirst() : Data::MaleFirst());
    return first + " " + Engine::Strings::Cut(r.Pick(Data::LastNames()), 1) + ".";
}

}  // namespace Reviews
