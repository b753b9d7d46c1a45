// OnLineBack: for what lives by live events. Those that come while the line is down are heard by nobody, so
// the server is asked again when it is back, and now and then when it never comes. A login tells all by itself.
//
//     OnLineBack([] { Net::RefreshMe(); });
#pragma once
#include <functional>
#include <memory>
#include <utility>

#include "Net/Link/Events.h"
#include "Net/Link/Session.h"

inline void OnLineBack(std::function<void()> look) {
    auto missed = std::make_shared<bool>(false);
    Net::On("_down", [missed](auto&) { *missed = true; });
    Net::LoggedIn.Add([missed] { *missed = false; });
    Net::On("_unheard", [look](auto&) { look(); });
    Net::On("_up", [missed, look = std::move(look)](auto&) {
        if (std::exchange(*missed, false)) look();
    });
}
