// Winding the odometer back, as far as the slider says.
#include <algorithm>
#include <cmath>

#include "Apps/Garage/GarageApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/Odometer.h"
#include "Game/Fmt.h"
#include "Game/Trade/Buyers.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

// The state that the rows, the slider and the button of one sheet share. `min` and `max` are fixed
// when it opens; `k` at 0 means the smallest cut, at 1 the way down to `min`.
struct Winding {
    std::shared_ptr<Car> car;
    int32_t min = 0, max = 0;
    float k = 0.5f;  // the slider

    int32_t Target() const {  // whole thousands
        const auto low = static_cast<float>(min), high = static_cast<float>(max);
        // With min 50 000, max 120 400 and k 0.5 this is 85 200 / 1000, rounded to 85, so the
        // target is 85 000.
        const float thousands = std::nearbyint(((low - high) * Clamp01(k) + high) / 1000);
        // At least 1000 comes off: at k 0 the same car gets 119 400, not 120 000. The inner max
        // keeps the upper bound from falling below `min` when less than 1000 can be cut, as
        // std::clamp needs ordered bounds.
        return std::clamp(static_cast<int32_t>(thousands) * 1000, min, std::max(min, max - 1000));
    }
    double Paid(double odoK) const {  // by buyers
        // The limit holds before and after the winding, so a car that reaches it already shows no
        // premium.
        return std::min(static_cast<double>(Game::Buyers::Limit(*car)),
                        odoK * static_cast<double>(Game::Value(*car)));
    }
    std::string Premium() const {  // they may pay that already, if it was wound back before
        const double now = Paid(Game::OdoK(*car)), then = Paid(Game::OdoKAfter(*car, Target()));
        // From 800 000 to 900 000 is 12.5%. A present price of 0 gives 0 instead of a division by
        // zero.
        return "до +" + Fmt::UpTo(now > 0 ? (then / now - 1) * 100 : 0, 1) + "%";
    }
};

void Wind(const Winding& winding, const Action& close) {
    const int32_t target = winding.Target();
    auto why = Game::Rollback(*winding.car, target);
    // After a refusal the sheet stays open with the slider as it was, and Res gets the reason.
    if (why.empty()) {
        Sfx::Win();
        close();
    }
    Phone::I->Res(why, "Пробег скручен: теперь " + Fmt::Km(target));
}

}  // namespace

void GarageApp::MileageSheet(int32_t id) {
    auto car = Game::CarById(id);
    if (!car) return;
    // Made outside the builder, so the slider's position outlasts a rebuild of the sheet.
    auto w = std::make_shared<Winding>(Winding{car, Game::RollbackMin(*car), car->mileage});
    Phone::I->Sheet("Скрутка пробега", [w](Ui& ui) {
        const Color yellow = Signal::Amber;
        Ui card = ui.In(ui.Card());
        card.W(Game::CarName(*w->car), 16, U::Wt::SemiBold, White);
        card.KV("Сейчас на одометре", Fmt::Km(w->car->mileage));
        if (Game::Rolled(*w->car)) card.KV("Уже скручено", Fmt::Km(w->car->odoCut), Red);
        // This row and the next two take functions, not finished text, because their values depend
        // on the slider.
        card.KVLive("Станет", [w] { return Fmt::Km(w->Target()); }, Green);
        card.KVLive(
            "Стоимость работы", [w] { return Fmt::Rub(Game::RollbackPrice(*w->car, w->Target())); }, yellow);
        card.KVLive("Покупатели ReruDuvoа дадут", [w] { return w->Premium(); }, Green);

        ui.W("Сколько скрутить", 13, U::Wt::SemiBold, White);
        ui.Slider(w->k, [w](float k) { w->k = k; });
        ui.Sub(
            "Чем дороже машина и чем больше скручиваете, тем дороже работа: 0,5–2,5% её стоимости, не меньше "
            "5 000 ₽. За «свежий» пробег покупатели на ReruDuvoе платят больше, но каждый пятый пробивает "
            "историю и сбивает 10% цены. Розыск +3%.",
            12);
        ui.Button("Скрутить", [w, close = ui.Close] { Wind(*w, close); },
                  {.icon = Ic::History, .h = 48, .textSize = 16});
    });
}
