// Photos of cars: found by a service of this machine that answers as the real one does.
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "UI/Cars/CarPhotos.h"
#include "UI/Cars/PhotoSource.h"
#include "engine/tiny_server.h"
#include "phone_in_hand.h"

using namespace Engine;

namespace {

// A plain picture with four bytes for each pixel, all of them 200. The same size gives the same
// JPEG again, so a test can compare a kept file with a fresh Photo.
std::string Photo(int width, int height) {
    return Pictures::EncodeJpeg({width, height, std::vector<uint8_t>(size_t(width * height) * 4, 200)}, 80);
}

// Answers are given for a part of the request; the rest is not found.
class Service {
  public:
    std::string At(const std::string& path = "") const { return server_.At(path); }
    // Tests add answers while the server may be reading them for a request, hence the lock.
    void Answer(const std::string& part, std::string body) {
        std::lock_guard guard(lock_);
        answers_.emplace_back(part, std::move(body));
    }
    std::vector<std::string> Asked() const {  // the addresses, in order
        std::lock_guard guard(lock_);
        return asked_;
    }
    // Counts in a copy. Asked() takes the lock itself, and the mutex is not recursive, so this
    // method must not hold it during the call.
    size_t Asked(const std::string& part) const {
        auto all = Asked();
        return size_t(std::ranges::count_if(all, [&](auto& one) { return Strings::Contains(one, part); }));
    }
    std::atomic<int> most = 0;  // pictures asked for at the same time
    std::atomic<bool> slow = false;

  private:
    void Serve(Connection& connection) {
        // One connection can carry many requests; an empty head ends it.
        for (std::string head; !(head = connection.ReadHead()).empty();) {
            // The path is the second word of the request line, as in "GET /x HTTP/1.1". It is
            // unescaped only after the split, so spaces and Cyrillic letters in it can be matched
            // as they are.
            std::string path = Http::Unescape(Strings::Split(head, " ")[1]), body;
            {
                std::lock_guard guard(lock_);
                // Noted before the wait below, so a test can see a request that is still held.
                asked_.push_back(path);
                // The answer added first wins: once body is filled, later matches are passed over.
                // An answer with an empty body is the same as none and gives 404.
                for (auto& [part, answer] : answers_)
                    if (body.empty() && Strings::Contains(path, part)) body = answer;
            }
            // The lock is already released here, so a held request does not keep others from being
            // noted and counted. Every request counts towards most, look-ups as well as pictures,
            // but slow holds only paths with "/slow" in them.
            int now = ++running_;
            if (now > most) most = now;
            while (slow && Strings::Contains(path, "/slow")) std::this_thread::yield();
            running_--;
            connection.Write(std::string("HTTP/1.1 ") + (body.empty() ? "404 Not Found" : "200 OK") +
                             "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body);
        }
    }
    mutable std::mutex lock_;
    std::vector<std::pair<std::string, std::string>> answers_;
    std::vector<std::string> asked_;
    std::atomic<int> running_ = 0;
    // Declared last, so that it starts after the lock and the lists that Serve uses, and is
    // destroyed before them.
    TinyServer server_{[this](Connection& connection) { Serve(connection); }};
};

class CarPhotosTest : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        PhotoSource::SetAddresses(service.At());
        life++;
    }
    CarModel Model(const std::string& name, const std::string& wiki) {
        return {name, wiki, 0, CarModel::Sedan, 2000, 2010, 1, 1, 100, CarModel::Russia, 0};
    }
    // The program keeps the photos that it has shown: each test has cars of its own.
    CarModel New(const std::string& name, const std::string& wiki) {
        return Model(name + " " + std::to_string(life), wiki);
    }
    // The answer to a look-up: one page whose thumbnail lies on this same service, so the download
    // that follows comes here too. The width and height are only what the answer claims; the
    // picture itself may differ.
    std::string Page(const std::string& picture, int width = 640, int height = 400) {
        return R"({"query":{"pages":[{"title":"T","thumbnail":{"source":")" + service.At("/" + picture) +
               R"(","width":)" + std::to_string(width) + R"(,"height":)" + std::to_string(height) +
               R"(},"pageimage":")" + picture + R"("}]}})";
    }
    // What the look-up finds first.
    std::string Resolved(const std::string& spec, const std::string& search = "") {
        // Both results are shared with the task and not kept as plain locals, so it still has
        // somewhere to write if WaitFor gives up before it ends.
        auto found = std::make_shared<std::vector<std::string>>();
        auto done = std::make_shared<bool>();
        Phone::I->object().Run([=]() -> Task {
            co_await PhotoSource::Resolve(spec, search, 640, 1, found);
            *done = true;
        });
        WaitFor([&] { return *done; });
        // The service's own address is cut off, which leaves "vaz.jpg" to compare. An address
        // elsewhere stays whole.
        return found->empty() ? "" : Strings::Replace(found->front(), service.At("/"), "");
    }
    void WaitFor(const std::function<bool()>& done) {
        // At most 5000 frames, which is about 83 seconds of the program's time and at least 5 real
        // ones. The sleep gives the service time to answer. Giving up marks the test as failed but
        // does not stop it.
        for (int i = 0; i < 5000 && !done(); i++) {
            App::Step(1 / 60.0f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(done());
    }
    // Asks for a photo and waits: its width, or 0.
    int Get(const CarModel& model) {
        // -1 stands for no answer yet, so that 0 can mean that no photo came.
        int width = -1;
        CarPhotos::ForCar(
            model, [&](const TexturePtr& photo) { width = photo->Width(); }, [&] { width = 0; });
        WaitFor([&] { return width >= 0; });
        return width;
    }
    Service service;
    // Static, because each test gets a new fixture: a plain member would begin at 0 every time and
    // the names from New would repeat.
    inline static int life = 0;
};

}  // namespace

TEST_F(CarPhotosTest, OneDownloadServesAllWhoAskAndIsKept) {
    service.Answer("titles=Lada", Page("lada.jpg"));
    service.Answer("/lada.jpg", Photo(640, 400));
    CarModel lada = New("Лада", "Lada");
    std::vector<TexturePtr> got;
    // All three ask before WaitFor runs a frame, so the later two come while the first is still
    // under way.
    for (int i = 0; i < 3; i++)
        CarPhotos::ForCar(lada, [&](const TexturePtr& photo) { got.push_back(photo); });
    WaitFor([&] { return got.size() == 3; });
    EXPECT_EQ(got[0], got[2]);
    // One request for the page and one for the picture, whoever asked.
    EXPECT_EQ(service.Asked().size(), 2u);
    EXPECT_EQ(Files::Read(CarPhotos::FileFor(CarPhotos::Key(lada))), Photo(640, 400));
    EXPECT_EQ(Files::List(Files::Data() + "/carphotos2").size(), 1u);  // nothing half-written beside it
}

TEST_F(CarPhotosTest, AKeptPhotoNeedsNoService) {
    PhotoSource::SetAddresses("");
    CarModel kept = New("Старая", "Old"), broken = New("Битая", "Broken"), none = New("Никакая", "None");
    Files::Write(CarPhotos::FileFor(CarPhotos::Key(kept)), Photo(320, 200));
    // The first 500 bytes only, like a download that was cut short.
    Files::Write(CarPhotos::FileFor(CarPhotos::Key(broken)), Photo(320, 200).substr(0, 500));
    EXPECT_EQ(Get(kept), 320);
    EXPECT_EQ(Get(broken), 0);
    EXPECT_EQ(Get(none), 0);
    EXPECT_TRUE(service.Asked().empty());

    PhotoSource::SetAddresses(service.At());  // the broken one is fetched anew
    service.Answer("titles=Broken", Page("new.jpg"));
    service.Answer("/new.jpg", Photo(600, 400));
    // 600 and not 320 shows that the new picture replaced the broken file. The earlier failure,
    // met without a service, does not stop a new try.
    EXPECT_EQ(Get(broken), 600);
}

TEST_F(CarPhotosTest, WhatCannotBeShownIsNeitherKeptNorAskedForAgain) {
    service.Answer("titles=Text", Page("text.jpg"));
    service.Answer("/text.jpg", "no picture at all");
    CarModel text = New("Текст", "Text");
    EXPECT_EQ(Get(text), 0);
    // Counted after the first failure: the second Get must end with 0 and add no request.
    size_t asked = service.Asked().size();
    EXPECT_EQ(Get(text), 0);
    EXPECT_EQ(service.Asked().size(), asked);
    EXPECT_FALSE(Files::Exists(CarPhotos::FileFor(CarPhotos::Key(text))));
}

// Many photos have something behind their end. The next start shows none that it would have to read first.
TEST_F(CarPhotosTest, WhatIsKeptCanBeShownAtOnce) {
    service.Answer("titles=Tail", Page("tail.jpg"));
    // Four bytes follow the end of the JPEG. The photo must still be shown, and the file kept from
    // it must pass as whole.
    service.Answer("/tail.jpg", Photo(640, 400) + "more");
    CarModel tail = New("Хвост", "Tail");
    EXPECT_EQ(Get(tail), 640);
    EXPECT_TRUE(Pictures::LooksWhole(Files::Read(CarPhotos::FileFor(CarPhotos::Key(tail))).value_or("")));
}

TEST_F(CarPhotosTest, ThreeAtATimeInTheirOrder) {
    service.slow = true;
    int done = 0;
    for (std::string name : {"A", "B", "C", "D", "E"}) {
        // The look-up has "titles=slowA" in its path and is answered at once; only the picture at
        // "/slowA.jpg" is held.
        service.Answer("titles=slow" + name, Page("slow" + name + ".jpg"));
        service.Answer("/slow" + name, Photo(64, 40));
        CarPhotos::ForCar(New("Медленная " + name, "slow" + name), [&](const TexturePtr&) { done++; });
    }
    WaitFor([&] { return service.Asked("/slow") == 3; });
    // While three pictures are held, the fourth car is not even looked up: the limit covers the
    // whole way to a photo, not just its download.
    EXPECT_EQ(service.Asked("titles=slowD"), 0u);
    // Must come before the next wait, as the held pictures are answered only after it.
    service.slow = false;
    WaitFor([&] { return done == 5; });
    EXPECT_LE(service.most, 3);
    EXPECT_EQ(service.Asked("titles=slowD"), 1u);
}

TEST_F(CarPhotosTest, AnAddressWithoutItsHttpsShowsNoPhotos) {
    PhotoSource::SetAddresses("encyclopedia.example");
    EXPECT_EQ(Get(New("Ничья", "None")), 0);
}

TEST_F(CarPhotosTest, OnlyHttpsUnlessTheSettingIsPlain) {
    // Nothing is set for "/x", so the service replies 404, and the result still counts as true.
    // What is tested is whether a request may go out, not what comes back.
    EXPECT_TRUE(PhotoSource::Send(service.At("/x"), 1));
    PhotoSource::SetAddresses("https://127.0.0.1:1");
    // The same address as above is now refused, because the setting has become an https one.
    EXPECT_FALSE(PhotoSource::Send(service.At("/x"), 1));
    EXPECT_FALSE(PhotoSource::Send("file:///etc/passwd", 1));
}

TEST_F(CarPhotosTest, PagesAndFilesAreAskedInOrderThenTheLibraryThenThePages) {
    service.Answer("titles=ВАЗ-2107", Page("vaz.jpg"));
    // The parts between the bars are tried in turn. The first has a picture, so neither "Lada
    // Riva" nor the search text "x" is asked for: one request in all.
    EXPECT_EQ(Resolved("ru:ВАЗ-2107|Lada Riva", "x"), "vaz.jpg");
    ASSERT_EQ(service.Asked().size(), 1u);
    EXPECT_TRUE(service.Asked()[0].starts_with(
        "/w/api.php?action=query&format=json&formatversion=2&prop=pageimages&piprop=thumbnail|name"
        "&pithumbsize=640&redirects=1&titles="));

    // The slashes are escaped as JSON allows and must come out plain. The spaces around the name
    // are dropped before asking.
    service.Answer("titles=File:", R"({"thumburl":"https:\/\/pictures\/gaz.jpg"})");
    EXPECT_EQ(Resolved(" File:GAZ (1).jpg "), "https://pictures/gaz.jpg");

    size_t before = service.Asked().size();
    // A leading question mark means words to search for, not a title. With nothing found there are
    // three requests: one for bitmaps only, one with the bare words, and the same again.
    EXPECT_EQ(Resolved("?UAZ Patriot"), "");
    auto asked = service.Asked();
    ASSERT_EQ(asked.size(), before + 3);
    EXPECT_TRUE(asked[before].ends_with("&gsrsearch=UAZ Patriot filetype:bitmap"));
    EXPECT_TRUE(asked[before + 1].ends_with("&gsrsearch=UAZ Patriot"));
    EXPECT_EQ(asked[before + 1], asked[before + 2]);
}

TEST_F(CarPhotosTest, OnlyPicturesOfACarFromOutsideCount) {
    // A page's picture must be clearly wider than high: 1000 by 1000 is refused, 1050 by 1000 is
    // taken. The last two are wide enough and fail by their names, in capitals or not.
    struct {
        const char* picture;
        int width, height;
        bool good;
    } pages[] = {{"square.jpg", 1000, 1000, false},
                 {"wide.jpg", 1050, 1000, true},
                 {"Car_LOGO.png", 900, 400, false},
                 {"interior.jpg", 900, 400, false}};
    for (auto& page : pages) {
        service.Answer(std::string("titles=") + page.picture, Page(page.picture, page.width, page.height));
        EXPECT_EQ(Resolved(page.picture), page.good ? page.picture : "");
    }
    auto hit = [](const char* title, int index, int width, const char* more) {
        return Strings::Format(
            R"({"pageid":1,"title":"File:{0}","index":{1},"imageinfo":[{"width":{2},"height":1000,)"
            R"("thumburl":"{0}"{3}}]},)",
            {title, std::to_string(index), std::to_string(width), more});
    };
    // Searches are stricter than pages: 1149 by 1000 is refused and 1150 by 1000 is taken. The
    // drawing falls by its name and the PNG by its type. Of the two left, index 5 beats index 6,
    // though it stands later in the text.
    service.Answer("filetype:bitmap", hit("narrow.jpg", 1, 1149, "") + hit("drawing.jpg", 2, 2000, "") +
                                          hit("a.png", 3, 2000, R"(,"mime":"image/png")") +
                                          hit("later.jpg", 6, 1150, "") +
                                          hit("best.jpg", 5, 1150, R"(,"mime":"image/jpeg")"));
    EXPECT_EQ(Resolved("", "car"), "best.jpg");
}

TEST_F(CarPhotosTest, ADrawingFitsItsModel) {
    using enum Art::CarLook;
    for (auto [name, look] : {std::pair{"ВАЗ-2108 «Зубило»", Wedge},
                              {"ВАЗ-2110", Saloon},
                              {"Lada Vesta", Usual},
                              {"Lada Niva Legend", Jeep},
                              {"Toyota RAV4", Usual},
                              {"Porsche 911", Coupe},
                              {"Jaguar E-Type", Coupe},
                              {"Ferrari 250 GT", Coupe},
                              {"Bugatti Chiron", Supercar},
                              {"Audi A8", Limousine}}) {
        auto model = std::ranges::find(Data::Cars(), name, &CarModel::name);
        // An ASSERT, since the next line reads the model that was found. The names must match the
        // game's own table exactly.
        ASSERT_NE(model, Data::Cars().end()) << name;
        EXPECT_EQ(CarPhotos::LookOf(*model), look) << name;
    }
}

TEST_F(CarPhotosTest, KeysAndSearchTexts) {
    EXPECT_EQ(CarPhotos::Hash(""), "00000017");
    // That is 778 * 31 + 98 = 24216, or 5e98 in hexadecimal, filled up with zeros to eight digits.
    EXPECT_EQ(CarPhotos::Hash("Ab"), "00005e98");  // (23 * 31 + 65) * 31 + 98
    // The first number is filled up to two digits, the second is not.
    EXPECT_EQ(CarPhotos::PropKey(5, 0), "p05_0");
    // A part without "ru:" is preferred, even when it comes second; if all have it, the first is
    // used without the prefix. The question mark and brackets are dropped.
    for (auto [wiki, search] : {std::pair{"?UAZ Patriot", "UAZ Patriot"},
                                {"VAZ-2106|ru:ВАЗ-2106", "VAZ-2106"},
                                {"ru:ВАЗ-2107| Lada (Riva)", "Lada Riva"},
                                {"ru:ВАЗ-2107|ru:ВАЗ", "ВАЗ-2107"},
                                {"", "Имя"}})
        EXPECT_EQ(PhotoSource::SearchFor(Model("Имя", wiki)), search);
}
