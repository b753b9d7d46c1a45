// Charts and tables of the project's figures, and how they are written.
#pragma once
#include <functional>

#include "Net/Wire/WireCabinet.h"
#include "UI/Ui.h"

namespace QelUi::Charts {

void Hours(Ui& ui, const NStatsRes& stats, Color color);  // of the last two days
void Days(Ui& ui, const std::vector<NStatsDay>& days);
void Cohorts(Ui& ui, const std::vector<NStatsCohort>& cohorts);
void Bars(Ui& ui, const std::vector<NStatsKV>& rows, Color color,
          const std::function<std::string(const std::string& key)>& label);

std::string Avg(int32_t x10);      // "12,3"
std::string Hm(int32_t minutes);   // "10:05", "—" below 0
std::string Pct(int32_t percent);  // "—" below 0

}  // namespace QelUi::Charts
