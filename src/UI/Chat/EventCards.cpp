#include "Engine/Strings.h"
#include "UI/Chat/TgChat.h"

namespace TgChat {

// What a card says, in one line
static void Line(const NMsg& m) {
    std::vector<std::string> parts;
    for (auto& part : {m.cp, m.ct, m.text})
        if (!part.empty()) parts.push_back(part);
    Pill(Engine::Strings::Join(parts, " · "), 12, U::Wt::Medium, 300);
}

void FxCard(const std::shared_ptr<NMsg>& m) { Line(*m); }
void CaseCard(const std::shared_ptr<NMsg>& m) { Line(*m); }
void WarCard(const std::shared_ptr<NMsg>& m) {
    Pill(m->ct + (m->cs.empty() ? "" : "\n" + m->cs), 12, U::Wt::Medium, 300);
}

}  // namespace TgChat
