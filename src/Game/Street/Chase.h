// Chase: the flight from the police through the streets of a city. The player drives from crossing to
// crossing and is free when the time has run out, or once he has hidden long enough in a yard that no patrol
// is near.
//
//     Chase chase(plan.streetX, plan.streetY, Chase::RulesFor(heat, tools), Engine::Random());
//     chase.Steer({0, 1});                  // north, at once or at the next crossing
//     chase.Step(Clock::Delta());           // then look at Player(), Patrols(), Now()
//
// It knows no screen. Places are units of a map of MapSize, its lower left corner the origin.
#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "Engine/Random.h"
#include "Engine/Types.h"
#include "Game/Map/Streets.h"

class Chase {
  public:
    using Vec2 = Engine::Vec2;
    static constexpr Vec2 MapSize{406, 426.3f};

    struct Rules {
        float seconds = 0;     // to hold out
        float patrolStep = 0;  // seconds that a patrol needs from crossing to crossing
        int32_t patrols = 1;
    };
    // The more the police care, the harder; some tools help. A number of `ease` makes it the flight of a
    // taxi.
    static Rules RulesFor(float heat, const std::vector<int32_t>& crimeTools, std::optional<float> ease = {});

    using Node = Streets::Node;
    static constexpr Node Up = Streets::Up, Down = Streets::Down, Left = Streets::Left,
                          Right = Streets::Right;

    Chase(std::span<const float> xs, std::span<const float> ys, Rules rules, Engine::Random chance);

    void Steer(Node direction);                // the last one given on the way is taken at the next crossing
    void Hold(std::optional<Node> direction);  // goes on that way while no other turn is given
    void Step(float seconds);                  // of one frame; a long one counts little, whatever held it up

    enum class State { Countdown, Running, Hiding, Escaped, Caught };
    State Now() const { return state_; }
    bool Over() const { return state_ >= State::Escaped; }
    float Delay() const { return delay_; }  // until the start
    float TimeLeft() const;                 // to hold out
    float HidingLeft() const;
    const Rules& Terms() const { return rules_; }

    Vec2 PlaceOf(Node node) const { return streets_.PlaceOf(node); }
    Vec2 Player() const { return streets_.PlaceOf(player_); }
    std::vector<Vec2> Patrols() const;
    const std::vector<Node>& Hideouts() const { return hideouts_; }

  private:
    struct Patrol : Streets::Car {
        float wait = 0;  // before it decides where to go
    };
    void DrivePatrol(Patrol& patrol, float seconds);
    Node NextFor(const Patrol& patrol);
    void Judge(float seconds);
    bool Hidden() const;

    Streets streets_;
    Rules rules_;
    Engine::Random chance_;
    State state_ = State::Countdown;
    float delay_ = 1.4f, elapsed_ = 0, hidden_ = 0;
    Streets::Player player_;
    std::vector<Patrol> patrols_;
    std::vector<Node> hideouts_;
};
