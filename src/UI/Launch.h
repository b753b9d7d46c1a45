// Launch: starts the game the same way for a player, a script and a test.
#pragma once
#include <string>
#include <vector>

#include "Engine/App.h"

struct Launch {
    std::string data;    // folder of the player's record; another folder is another player
    std::string server;  // address of the game server; "" = the one of the settings
    Engine::App::Options engine;
    bool player = false;  // registers one when the folder has none

    // Takes --data, --server, --size, --safe-top, --safe-bottom and --headless out of the arguments.
    // What it does not know stays; a value that makes no sense ends the program with a message.
    static Launch From(std::vector<std::string>& arguments);
    bool Start();  // the engine and the phone
};
