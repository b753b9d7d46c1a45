// DeviceIds: the installation's secret id (Net::DeviceId) is one for all servers, until one of them has deleted its
// player and doesn't let that id in again. On those that he had left before he is still himself.
#pragma once
#include <string>
#include <string_view>

namespace DeviceIds {

void Keep(std::string_view server);  // for the server with this key's id, whatever becomes of it elsewhere
void Change();                       // for this one

}  // namespace DeviceIds
