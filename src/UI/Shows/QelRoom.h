// QelRoom: the private talk with the administration that a player cannot leave before he is released. His phone
// opens it when he is summoned, and again whenever something else has taken its place.
#pragma once

namespace QelRoom {

bool Active();  // he is held there
void Install();

}  // namespace QelRoom
