// Pages of the settings that are not built yet.
#include "Apps/SettingsApp.h"
#include "UI/ToCome.h"

void SettingsApp::Display(Ui& ui) { ToCome(ui, "Экран"); }
void SettingsApp::Wallpapers(Ui& ui) { ToCome(ui, "Обои"); }
void SettingsApp::BatteryPage(Ui& ui) { ToCome(ui, "Аккумулятор"); }
void SettingsApp::ScreenTime(Ui& ui) { ToCome(ui, "Экранное время"); }
void SettingsApp::Sounds(Ui& ui) { ToCome(ui, "Звуки и клавиатура"); }
void SettingsApp::Notifications(Ui& ui) { ToCome(ui, "Уведомления"); }
