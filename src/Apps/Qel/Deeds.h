// Deeds: what the staff asks the server to do, each of them once.
//
//     QelUi::Do<NNoteRes>("/api/qel/admin/rename", request, [](auto& reply) { Shown(*reply); });
//
// The function runs when the server has said yes; a refusal is told by itself. One that equals another still
// under way is not sent. When an answer got lost, the same deed within ten minutes goes out under the same
// number, so that the server does it once; others may run beside it.
//
// Two are equal when route and body are. Where less decides (a reason does not make another ban), `same` says
// what:
//
//     QelUi::Do<NStaffPlayerRes>(route, request, done, {.same = "ban 7 1440"});
//
// The server keeps the answers of numbered deeds. What answers with a password or a code is `secret`: it goes
// without a number, and after an unknown outcome the staff has to look first.
#pragma once
#include <functional>
#include <string>
#include <type_traits>

#include "Net/Link/Net.h"

namespace QelUi {

struct DeedTerms {
    std::string same = {};
    bool secret = false;
};

void DoAny(Net::RawRequest request, const DeedTerms& terms);
bool Doing();  // anything just now, for buttons that wait

template <class T = NRes, class Body>
void Do(const std::string& route, const Body& body,
        std::type_identity_t<std::function<void(const Net::Reply<T>& reply)>> done,
        const DeedTerms& terms = {}) {
    auto request = Net::MakeRequest<T>("POST", route, [done = std::move(done)](Net::Reply<T> reply) {
        if (reply->ok && done) done(reply);
    });
    request.body = Engine::Json::Write(body);
    request.hasBody = true;
    DoAny(std::move(request), terms);
}

}  // namespace QelUi
