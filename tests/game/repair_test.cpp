/*
 * Feeds old or damaged records to FixNulls and checks what they become: missing fields filled,
 * businesses turned into companies, values brought into range, cars moved to other models. Most
 * tests parse a short JSON text into S and repair it at once; the last two change cars in a living
 * record and call FixNulls themselves. Model rows made from designs join the shared table, so
 * their number is compared too.
 */
#include "Game/Save/Repair.h"

#include "Engine/Json.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "world.h"

using namespace Game;

namespace {

class RepairTest : public World {
  protected:
    static void Load(const std::string& json) {
        S = std::make_unique<GameState>(*Engine::Json::Read<GameState>(json));
        FixNulls();
    }
};

TEST_F(RepairTest, OldRecordsGainTodaysLayout) {
    // The null among the cars is dropped, the car without a region gets the player's, and nextId
    // goes one past the highest id, 57.
    Load(R"({"version":1,"registered":true,"region":5,"cars":[{"id":57,"rides":null},null],"notes":null})");
    EXPECT_EQ(S->version, 4);
    EXPECT_EQ(S->location, -1);
    EXPECT_EQ(S->travelCar, -1);
    EXPECT_EQ(S->crime, -1);
    ASSERT_EQ(S->cars.size(), 1u);
    EXPECT_EQ(S->cars[0]->region, 5);
    EXPECT_EQ(S->nextId, 58);
}

TEST_F(RepairTest, OldBusinessesBecomeCompanies) {
    // The form follows from what the player had: state 2 gives 1, state 3 gives 2, a depot gives
    // 3. A record already at version 4 is left alone, depot or not.
    struct {
        const char* json;
        int form;
        const char* name;
    } const records[] = {
        {R"({"version":3,"lastName":"Орлов","cars":[{"id":1}]})", 0, ""},
        {R"({"version":3,"lastName":"Орлов","cars":[{"id":1,"state":2}]})", 1, "Самозанятый Орлов"},
        {R"({"version":3,"lastName":"Орлов","cars":[{"id":1,"state":3}]})", 2, "ИП Орлов"},
        {R"({"version":3,"lastName":"Орлов","depots":[0]})", 3, "ООО «Орлов-Diza»"},
        {R"({"version":3,"lastName":"Орлов","bizName":"Своя","cars":[{"id":1,"state":3}]})", 2, "Своя"},
        {R"({"version":4,"lastName":"Орлов","depots":[0]})", 0, ""},
    };
    for (auto& record : records) {
        SCOPED_TRACE(record.json);
        Load(record.json);
        EXPECT_EQ(S->bizForm, record.form);
        EXPECT_EQ(S->bizName, record.name);
        // A new company gets a number of 12 digits together with its name; one that already had a
        // name gets none.
        EXPECT_EQ(S->bizInn.size(), record.form && S->bizName != "Своя" ? 12u : 0u);
    }
}

TEST_F(RepairTest, ValuesThatTodaysRulesRefuse) {
    // The cars held by the net are JSON texts inside the record, and their ids count as well: 70
    // moves nextId from 12 to 71. A text that is cut short or empty is passed over.
    Load(R"({"level":350,"brightness":0.01,"driverRating":0,"nextId":12,
             "cars":[{"id":3,"state":1,"busyWhat":"ZuzovIZ: смена","busyUntil":9}],
             "netHeld":[{"car":"{\"id\":70}"},{"car":"{\"id\":9"},{"car":""}]})");
    EXPECT_EQ(S->level, 300);
    EXPECT_EQ(S->xp, Data::XpForLevel(300));
    EXPECT_EQ(S->brightness, 1);
    EXPECT_FLOAT_EQ(S->driverRating, 4.8f);
    EXPECT_EQ(S->cars[0]->state, CarState::Idle);
    EXPECT_EQ(S->nextId, 71);

    // Repairing a repaired record must change nothing.
    const auto repaired = Engine::Json::Write(*S);
    FixNulls();
    EXPECT_EQ(Engine::Json::Write(*S), repaired);
}

TEST_F(RepairTest, GoldCarsMoveToTheirGoldModels) {
    auto gold = AddCar(ModelByName("Toyota Camry")), plain = AddCar(ModelByName("Toyota Camry"));
    // Only this text in the defects tells the gold car from the plain one of the same model.
    gold->defects = "Gold Edition: эксклюзивная комплектация";
    FixNulls();
    EXPECT_TRUE(Data::IsGold(gold->model));
    EXPECT_EQ(M(*gold).name, "Toyota Camry Gold Edition");
    EXPECT_FALSE(Data::IsGold(plain->model));
}

TEST_F(RepairTest, PlayersDesignsBecomeModels) {
    const std::string key = "B7M12|6|3|800|45000000|2026|2.90|340|88|Заря|Молния";
    auto car = AddCar();
    car->cm = key;
    FixNulls();
    EXPECT_EQ(M(*car).name, "Заря Молния");
    EXPECT_EQ(M(*car).hp, 800);
    // Counted once the design is in the table: asking for the same key again must find its row,
    // and a broken key must give the fallback, 5, without adding one.
    const auto models = Data::Cars().size();
    EXPECT_EQ(CustomCars::Index(key), car->model);
    for (auto broken :
         {"", "B8M1", "B8M1|x|3|800|45|2026|2.9|340|88|a|b", "B8M1|6|3|800|45|2026|fast|340|88|a|b"})
        EXPECT_EQ(CustomCars::ModelFor(broken, 5), 5) << broken;
    EXPECT_EQ(CustomCars::ModelFor("", car->model), -1) << "another program's row of some design";
    EXPECT_EQ(Data::Cars().size(), models);

    // A maker's name is shown as typed, everywhere.
    const auto tagged = CustomCars::Index("B9M1|6|3|800|45000000|2026|2.90|340|88|<b>Заря|Молния");
    EXPECT_EQ(Data::Cars()[static_cast<size_t>(tagged)].name.find("<b>"), std::string::npos);
}

}  // namespace
