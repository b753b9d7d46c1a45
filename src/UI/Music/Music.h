// Music: what the player himself has chosen to hear. All other music of the phone is silent meanwhile.
#pragma once

void InstallMusic();
bool HearsOwnMusic();  // the radio or his own tracks
