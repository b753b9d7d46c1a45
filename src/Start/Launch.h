// Launch: starts the game the same way for a player, a script and a test.
#pragma once
#include <string>
#include <vector>

#include "Engine/App.h"

struct Launch {
    std::string data;       // folder of the player's record; another folder is another player
    std::string server;     // address of the game server; "" = the last one
    std::string serverKey;  // file with its public key (the local server writes one)
    std::string photos;     // addresses of the picture service, see PhotoSource; "" = those of the settings
    bool online = false;    // goes to the server; with an address it always does. Else the game plays alone
    Engine::App::Options engine;
    bool player = false;  // registers one when the folder has none
    bool intro = false;   // begins with the studio's film

    // Takes --data, --server, --server-key, --photos, --size, --safe-top, --safe-bottom and --headless out of the
    // arguments. What it does not know stays; a value that makes no sense ends the program with a message.
    static Launch From(std::vector<std::string>& arguments);
    bool Start();  // the engine and the phone
};
