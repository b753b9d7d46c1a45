// DocsApp: the player's papers as a state wallet shows them: his own, those of every car, and what he owes
// to the state. Everything is read from the model whenever a page is built.
#pragma once
#include <memory>
#include <string>

#include "Game/Records.h"
#include "UI/AppBase.h"

class DocsApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Docs; }
    std::string Subtitle() const override { return "Права, СТС, полисы и налоги"; }
    const ::Theme& Theme() const override { return th; }
    void Build(Ui& ui) override;
    int Badge() const override;

    static const ::Theme th;

    // Pages and sheets
    static void LicensePage(Ui& ui);
    static void Present(const std::string& title, int32_t seed);  // a code for the inspector; it changes
    static void CarDocsSheet(const std::shared_ptr<Car>& car);    // from any app

    // Parts of pages
    static void Status(Ui& u, const std::string& name, bool ok);
    static int32_t LicenseSeed();  // of the codes for the licence and the signature
};
