/*
 * Gathers the features into one list and runs their hooks over it when a player leaves, begins
 * anew, is frozen or is sent away, and when old data is cleaned. Hooks run in the order of the
 * list. Those for a player open no transaction here and catch nothing: one that throws stops the
 * rest and reaches the caller, who must then not commit. CleanAll opens its own transaction.
 */
#include "server/Features.h"

namespace Server {

Feature CoreFeature();  // accounts and sessions stand before all that belongs to players
// A new feature needs a declaration here and a line in the list below; with the declaration alone
// it gets no tables, routes or hooks.
Feature PlayersFeature();
Feature VisitsFeature();
Feature StaffFeature();
Feature MoneyFeature();
Feature ChatFeature();
Feature NotesFeature();
Feature LotsFeature();
Feature DealsFeature();
Feature PlatesFeature();
Feature ClubsFeature();
Feature WarFeature();
Feature TerritoryFeature();
Feature CharityFeature();
Feature WheelFeature();
Feature RacesFeature();
Feature WorksFeature();
Feature ExchangeFeature();
Feature EstateFeature();
Feature BrandFeature();
Feature TutorFeature();
Feature ServiceFeature();
Feature VoiceFeature();
Feature StartTasksFeature();
Feature OnePhoneFeature();
Feature PromoCodesFeature();
Feature RatingFeature();
Feature HallOfFameFeature();
Feature InvitationsFeature();
Feature CountFeature();
Feature PassFeature();
Feature CelebrateFeature();
Feature BroadcastsFeature();
Feature RadioFeature();
Feature AdminRoomFeature();
Feature FramesFeature();
Feature VipFeature();
Feature CasesFeature();
Feature ClockFeature();

// The list is built once, on the first call, and later calls return the same one. GameServer
// creates tables and adds routes in this order too, so moving a line changes more than the hooks.
const std::vector<Feature>& Features() {
    // A line each: so two who add one do not meet.
    // clang-format off
    static const std::vector<Feature> all = {
        CoreFeature(),
        PlayersFeature(),
        VisitsFeature(),
        StaffFeature(),
        MoneyFeature(),
        ChatFeature(),
        NotesFeature(),
        LotsFeature(),
        DealsFeature(),
        PlatesFeature(),
        ClubsFeature(),
        WarFeature(),
        TerritoryFeature(),
        CharityFeature(),
        WheelFeature(),
        RacesFeature(),
        WorksFeature(),
        ExchangeFeature(),
        EstateFeature(),
        BrandFeature(),
        TutorFeature(),
        ServiceFeature(),
        VoiceFeature(),
        StartTasksFeature(),
        OnePhoneFeature(),
        PromoCodesFeature(),
        RatingFeature(),
        HallOfFameFeature(),
        InvitationsFeature(),
        CountFeature(),
        PassFeature(),
        CelebrateFeature(),
        BroadcastsFeature(),
        RadioFeature(),
        AdminRoomFeature(),
        FramesFeature(),
        VipFeature(),
        CasesFeature(),
        ClockFeature(),  // the last one: when it keeps the time, all others have gone on from it
    };
    // clang-format on
    return all;
}

void TakeLeave(Call& call, int64_t player) {
    for (auto& feature : Features())
        for (auto leave : feature.leaves) leave(call, player);
}

void TakeAll(Call& call, int64_t player) {
    for (auto& feature : Features())
        for (auto lose : feature.losesAll) lose(call, player);
}

void TakeBackOffers(Call& call, int64_t player) {
    for (auto& feature : Features())
        for (auto takeBack : feature.frozen) takeBack(call, player);
}

void SendAway(Call& call, int64_t player) {
    for (auto& feature : Features())
        for (auto send : feature.sentAway) send(call, player);
    // Pushed directly and not through call.pushes: those are sent after the request's work, when
    // EndSessions would already have closed the line.
    call.server.Push({player}, NEvt{.type = "relogin"});  // before its session ends
    call.server.EndSessions(player);
}

// One transaction covers all features, unlike the steps of each second and minute: if one clean
// throws, Commit is not reached and none of the cleaning is kept.
void CleanAll(Database& db, int64_t now) {
    Transaction all(db);
    for (auto& feature : Features())
        for (auto clean : feature.cleanUp) clean(db, now);
    all.Commit();
}

}  // namespace Server
