// What the files of this folder hand to StaffFeature.cpp.
#pragma once
#include "server/Features.h"
#include "server/Staff/Staff.h"

namespace Server {

std::vector<Order> StaffOrders();       // what the shell may tell the server (Orders.cpp)
void AddRequestRoutes(Routes& routes);  // reports of problems, complaints from the chat

namespace Staff {

std::vector<Order> SignInOrders();
void AddSignInRoutes(Routes& routes);
void AddTicketRoutes(Routes& routes);  // what players write to the staff, and to each other in the forum

// The staff's own
void AddTicketDesk(Desk& desk);
void AddPlayerListRoutes(Desk& desk);

}  // namespace Staff
}  // namespace Server
