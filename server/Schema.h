// Schema: the server's tables. A feature adds its own at the end; a table that has been released only ever
// grows.
#pragma once
#include "server/Database.h"

namespace Server {

void CreateTables(Database& db);

}  // namespace Server
