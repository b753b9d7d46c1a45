// TaxiShift: how the player drives passengers through a city. Orders come one after another; he drives from
// crossing to crossing, to the passenger and then to where that one wants to go, each against the clock.
// Streets with a jam cost three times as long.
//
//     TaxiShift shift(Streets(plan.streetX, plan.streetY, size), Engine::Random());
//     shift.Steer(Streets::Up);
//     if (shift.Step(Clock::Delta()) == TaxiShift::News::Delivered) Pay(shift.Order(), shift.Late());
//
// It knows neither a screen nor money.
#pragma once
#include <string>
#include <utility>
#include <vector>

#include "Engine/Random.h"
#include "Game/Map/Streets.h"

class TaxiShift {
  public:
    using Node = Streets::Node;
    using Jam = std::pair<Node, Node>;  // the lesser crossing first
    enum class Stage { Waiting, ToPassenger, Carrying };
    enum class News { None, Ordered, Cancelled, Boarded, Delivered };
    struct Ride {
        std::string passenger;
        bool woman = false;
        float rating = 5;  // the passenger's
        Node pickup, drop;
        int32_t cells = 0;  // from one to the other
        int32_t stars = 5;  // that the driver was given in the end
    };

    TaxiShift(Streets streets, Engine::Random chance);

    void Steer(Node direction) { car_.Steer(streets_, direction); }
    void Hold(std::optional<Node> direction) { car_.Hold(direction); }
    News Step(float seconds);  // of one frame; a long one counts little, whatever held it up

    Stage Now() const { return stage_; }
    const Ride& Order() const { return order_; }  // the present or the last one
    float TimeLeft() const { return left_; }      // below 0: too late
    float TimeWhole() const { return whole_; }
    bool Late() const { return left_ < 0; }
    const std::vector<Jam>& Jams() const { return jams_; }
    int32_t JamsLaid() const { return jamsLaid_; }  // grows when they change
    const Streets& Board() const { return streets_; }
    Engine::Vec2 Place() const { return streets_.PlaceOf(car_); }

  private:
    News Arrive(Node node);
    News TakeOrder();
    void LayJams();
    Node Somewhere(Node from, int32_t distance);
    void Countdown(float seconds) { left_ = whole_ = seconds; }

    Streets streets_;
    Engine::Random chance_;
    Streets::Player car_;
    std::pair<Node, Node> road_{Node(), Node()};  // its road: a jam laid on it meanwhile doesn't stop it
    float pace_ = 1;                              // seconds for it
    Stage stage_ = Stage::Waiting;
    Ride order_;
    float wait_ = 1.5f, left_ = 0, whole_ = 1;
    std::vector<Jam> jams_;
    float jamsFor_ = 0;
    int32_t jamsLaid_ = 0;
};
