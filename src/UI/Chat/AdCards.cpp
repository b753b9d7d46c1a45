#include "UI/Chat/TgChat.h"

void TgChat::AdCard(const std::shared_ptr<NMsg>& m) {
    Pill(m->ct + (m->cs.empty() ? "" : "\n" + m->cs), 12, U::Wt::Medium, 300);
}
