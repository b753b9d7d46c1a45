// Wallet: the server's own ledger of the player's money. Every line of the player's ledger goes there as an
// operation with an id that only rises, and stays in his record until the server has confirmed it. The answer
// may correct what the server cannot account for.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace Wallet {

void Record(const std::string& title, int64_t amount);
void SafeMove(const std::string& what, int64_t amount);  // the safe's part of the money changed
bool Single(const std::string& title);                   // operations that are never added up

void Tick(float dt);
void Sync(std::function<void()> then);  // `then` runs when the server has answered, or could not

// What only the server knows of may speak against a bankruptcy. It is asked anew each time.
void AskCourt(std::function<void(const std::string& refusal)> answer);

inline std::vector<int64_t> NoKey;  // cars whose keys the inventory does not show

void Install();

}  // namespace Wallet
