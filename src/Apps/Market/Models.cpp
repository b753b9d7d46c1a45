/*
 * Turns the feed's reply into what the player sees by model of car. Shown drops what the filter
 * refuses, Group folds the rest into one MGroup for each model and sorts the groups, and Sellers
 * sorts the listings inside one. ModelPage starts again from the same feed answer and keeps a
 * single model, so the filter holds there as well.
 */
#include "Apps/Market/Models.h"

#include <algorithm>
#include <map>

#include "Apps/Market/Feed.h"
#include "Game/Fmt.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace MarketOnline {

// Each ListingPtr points into reply->listings but shares ownership of the whole reply. The vector
// must therefore not grow or shrink while such pointers are held.
Listings Shown(const std::shared_ptr<NListingsRes>& reply) {
    Listings listings;
    const bool all = choice->filter.Count() < 1;
    for (auto& listing : reply->listings)
        if (all || choice->filter.Ok(listing)) listings.emplace_back(reply, &listing);
    return listings;
}

// The defaults of MGroup make the first listing work like the others: min starts at the largest
// int64_t, so that the first price replaces it, and max at 0.
static void Add(MGroup& group, const ListingPtr& l) {
    group.items.push_back(l);
    group.min = std::min(group.min, l->price);
    group.max = std::max(group.max, l->price);
    group.newest = std::max(group.newest, l->created);
    if (Hit(*l)) {
        group.hit = true;
        group.hitAt = std::max(group.hitAt, l->bumpedAt);
    }
    group.vip |= l->vip;
    group.online += l->online;
}

std::vector<MGroup> Group(const Listings& listings, int32_t order) {
    std::vector<MGroup> groups;
    // Holds positions rather than pointers, since groups may move its elements when it grows. They
    // are valid until the sort below, after which places must not be used.
    std::map<int32_t, size_t> places;  // of models in groups
    for (auto& listing : listings) {
        // groups.size() is the position that a new group is about to take. For a model met before,
        // try_emplace changes nothing and returns the old position.
        auto [place, isNew] = places.try_emplace(listing->model, groups.size());
        if (isNew) groups.push_back({.model = listing->model});
        Add(groups[place->second], listing);
    }
    // No group is empty, as each was made for a listing, so front() is valid.
    for (auto& group : groups) group.face = Sellers(group.items).front();

    auto by = [&](auto key) { std::ranges::stable_sort(groups, std::greater(), key); };
    // Sorting is from high to low, so the cheap order negates the price: -300000 comes before
    // -500000. Top and Favourites both end in the last branch: the latest hit first, then, among
    // groups without one, those with a VIP listing. Equal groups keep the order of the reply.
    if (order == Cheap)
        by([](auto& group) { return -group.min; });
    else if (order == Dear)
        by(&MGroup::max);
    else if (order == New)
        by(&MGroup::newest);
    else
        by([](auto& group) { return std::pair(group.hitAt, group.vip); });
    return groups;
}

// items is a copy, so a group that is passed in keeps its own order. The tuple is compared from
// left to right: a hit for 300000 stands before a VIP listing for 900000, and price decides only
// between equals.
Listings Sellers(Listings items) {
    std::ranges::stable_sort(items, std::greater(),
                             [](auto& l) { return std::tuple(Hit(*l), l->vip, l->price); });
    return items;
}

// The page of one model -----------------------------------------------------------------------------------

static void ModelHead(Ui& ui, const Listings& sellers) {
    // sellers must not be empty, since both iterators and front() are dereferenced; ModelPage
    // returns before this when nobody is left.
    auto [least, most] = std::ranges::minmax_element(sellers, {}, [](auto& l) { return l->price; });
    const auto& first = *sellers.front();
    Ui panel = Lux::Panel(ui, M, U::Hex("#142443"), U::Hex("#050810"), U::A(Ice, 0.15f), 14, 8);
    // Kept in a variable because Photo is given a pointer to the plate inside it.
    const auto plate = Widgets::PlateCar(first.plate);
    panel.Photo(first.model, first.color, 190, 16, plate ? &*plate : nullptr);
    panel.W(ModelName(first.model), 22, U::Wt::Bold, White, Align::MiddleCenter);
    Lux::Stats(panel, M,
               {{"Продавцов", std::to_string(sellers.size()), White},
                {"от", Fmt::Short((*least)->price), Online},
                {"до", Fmt::Short((*most)->price), GoldHi}});
}

void ModelPage(Ui& ui, int32_t model) {
    constexpr int step = 30;
    const auto reply = feed.Await(ui, FeedRoute());
    if (!reply) return;
    auto sellers = Sellers(Shown(reply));
    std::erase_if(sellers, [model](auto& l) { return l->model != model; });
    if (sellers.empty())
        return Empty(ui, Ic::Tag, "Предложений нет", "Эту модель уже раскупили — загляните позже.");

    ModelHead(ui, sellers);
    const int total = static_cast<int>(sellers.size());
    Lux::Header(ui, "ХИТ и VIP выше · дальше от дорогих", "Продавцы", Ice,
                [total] { return std::to_string(total) + " шт."; });
    // The model is part of the key, so opening more sellers of one car does not lengthen the page
    // of another.
    const auto key = "market.sellers." + std::to_string(model);
    const int shown = std::min(total, Widgets::PageSize(key, step));
    for (int i = 0; i < shown; ++i) SellerRow(ui, sellers[static_cast<size_t>(i)]);
    Widgets::MoreButton(ui, key, shown, total, step);
    ui.Sub("«ХИТ» — продавец поднял объявление рекламой: 3 часа оно выше всех и подсвечено.", 12);
}

}  // namespace MarketOnline
