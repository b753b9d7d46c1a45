// AccountGate: every player gives his account a login and a password, so that the game outlives the phone.
// Until he has, a sheet that cannot be closed asks for them.
#pragma once
namespace AccountGate {

void Show();  // also on the player's own wish, to change them
bool Open();
bool Needed();
void LetGo();  // the open sheet may be closed when nothing is missing any more

// Players that scripts play with need no password: they are not asked.
void Excuse();

void Install();

}  // namespace AccountGate
