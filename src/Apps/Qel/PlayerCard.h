// PlayerCard: one player in the hands of the staff. What every part of an open card shares; Sheets.h opens
// one.
//
//     CardOverview.cpp    what he is and has
//     CardMeasures.cpp    what may be done for or against him
//     CardPost.cpp        his post in the staff, his nick and its looks
//     CardGarage.cpp      his things
//     CardChecks.cpp      what he did, and the end of his profile
//     PlayerSheets.cpp    sheets that a card opens: summons, notices, gifts of cars
#pragma once
#include <memory>
#include <string>

#include "Apps/Qel/Kit.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WirePlayerCard.h"
#include "UI/Phone/SheetView.h"

namespace QelUi {

struct Card : std::enable_shared_from_this<Card> {
    enum Segment { Overview, Measures, Garage, Checks };

    Net::Reply<NStaffPlayerRes> reply;  // as it came: what changes takes the place of a changed copy
    std::optional<NGarage> garage;      // none: his phone has not told of his things
    std::weak_ptr<SheetView> sheet;
    int32_t segment = Overview;
    std::string reason;  // goes with every measure of this card

    const NStaffPlayer& Player() const { return *reply->player; }
    std::string Nick() const;                                  // literal
    bool Own() const;                                          // the card of whoever looks at it
    bool Gone() const { return Player().nick == GonePlayer; }  // his account is deleted
    bool HasReason() const;                                    // enough of one for measures that need it
    bool InJail() const { return garage && garage->jailLeft > 0; }

    void Load(const std::string& query);
    void Rebuild() const;
    void Close() const;
    void Pick(int32_t segment);
    void Show(const std::shared_ptr<NStaffPlayer>& player);  // after a measure
    // A measure with this card's player and reason. `quick`: its outcome is told in a word.
    void Send(NStaffPlayerReq request, bool quick = false);
    void Do(const std::string& action, int64_t minutes = 0, int64_t amount = 0);
    // The same after a question
    Action Ask(const std::string& title, const std::string& message, NStaffPlayerReq request);
};
using CardPtr = std::shared_ptr<Card>;

// The same measure, whatever the reason; of notices and summons that is the text itself.
std::string SameMeasure(NStaffPlayerReq request);

void OverviewPage(Ui& ui, const CardPtr& card);
void MeasuresPage(Ui& ui, const CardPtr& card);
void GaragePage(Ui& ui, const CardPtr& card);
void ChecksPage(Ui& ui, const CardPtr& card);
void PostBlock(Ui& ui, const CardPtr& card);
void NickBlock(Ui& ui, const CardPtr& card);
void StyleBlock(Ui& ui, const CardPtr& card);
void ReasonBlock(Ui& ui, const CardPtr& card);

void SummonSheet(int64_t player, const std::string& nick, Action closeCard);
void NotifySheet(int64_t player, const std::string& nick);
void GiveCarSheet(const CardPtr& card);
void ChatsSheet(int64_t player, const std::string& nick);
void SavesSheet(int64_t player, const std::string& nick);
void TempShown(const NStaffPlayer& player, const std::string& password);
void RecoveryShown(const NStaffPlayer& p, const std::string& code);

}  // namespace QelUi
