/*
 * Installs both players and tells whether either is in use; a radio still connecting counts too.
 */
#include "UI/Music/Music.h"

#include "UI/Music/MyMusic.h"
#include "UI/Music/RadioPlayer.h"

void InstallMusic() {
    RadioPlayer::Install();
    MyMusic::Install();
}

bool HearsOwnMusic() {
    using enum RadioPlayer::St;
    return MyMusic::Playing() || RadioPlayer::State == Connecting || RadioPlayer::State == Playing;
}
