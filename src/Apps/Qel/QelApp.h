// QelApp: the administration. For players it is the support desk: a forum, their own tickets, a new one. The
// fourth tab is the staff's.
//
//     Forum.cpp NewTicket.cpp TopicPage.cpp     the support desk
//     Login.cpp Hub.cpp Tools.cpp Queue.cpp     the staff's tab
//     Sheets.h                                  all other tools, a file each
//     Kit.h                                     how everything here looks
#pragma once
#include "Apps/Qel/Kit.h"
#include "UI/AppBase.h"

class QelApp : public AppBase {
  public:
    enum Tabs : int { ForumTab, MineTab, NewTab, StaffTab };

    AppId Id() const override { return AppId::Qel; }
    std::string Subtitle() const override { return "Поддержка и форум игроков"; }
    std::vector<std::string> Tabs() const override { return {"Форум", "Мои", "Новое", "Персонал"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Comment, Ic::Doc, Ic::Plus, Ic::Shield}; }
    const ::Theme& Theme() const override { return QelUi::th; }
    void OnOpen() override;
    void Build(Ui& ui) override;
    void Backdrop(ObjectRef background) override;
};
