// CloudSave: accounts, and the copy of the player's record on the server. The record on this phone belongs to
// one account; while another one is logged in nothing is sent or applied until that one's record is here.
//
// The copy is brought up to date now and then, and soon after anything that must not be lost. Its road back
// is CloudRestore.cpp; logging in by password is UI/Online/LoginForm.h.
#pragma once
#include <functional>
#include <string>

#include "Net/Wire/WireAccount.h"
#include "Net/Wire/WirePlayers.h"

namespace CloudSave {

using Done = std::function<void(const std::string& error)>;  // "" = done

// True when the record and the account that is logged in belong together: only then may anything of it be
// sent, or of the server's be applied.
bool MaySync();
bool Switching();  // another record is on its way into this phone

// The account
inline std::shared_ptr<NAccountRes> Account;  // none until it was asked for
void LoadAccount(std::function<void()> done = {});
inline bool Conflict = false;  // the server's copy is clearly ahead: it is not overwritten
void AskConflict();            // which of the two the player wants

// The copy
void Tick(float dt);
void Soon();  // it should follow within seconds
void Upload(bool force, Done done = {});
void UploadInTheEnd(Done done);  // the record as it is now, after an upload that is still under way
int64_t LastAt();                // when it last did, or was restored; 0 = never
std::string When(int64_t unix);  // "31.12.2026 23:59"

// The way back
void Restore(Done done);                     // puts the copy in the record's place
void RestoreNow(const std::string& okText);  // the same, and the phone begins anew with it
void OfferBroken();                          // after the record on this phone could not be read

void Install();

}  // namespace CloudSave
