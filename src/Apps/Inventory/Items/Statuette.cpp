/*
 * Builds a figure on a round plinth, holding a car over its head, from fixed numbers in one
 * coordinate system that runs from y = -1 to about 1.22. BuildStatuette makes one Statue, which
 * registers three materials, and then has each part add its shapes to the same SolidModel. The
 * parts are not welded: they reach into each other, so moving one means checking its neighbours.
 * They also share the model's current layer. A part that raises it sets it back to 0, because the
 * next one counts on that.
 */
#include "Apps/Inventory/Items/Statuette.h"

#include <cmath>
#include <numbers>

using namespace Engine;

namespace {

constexpr Color GoldC{1, 0.77, 0.34}, SatinC{0.86, 0.62, 0.26}, BlackC{0.035, 0.035, 0.042};
constexpr float Pi = std::numbers::pi_v<float>;
// Multiplied into x, this mirrors a part to the other side; the car uses it along z as well.
constexpr float Sides[] = {-1, 1};

struct Statue {
    SolidModel& m;
    // Members are initialised in the order they are declared, so m has to stay above the materials
    // that are made through it.
    const uint8_t gold = m.AddMat(Surface::Metal, GoldC), satin = m.AddMat(Surface::Satin, SatinC),
                  black = m.AddMat(Surface::Marble, BlackC);

    void Plinth() {
        m.Lathe({.prof = {{0.7, -1}, {0.7, -0.935}}, .seg = 48, .capBottom = true}, black);
        m.Lathe({.prof = {{0.7, -0.935}, {0.692, -0.921}, {0.675, -0.913}, {0.6, -0.91}}, .seg = 48}, black);
        m.Lathe({.prof = {{0.578, -0.91}, {0.566, -0.76}, {0.556, -0.62}}, .seg = 48}, black);
        // The profile runs in to radius 0, which closes the top without a cap.
        m.Lathe({.prof = {{0.596, -0.606},
                          {0.618, -0.593},
                          {0.623, -0.573},
                          {0.606, -0.557},
                          {0.56, -0.551},
                          {0, -0.55}},
                 .seg = 48},
                black);
        m.Layer = 1;
        // Covers the step where the foot ends at radius 0.6 and the column starts at 0.578: the
        // ring reaches from 0.572 to 0.604.
        m.Torus({0, -0.904, 0}, {0, 1, 0}, 0.588, 0.016, 0.016, 48, 8, gold);
        m.Torus({0, -0.577, 0}, {0, 1, 0}, 0.6175, 0.0145, 0.0145, 48, 8, gold);
        constexpr float front = 1.5f * Pi, half = 0.42f;  // of the band that carries the plaque
        // PlaquePos in the header depends on this profile. Its height -0.768 is halfway between
        // -0.824 and -0.712, where the radius is halfway between 0.585 and 0.583, thus 0.584.
        // Change them together.
        m.Lathe({.prof = {{0.572, -0.832}, {0.585, -0.824}, {0.583, -0.712}, {0.569, -0.704}},
                 .seg = 16,
                 .a0 = front - half,
                 .a1 = front + half},
                satin);
        m.Layer = 0;
    }

    void Legs() {
        for (float s : Sides) {
            // The sole lies at -0.522 - 0.03 = -0.552, just below the plinth's top at -0.55, so
            // that no gap shows under the foot.
            m.Super({0.074f * s, -0.522, -0.03}, {0.05, 0.03, 0.1}, 3, 2.6, {}, 20, 10, satin);
            // Sweep takes one radius for each point of the path, here eight of both. The upper end
            // disappears in the hips.
            m.Sweep({{0.074f * s, -0.5, 0.002},
                     {0.076f * s, -0.42, 0.01},
                     {0.079f * s, -0.33, 0.014},
                     {0.082f * s, -0.22, 0.006},
                     {0.085f * s, -0.16, 0},
                     {0.089f * s, -0.05, 0},
                     {0.093f * s, 0.06, -0.002},
                     {0.096f * s, 0.15, 0}},
                    {0.029, 0.039, 0.049, 0.041, 0.045, 0.062, 0.071, 0.05}, 16, gold);
        }
    }

    void Body() {
        // The hips reach down to 0.047, below the hem at 0.072, and so fill the space between the
        // legs.
        m.Ellipsoid({0, 0.135, 0}, {0.155, 0.088, 0.088}, 18, 10, gold);
        m.Loft({{{0, 0.072, 0}, {0.168, 0.1}, 2.4},  // a jacket, with its hem over the legs
                {{0, 0.078, 0}, {0.174, 0.106}, 2.4},
                {{0, 0.1, 0}, {0.171, 0.104}, 2.4},
                {{0, 0.18, 0.002}, {0.154, 0.094}, 2.4},
                {{0, 0.26, 0.004}, {0.143, 0.089}, 2.4},
                {{0, 0.33, 0.004}, {0.141, 0.089}, 2.5},
                {{0, 0.4, 0}, {0.156, 0.095}, 2.6},
                {{0, 0.47, -0.006}, {0.179, 0.104}, 2.8},
                {{0, 0.53, -0.004}, {0.199, 0.104}, 3},
                {{0, 0.575, -0.002}, {0.201, 0.095}, 3},
                {{0, 0.605, 0}, {0.168, 0.081}, 2.6},
                {{0, 0.628, 0}, {0.098, 0.06}, 2.2}},
               26, gold);
        m.Layer = 1;
        // A band about 0.006 wider than the jacket. Its first and last rows come back to within
        // 0.002 of the cloth, so it goes without caps.
        m.Loft({{{0, 0.196, 0.002}, {0.151, 0.093}, 2.4},
                {{0, 0.202, 0.002}, {0.157, 0.097}, 2.4},
                {{0, 0.228, 0.003}, {0.154, 0.096}, 2.4},
                {{0, 0.234, 0.003}, {0.148, 0.092}, 2.4}},
               26, satin, false);
        m.Super({0, 0.215, -0.097}, {0.022, 0.017, 0.006}, 3, 3, {}, 12, 6, gold);
        m.Layer = 0;
    }

    void Head() {
        m.Tube({0, 0.6, -0.004}, {0, 0.7, 0.004}, 0.044, 0.04, 12, gold);
        m.Ellipsoid({0, 0.778, 0.002}, {0.068, 0.086, 0.076}, 20, 12, gold);
        m.Super({0, 0.728, -0.016}, {0.054, 0.04, 0.056}, 2.6, 2.4, {}, 16, 8, gold);
        Points cap;
        // A quarter of an ellipse in steps of 15 degrees, from the brim at radius 0.077 up to the
        // crown, where the radius is practically 0.
        for (int j = 0; j <= 6; j++)
            cap.push_back({0.077f * std::cos(float(j) * Pi / 12), 0.084f * std::sin(float(j) * Pi / 12)});
        m.Lathe({.c = {0, 0.79, 0.004}, .prof = cap, .seg = 20, .zs = 1.06, .capBottom = true}, satin);
        m.Super({0, 0.792, -0.092}, {0.064, 0.007, 0.05}, 2.5, 2.6, Turn::AboutX(-10), 18, 8, satin);
    }

    void Arms() {
        for (float s : Sides) {
            m.Ellipsoid({0.19f * s, 0.562, 0}, {0.068, 0.062, 0.064}, 14, 8, gold);
            m.Sweep({{0.19f * s, 0.56, 0},
                     {0.215f * s, 0.625, -0.005},
                     {0.243f * s, 0.7, -0.012},
                     {0.258f * s, 0.765, -0.016},
                     {0.252f * s, 0.83, -0.016},
                     {0.234f * s, 0.9, -0.012},
                     {0.218f * s, 0.955, -0.01}},
                    {0.056, 0.052, 0.045, 0.039, 0.041, 0.035, 0.029}, 14, gold);
            // The hand's top is at 0.99 + 0.047 = 1.037, a little above the car's underside at
            // 1.032, so the car rests in it.
            m.Ellipsoid({0.212f * s, 0.99, -0.008}, {0.036, 0.047, 0.042}, 12, 8, gold);
        }
    }

    void Car() {  // its front is at +x
        m.Loft({{{0, 1.032, 0}, {0.39, 0.1375}, 5},
                {{0, 1.042, 0}, {0.40625, 0.15125}, 5.5},
                {{0, 1.08575, 0}, {0.4125, 0.15625}, 6},
                {{0, 1.122, 0}, {0.4075, 0.15375}, 5.5},
                {{0, 1.13325, 0}, {0.3875, 0.14125}, 5}},
               40, gold);
        m.Layer = 1;
        // Needs no caps: the lower end is sunk into the body, whose top is at 1.13325, and the
        // upper end at 1.20575 is inside the roof, which begins at 1.197.
        m.Loft({{{-0.025, 1.1245, 0}, {0.22, 0.13125}, 3.2},
                {{-0.0325, 1.16075, 0}, {0.1875, 0.12375}, 3.2},
                {{-0.03875, 1.192, 0}, {0.1475, 0.11375}, 3},
                {{-0.04125, 1.20575, 0}, {0.125, 0.1075}, 3}},
               32, black, false);
        m.Super({-0.04125, 1.21075, 0}, {0.1325, 0.01375, 0.1125}, 2.2, 3.4, {}, 26, 8, gold);
        for (float s : Sides)
            for (float t : Sides)
                m.Torus({0.25625f * s, 1.0395, 0.145f * t}, {0, 0, 1}, 0.04125, 0.02625, 0.025, 22, 8, satin);
        for (float t : Sides) {
            m.Ellipsoid({0.4025, 1.102, 0.1f * t}, {0.01, 0.01625, 0.0325}, 10, 6, satin);
            m.Ellipsoid({-0.3975, 1.1045, 0.1075f * t}, {0.00875, 0.01375, 0.0275}, 10, 6, satin);
        }
        m.Super({0.4125, 1.077, 0}, {0.0075, 0.0175, 0.0625}, 3, 4, {}, 12, 6, satin);
        // These lie on the wheels, which are on layer 1 themselves.
        m.Layer = 2;
        for (float s : Sides)
            for (float t : Sides)
                m.Ellipsoid({0.25625f * s, 1.0395, 0.17125f * t}, {0.03125, 0.03125, 0.0075}, 14, 6, gold);
        m.Layer = 0;
    }
};

}  // namespace

void BuildStatuette(SolidModel& m) {
    m.LayerLift = 0;  // it is round: nothing on it sinks in
    // Creating it already adds the materials to m. The parts expect m.Layer to be 0 here, since
    // the plinth starts without setting it.
    Statue statue{m};
    statue.Plinth();
    statue.Legs();
    statue.Body();
    statue.Head();
    statue.Arms();
    statue.Car();
}
