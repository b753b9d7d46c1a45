// A login by password, as the form of the game sends it: how an account comes to a new phone.
#pragma once
#include "Net/Link/Link.h"
#include "Net/Link/Sec.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudSwitch.h"

inline void LogInByPassword(const std::string& login, const std::string& password,
                            CloudSave::Done done = {}) {
    CloudSwitch::Trying();
    const NLoginReq request{login, password, Net::DeviceId(), Net::Hw(), Net::Drm(), Sec::NewKey()};
    Net::Post<NMeRes>("/api/auth/login", request, [done](auto reply) {
        auto tell = [done](const std::string& error) { done ? done(error) : void(); };
        if (reply->ok) return CloudSwitch::Enter(*reply, {}, tell);
        CloudSwitch::Failed(reply->word != NRes::Word::Nobody);
        tell(reply->error);
    });
}
