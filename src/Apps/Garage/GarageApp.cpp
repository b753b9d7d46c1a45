/*
 * Holds what the pages of the garage share: colours, the choices made for the bays, bay names and
 * the striped strip. Build passes the selected tab on to its page, with the bays as the fallback.
 * The badge shows a counter of the game state, which Seen sets back to zero.
 */
#include "Apps/Garage/GarageApp.h"

#include "Core/Art.h"
#include "Game/Fmt.h"
#include "Game/Model.h"

using namespace Engine;

const Theme GarageApp::th = ::Theme::Make("#F5B301", "#3A2C08", "#0E0B05", "#0B0A08", "#171511");
const Color GarageApp::Amber = U::Hex("#F5B301");
const Color GarageApp::Green = Signal::Green;
const Color GarageApp::Red = Signal::Red;

Game::OfPlayer<GarageApp::Choice> GarageApp::choice;

int GarageApp::Badge() const { return Game::S->unseenGarage; }
void GarageApp::Seen() { Game::S->unseenGarage = 0; }

void GarageApp::Build(Ui& ui) {
    if (Tab == 2) return RegionsTab(ui);
    if (Tab == 1) return Workshop(ui);
    Bays(ui);
}

void GarageApp::Hazard(ObjectArg parent, float h) {
    auto stripes = Art::Painted("garage.hazard", 256, 24, [](Painter& p) {
        p.Clear(Painter::Hex("#F5B301"));
        // Starts a step left of the picture and runs past its right edge: each stripe leans 24
        // across, so the corners would stay bare otherwise.
        for (float x = -24; x <= 264; x += 24) p.Line(x, 0, x + 24, 24, 8, Painter::Hex("#111111"));
    });
    U::LE(U::Sprite(parent, stripes, {}, "Hazard", false), h);
}

std::string GarageApp::BayName(int32_t n) { return "P" + Fmt::Digits(n, 2); }
