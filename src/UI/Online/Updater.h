// Updater: the page "Обновление ПО", which looks like a phone's own: this version is the latest, or what the
// newer one brings and the way to the store that installs it. What covers the phone when the server demands
// an update is another screen (UI/Online/StatusScreens.h).
#pragma once
#include "UI/U.h"

namespace Updater {

bool Available();          // a newer version, wanted or demanded
void Show(bool required);  // required: there is no way back while the server demands the update
void Rebuild();
void Close();
void OpenStore();
void Cleanup();  // removes packages that older versions have downloaded; the first call does it

}  // namespace Updater
