// Deeds: what the staff asks the server to do. Each is a ServerAction of its own, so that others run beside it.
//
//     QelUi::Do<NNoteRes>("/api/qel/admin/rename", request, [](auto& reply) { Shown(*reply); });
#pragma once
#include <map>
#include <string>
#include <utility>

#include "Game/OfPlayer.h"
#include "UI/Online/ServerAction.h"

namespace QelUi {

template <class T = NRes, class Body>
void Do(const std::string& route, const Body& body, typename ServerAction<T>::Told done,
        const AskTerms& terms = {}) {
    static Game::OfPlayer<std::map<std::string, ServerAction<T>>> deeds;  // a repeated one finds itself
    const auto what = route + "\n" + (terms.same.empty() ? Engine::Json::Write(body) : terms.same);
    (*deeds)[what].Ask(route, body, std::move(done), terms);
}

}  // namespace QelUi
