// JobsApp: short shifts for money. The first tab offers odd jobs, the second tells what the player has
// worked, the last is his résumé. Work in the businesses of other players: Vacancies.h.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "UI/AppBase.h"

class JobsApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Jobs; }
    std::string Subtitle() const override { return "Работа найдётся для каждого"; }
    std::vector<std::string> Tabs() const override { return {"Поиск", "Отклики", "Работодатели", "Резюме"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Search, Ic::Check, Ic::Building, Ic::User}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static const Color Green;

    // A shift that was paid, as a line of GameState::jobHistory tells it
    struct Shift {
        bool biz = false;  // in a player's business
        int32_t ji = 0;    // row of Data::Jobs, when it was an odd job
        int64_t pay = 0;
        double t = 0;            // when it was paid
        std::string place, pos;  // the employer and the position
        std::string kind;        // of business
    };
    static std::vector<Shift> History();  // the newest first
    static std::string When(double t);

    // Tabs
    static void Search(Ui& ui);
    static void Responses(Ui& ui);
    static void Resume(Ui& ui);

    static void CategoryGigs(Ui& ui);  // jobs that ask for a driving licence
    static void Logo(Ui& ui, int32_t job, float size);
    static const std::string& Employer(int32_t job);
};
