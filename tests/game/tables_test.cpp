// The tables are saved and sent by row number, and many of their values are somebody's estimate: these tests
// hold the totals, the ranges and the links between tables that everything else relies on.
#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <set>

#include "Core/Painter.h"
#include "Game/Money/Econ.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"

using Counts = std::map<int32_t, int32_t>;

// How often each value of a field occurs.
template <class Table, class Field>
static Counts Count(const Table& table, Field field) {
    // A value that does not occur gets no entry, so comparing whole maps also catches a value that
    // should not be there.
    Counts counts;
    for (auto& row : table) counts[row.*field]++;
    return counts;
}

// The smallest and the largest value of a field.
template <class Row, class T>
static std::pair<double, double> Span(const std::vector<const Row*>& rows, T Row::* field) {
    // The list must not be empty, because both results are dereferenced below.
    auto [low, high] =
        std::minmax_element(rows.begin(), rows.end(), [&](auto a, auto b) { return a->*field < b->*field; });
    // Turning the values into double lets one type hold prices, power and spawn. A float is
    // widened exactly, so expected values must be written as floats too: 0.45f and not 0.45.
    return {(*low)->*field, (*high)->*field};
}

// Without the players' designs, which other tests may have added.
static std::vector<CarModel> BuiltInCars() {
    // Returns copies in table order. Their positions equal the row numbers, because designs are
    // added behind the built-in rows.
    std::vector<CarModel> cars;
    for (auto& car : Data::Cars())
        if (!car.custom) cars.push_back(car);
    return cars;
}

// Gives the first row with this name, or -1 if there is none; check that before using it as an
// index.
static int32_t RowNamed(const std::string& name) {
    for (int32_t i = 0; auto& car : Data::Cars()) {
        if (car.name == name) return i;
        i++;
    }
    return -1;
}

TEST(Tables, Regions) {
    auto& regions = Data::Regions();
    // These sizes are asserted because the loop below uses one row number for all three tables.
    ASSERT_EQ(regions.size(), 128u);
    ASSERT_EQ(Data::PropCoef().size(), 128u);
    ASSERT_EQ(Data::RegGeo().size(), 128u);
    // The counts add up to the 128 rows.
    EXPECT_EQ(Count(regions, &Region::bias), (Counts{{0, 38}, {1, 35}, {2, 30}, {3, 10}, {4, 15}}));

    // Several cities can share a region name. The first city fixes the region's codes, and the
    // first region seen with a code owns it; later rows are compared with these.
    std::map<std::string, std::vector<std::string>> codes;
    std::map<std::string, std::string> owner;
    std::set<std::string> cities;
    for (size_t i = 0; i < regions.size(); i++) {
        auto& r = regions[i];
        SCOPED_TRACE(r.city);
        EXPECT_TRUE(cities.insert(r.city).second);
        EXPECT_TRUE(r.coef >= 0.86f && r.coef <= 1.12f);
        EXPECT_TRUE(r.osago >= 0.8f && r.osago <= 1.8f);
        EXPECT_TRUE(Data::PropCoef()[i] >= 0.12f && Data::PropCoef()[i] <= 1);
        auto [longitude, latitude] = Data::RegGeo()[i];
        EXPECT_TRUE(longitude >= 20.5f && longitude <= 177.51f && latitude >= 42.06f && latitude <= 69.35f);
        EXPECT_FALSE(r.codes.empty());
        EXPECT_EQ(codes.emplace(r.name, r.codes).first->second, r.codes);  // one region, one list of codes
        // emplace keeps the first owner, so a code that turns up under a second region shows as a
        // mismatch.
        for (auto& code : r.codes) EXPECT_EQ(owner.emplace(code, r.name).first->second, r.name) << code;
    }

    // An index outside 0 to 127 still has to give a row.
    EXPECT_EQ(Data::At(regions, -1).city, "Москва");
    EXPECT_EQ(Data::At(regions, 128).city, "Люберцы");
    EXPECT_EQ(regions[105].codes, (Data::Texts{"05"}));
    std::set<float> krasnoyarsk;
    for (auto& r : regions)
        if (r.name == "Красноярский край") krasnoyarsk.insert(r.coef);
    // The coefficient belongs to the city and not to the region: cities of this one region have
    // four different values.
    EXPECT_EQ(krasnoyarsk.size(), 4u);
}

TEST(Tables, CarsOfEachClass) {
    struct Expected {
        size_t count;
        std::pair<double, double> p0, p1, hp, spawn;
    };
    // One line for each class from 0 to 3, with the number of rows and then the lowest and highest
    // value of each field. The counts add up to 183: the 202 rows with excl 0 less the 19
    // commercial ones.
    const Expected classes[] = {
        {59, {20e3, 1.35e6}, {60e3, 2e6}, {12, 131}, {0.45f, 2.8f}},
        {52, {120e3, 2.7e6}, {320e3, 4.5e6}, {36, 280}, {0.25f, 1.5f}},
        {29, {420e3, 3.3e6}, {1.05e6, 8e6}, {68, 517}, {0.08f, 1.4f}},
        {43, {850e3, 36e6}, {2.7e6, 60e6}, {91, 720}, {0.02f, 0.6f}},
    };
    // The rows collected below point into this copy, so it must stay unchanged while they are
    // used.
    auto cars = BuiltInCars();
    for (int32_t cls = 0; cls < 4; cls++) {
        SCOPED_TRACE(cls);
        std::vector<const CarModel*> rows;
        for (auto& m : cars)
            if (m.cls == cls && m.kind == 0 && m.excl == 0) rows.push_back(&m);
        EXPECT_EQ(rows.size(), classes[cls].count);
        EXPECT_EQ(Span(rows, &CarModel::p0), classes[cls].p0);
        EXPECT_EQ(Span(rows, &CarModel::p1), classes[cls].p1);
        EXPECT_EQ(Span(rows, &CarModel::hp), classes[cls].hp);
        EXPECT_EQ(Span(rows, &CarModel::spawn), classes[cls].spawn);
    }
}

TEST(Tables, Cars) {
    auto cars = BuiltInCars();
    // The loop below goes through exactly 258 rows, so another size has to stop the test here.
    ASSERT_EQ(cars.size(), 258u);
    EXPECT_EQ(Count(cars, &CarModel::body),
              (Counts{{0, 73}, {1, 53}, {2, 82}, {3, 12}, {4, 6}, {5, 5}, {6, 7}, {7, 5}, {8, 10}, {9, 5}}));
    EXPECT_EQ(Count(cars, &CarModel::origin), (Counts{{0, 56}, {1, 90}, {2, 46}, {3, 20}, {4, 31}, {5, 15}}));
    EXPECT_EQ(Count(cars, &CarModel::excl), (Counts{{0, 202}, {1, 12}, {2, 9}, {3, 35}}));

    // Holds the capacity of the 19 commercial rows 57 to 75, read at i - 57: row 57 has 22 and row
    // 75 has 20.
    const int32_t capacity[] = {22, 41, 51, 108, 100, 53, 20, 20, 20, 20, 20, 20, 20, 2, 5, 5, 15, 10, 20};
    int32_t first = 9999, last = 0;
    std::set<std::string> names;
    for (int32_t i = 0; i < 258; i++) {
        auto& m = cars[i];
        SCOPED_TRACE(m.name);
        EXPECT_TRUE(names.insert(m.name).second);
        EXPECT_LE(m.y0, m.y1);
        EXPECT_LE(m.p0, m.p1);
        first = std::min(first, m.y0);
        last = std::max(last, m.y1);

        bool commercial = i >= 57 && i <= 75;
        // Rows 57 to 62 are buses, 63 to 69 tractors and 70 to 75 city trucks.
        EXPECT_EQ(m.kind, !commercial ? 0
                          : i <= 62   ? CarModel::Bus
                          : i <= 69   ? CarModel::TruckTractor
                                      : CarModel::CityTruck);
        EXPECT_EQ(m.cap, commercial ? capacity[i - 57] : 0);
        // Outside the exceptions that give 0, rows 186 to 197 have 1 and rows 198 to 206 have 2,
        // which are the 12 and 9 counted above; the other rows have 3.
        EXPECT_EQ(m.excl, i == 207 || i < 186 || m.Moto() ? 0 : i <= 197 ? 1 : i <= 206 ? 2 : 3);
        // A row can turn up by chance exactly when it is neither commercial nor exclusive.
        EXPECT_EQ(m.spawn > 0, !commercial && m.excl == 0);
        EXPECT_EQ(m.wiki.empty(), i >= 208);
        EXPECT_EQ(m.Moto(), i >= Data::MotoFrom && i <= Data::MotoTo);
        EXPECT_EQ(m.Atv(), i >= 236 && i <= 240);
        EXPECT_TRUE(!m.Moto() || (m.hp >= 12 && m.hp <= 210 && m.spawn >= 0.25f && m.spawn <= 0.6f));
        bool supercar = m.excl == 1 || m.excl == 2;
        // The price limits bind only supercars; for any other row the first half is already true.
        EXPECT_TRUE(!supercar || (m.p1 >= 9'500'000 && m.p1 <= 500'000'000));
        // What follows holds only for excl 3: one model year and one fixed price.
        if (m.excl != 3) continue;
        EXPECT_EQ(m.y0, m.y1);
        EXPECT_EQ(m.p0, m.p1);
        // Takes the distance to the nearest multiple of 100,000, from either side. A price of
        // 8,928,571 gives 9,999,999.52 and passes, being less than one rouble off.
        bool roundInMoscow = std::abs(std::remainder(static_cast<double>(m.p1) * 1.12, 100'000)) <= 1;
        EXPECT_TRUE(roundInMoscow || Data::IsGold(i) || i == 208 || i == 209);
    }
    EXPECT_EQ(first, 1956);
    EXPECT_EQ(last, 2026);
}

// Cars that other features look up by name.
TEST(Tables, CarsByName) {
    EXPECT_EQ(RowNamed(Data::NivaSilverName), 208);
    EXPECT_EQ(RowNamed(Data::NivaGoldName), 209);
    EXPECT_EQ(RowNamed(Data::Bmw3SilverName), 241);
    EXPECT_EQ(RowNamed(Data::Bmw3GoldName), 242);
    // The gold rows must stand in the table one after another, in the order of GoldCars().
    for (int32_t row = Data::GoldFrom; auto& gold : Game::GoldCars()) {
        SCOPED_TRACE(gold.model);
        EXPECT_EQ(RowNamed(gold.model + " Gold Edition"), row);
        int32_t base = RowNamed(gold.model);
        // A missing base gives -1, which must not be used as an index in the next line.
        ASSERT_GE(base, 0);
        EXPECT_EQ(Data::Cars()[row].p1, 10 * Data::Cars()[base].p1);
        EXPECT_EQ(Data::Cars()[row].y1, gold.year);
        row++;
    }
}

TEST(Tables, PriceOverTheYears) {
    struct Case {
        int32_t row, year;
        int64_t price;
    };
    // Row 2 costs 55,000 up to 1978 and 170,000 from 2006 on. Between them it grows by a constant
    // factor and not by a constant sum: seven years multiply it by about 1.326, from 55,000 to
    // 72,926 and then to 96,695.
    const Case cases[] = {{2, 1970, 55'000},  {2, 1978, 55'000},       {2, 1985, 72'926},  {2, 1992, 96'695},
                          {2, 2006, 170'000}, {2, 2020, 170'000},      {9, 2015, 443'134}, {9, 2018, 565'685},
                          {7, 2018, 519'999}, {208, 1990, 110'937'505}};
    for (auto& c : cases)
        EXPECT_EQ(Data::Cars()[c.row].PriceFor(c.year), c.price) << c.row << " of " << c.year;
}

TEST(Tables, PlayersDesignsFollowTheBuiltInCars) {
    // This reference is compared at the end: adding a row must not move the rows that others
    // already refer to.
    auto& first = Data::Cars().front();
    CarModel design("Мечта", "", CarModel::Premium, CarModel::Sedan, 2026, 2026, 0, 0, 300, CarModel::Russia,
                    1);
    // The design stays in the table after this test; the mark lets BuiltInCars leave it out.
    design.custom = true;
    EXPECT_EQ(design.Excl(3).spawn, 0);
    EXPECT_EQ(design.PriceFor(2026), 0);
    int32_t row = Data::AddCar(design);
    // Designs come after the built-in rows, so the numbers of those do not change.
    EXPECT_GE(row, 258);
    EXPECT_EQ(Data::Cars()[row].name, "Мечта");
    EXPECT_TRUE(Data::Limited(row));
    // This number is one past the last row and has to be answered with false.
    EXPECT_FALSE(Data::Limited(row + 1));
    EXPECT_EQ(&first, &Data::Cars().front());
}

// Tables that share an index or point into each other.
TEST(Tables, FitTogether) {
    using namespace Data;
    EXPECT_EQ(Props().size(), 22u);
    for (auto& p : Props()) EXPECT_TRUE(Has(PropCats(), p.cat) && !p.photo.empty()) << p.name;
    EXPECT_EQ(Jobs().size(), Employers().size());
    for (auto& t : Tools()) EXPECT_TRUE(Has(Garages(), t.garageReq)) << t.name;
    // An operation without a tool has -1, which is no row.
    for (auto& op : Ops()) EXPECT_TRUE(op.tool == -1 || Has(Tools(), op.tool)) << op.name;

    size_t branches = Game::TuneTools().size();
    EXPECT_EQ(branches, 6u);
    EXPECT_TRUE(Game::TuneNames().size() == branches && Game::TuneDesc().size() == branches &&
                Game::TuneIcons().size() == branches && Game::TuneK().size() == branches);
    for (auto& crime : Game::Crimes())
        for (auto& tools : {crime.need, crime.bonus})
            for (int32_t tool : tools) EXPECT_TRUE(Has(Game::CrimeTools(), tool)) << crime.name;
    // These lists share one index, the form of the business, so a fifth form would need an entry
    // in each.
    EXPECT_TRUE(Game::BizForms().size() == 4 && Game::BizFormsFull().size() == 4 &&
                Game::BizUnlocks().size() == 4 && Game::BizTaxRate().size() == 4 &&
                Game::BizLevel().size() == 4 && Game::BizFee().size() == 4 && Game::BizDaily().size() == 4);
    EXPECT_TRUE(Game::AdNames().size() == 3 && Game::adPower().size() == 3 && Game::adCost().size() == 3);
    EXPECT_EQ(Game::BoxOrigins().size(), Game::BoxPorts().size());
    EXPECT_EQ(Game::TaxiTariffs().size(), Game::taxiPerKm().size());
    EXPECT_TRUE(Game::Leagues().size() == Game::Sports().size() &&
                Game::Teams().size() == Game::Sports().size());
    for (auto* odds : {&Game::OddsBase(), &Game::OddsVip()}) {
        EXPECT_EQ(odds->size(), Game::TierMin().size());
        // The odds are percentages with one entry for each tier. The small tolerance is for adding
        // floats.
        float sum = 0;
        for (float chance : *odds) sum += chance;
        EXPECT_NEAR(sum, 100, 1e-4);
    }
}

TEST(Tables, BaseIncomesAreScaled) {
    EXPECT_EQ(Data::Jobs()[0].pay, 270);
    EXPECT_EQ(Data::Jobs()[9].pay, 25'000);
    EXPECT_EQ(Data::Jobs()[14].pay, 2'770);
    EXPECT_EQ(Data::Jobs()[0].color, Painter::Hex("#FF9F0A"));
    // Pay comes in steps of ten and not below 10: a base of 35 still gives 10, 36 gives 20, and
    // zero or a negative base also gives 10.
    for (auto [base, pay] : std::map<int64_t, int64_t>{{-500, 10}, {0, 10}, {35, 10}, {36, 20}})
        EXPECT_EQ(Job("", "", 1, base, 1, 1, "#000").pay, pay) << base;
    EXPECT_EQ(Game::Crimes()[0].min, 4'167);
    EXPECT_EQ(Game::Crimes()[6].max, 4'444'444);
    // YardCar brings a car, so its money range is empty.
    EXPECT_EQ(Game::Crimes()[4].max, 0);
}
