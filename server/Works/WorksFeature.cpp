// Works: businesses that players own and others work in.
#include "Net/Wire/WireWorks.h"
#include "server/Exchange/Exchange.h"
#include "server/Features.h"

namespace Server {

static void AddWorkRoutes(Routes& routes) {
    // Before a company closes, its owner's businesses are sold. He may ask again when the answer was lost: then
    // none is left, and the answer is the same yes. This server keeps no businesses yet: nobody has any to sell.
    routes.Post<NWorkReq, NWorksRes>("/api/works/liquidate", [](Call& call, const NWorkReq&, NWorksRes&) {
        if (ManagesCompany(call, call.me))
            throw Refuse("Вы управляете компанией на бирже — сначала ликвидируйте её или продайте контроль");
    });
}

Feature WorksFeature() { return {.routes = {AddWorkRoutes}}; }

}  // namespace Server
