// LinkScreen: gives the server link the phone's answers (Net/Link/Screen.h).
#pragma once

void InstallLinkScreen();
