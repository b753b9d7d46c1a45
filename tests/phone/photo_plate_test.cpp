// The player's number plate on the photo of his car.
#include "Engine/Resources.h"
#include "Game/Tables/Data.h"
#include "UI/Cars/CarPhotos.h"
#include "UI/Cars/PhotoPlate.h"
#include "phone_in_hand.h"

using namespace Engine;

TEST(PlateBoxes, AreReadAsTheyStand) {
    PlateBoxes::Table table;
    // After the name come groups of four numbers, a box as x, y, width and height, or q and eight
    // numbers for four free corners. Numbers left over are dropped, as the 0.5 of c1 and the two
    // nines of c2. c3 and c5 have too few for even one box and leave no entry, so c1, c2, c4 and
    // c6 remain.
    PlateBoxes::Read(
        "c1 0.1 0.8 0.2 0.05 0.5\r\nc2 q 0 0 1 0 1 1 0 1 9 9\nc3 0.1 0.2\nc4 0.1  0.8 x 0.2\n"
        "c5 q 1 2 3 4 5 6 7\nc6 1 1 1 1\nc6 2 2 2 2 3 3 3 3\n",
        table);
    ASSERT_EQ(table.size(), 4u) << "short lines say nothing";
    // A box becomes corners that run around it, starting at its own x and y. The sums are left
    // unworked because floats are compared exactly here, and a rounded 0.3 could differ.
    EXPECT_EQ(
        table["c1"],
        (PlateBoxes::Quads{
            {Vec2{0.1f, 0.8f}, {0.1f + 0.2f, 0.8f}, {0.1f + 0.2f, 0.8f + 0.05f}, {0.1f, 0.8f + 0.05f}}}));
    EXPECT_EQ(table["c2"], (PlateBoxes::Quads{{Vec2{0, 0}, {1, 0}, {1, 1}, {0, 1}}}));
    EXPECT_EQ(table["c4"][0][0], (Vec2{0.1f, 0})) << "a second space is an empty number";
    // The second c6 line replaces the first instead of adding to it: its eight numbers are two
    // boxes, where adding would give three.
    EXPECT_EQ(table["c6"].size(), 2u) << "the later line";
}

class PhotoPlates : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        // The folder points at the fixtures just while the table of boxes is read, so that other
        // resources are not looked for there.
        Resources::SetFolder(SourceFile("tests/phone/fixtures"));
        PlateBoxes::Load();
        Resources::SetFolder("");
        photo = U::New("Photo", Phone::I->fullscreen)->Add<TextureImage>();
        Size(400, 200);
        // A plain grey picture of 64 by 32 pixels, four bytes each. It has the same 2:1 shape as
        // the 400 by 200 view.
        std::vector<uint8_t> grey(size_t(64 * 32 * 4), 120);
        photo->SetTexture(Texture::Create(Pixels{64, 32, grey}));
    }
    void TearDown() override {
        // The photo hangs below the phone's own layer, so it goes before the phone is taken down.
        photo->object().Destroy();
        PhoneInHand::TearDown();
    }
    static const CarModel& Model() {  // the one that the fixtures have a plate for
        return *std::ranges::find(Data::Cars(), "ВАЗ-2110 Winter Edition", &CarModel::name);
    }
    void Size(float w, float h) {
        U::Place(photo, 0.5f, 0.5f, 0, 0, w, h);
        driver.Wait(0.1);
    }
    // Looked up on each call, because a change of size replaces the plate and an older reference
    // would be dead.
    ObjectRef Plate() { return photo->object().Find("PlayerPlate"); }

    Ref<TextureImage> photo;
};

TEST_F(PhotoPlates, SitWhereThePhotosOwnPlateIs) {
    Car car;
    PhotoPlate::Attach(photo, Model(), car);
    EXPECT_FALSE(photo->object().Get<PhotoPlate>()) << "without a number";
    car.registered = true;
    car.plateNum = "А777АА";
    car.plateReg = "77";
    PhotoPlate::Attach(photo, Data::Cars()[8], car);
    EXPECT_FALSE(photo->object().Get<PhotoPlate>()) << "no place on that photo";
    PhotoPlate::Attach(photo, Model(), car);
    driver.Wait(0.1);
    ASSERT_TRUE(Plate());
    // At 400 by 200 the upper edge of the plate's place runs 160 across and 22 down, about 161.5
    // long. The plate is made 5% wider to cover what lies beneath, about 169.6.
    EXPECT_NEAR(Plate()->rect.Size().x, 1.05f * std::hypot(160, 22), 2);
    if (auto* folder = std::getenv("SHOTS")) driver.Shot(std::string(folder) + "/photo_plate.png");

    EXPECT_FALSE(Plate()->GetInside<QuadWarp>().empty());
    const auto made = Plate();
    Size(200, 100);
    EXPECT_FALSE(made) << "it is made anew";
    // Half the view gives half the plate: 0.525 is 1.05 / 2, which comes to about 84.8.
    EXPECT_NEAR(Plate()->rect.Size().x, 0.525f * std::hypot(160, 22), 2);
    // At this width the plate would be about 12.7 wide, so it is left out.
    Size(30, 15);
    EXPECT_FALSE(Plate()) << "too small to be read";
    Size(400, 200);
    photo->SetWindow({0, 0.6f, 1, 0.4f});
    // The photo's size has not changed this time, just the part of it that shows, so a new layout
    // is asked for by hand.
    photo->object().MarkLayout();
    driver.Wait(0.1);
    EXPECT_FALSE(Plate()) << "cut off";
}
