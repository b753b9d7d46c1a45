/*
 * Holds the table of the phone's apps, connects features that reach each other through hooks, and
 * starts the phone. On its first call StartPhone runs InstallFeatures, which fills the hooks of
 * Links, TgChat and PhoneHooks, installs the features and then the apps of the table. After that
 * MakeApps builds the app objects that go to the new phone. StartAnew takes the same way when the
 * game goes over to another server, but finds the hooks in place, so that only the phone and the
 * network runner are replaced.
 */
#include "Start/Apps.h"

#include "Apps/Auction/AuctionApp.h"
#include "Apps/Bank/BankApp.h"
#include "Apps/Bet/BetApp.h"
#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/StockUi.h"
#include "Apps/Black/BlackApp.h"
#include "Apps/Career/CareerApp.h"
#include "Apps/Cases/CasesApp.h"
#include "Apps/Charity/CharityApp.h"
#include "Apps/Chat/ChatApp.h"
#include "Apps/Chat/TgGroups.h"
#include "Apps/ClubWar/ClubWarApp.h"
#include "Apps/Clubs/ClubsApp.h"
#include "Apps/Containers/ContainersApp.h"
#include "Apps/Crime/CrimeApp.h"
#include "Apps/Divazida/DivazidaApp.h"
#include "Apps/Docs/DocsApp.h"
#include "Apps/Estate/EstateApp.h"
#include "Apps/Garage/GarageApp.h"
#include "Apps/Gos/GosApp.h"
#include "Apps/Import/ImportApp.h"
#include "Apps/Inventory/InventoryApp.h"
#include "Apps/Jobs/JobsApp.h"
#include "Apps/Jobs/Vacancies.h"
#include "Apps/LiveAuction/LiveAuctionApp.h"
#include "Apps/Mandarin/MandarinApp.h"
#include "Apps/Maps/MapsApp.h"
#include "Apps/Market/MarketApp.h"
#include "Apps/Market/MarketOnline.h"
#include "Apps/MyBrand/MyBrandApp.h"
#include "Apps/MyMusic/MyMusicApp.h"
#include "Apps/Notary/NotaryApp.h"
#include "Apps/Plates/PlatesApp.h"
#include "Apps/Qel/Desk.h"
#include "Apps/Qel/QelApp.h"
#include "Apps/Race/RaceApp.h"
#include "Apps/Radio/RadioApp.h"
#include "Apps/RealEstate/RealEstateApp.h"
#include "Apps/Rynok/RynokApp.h"
#include "Apps/Safe/SafeApp.h"
#include "Apps/Settings/SettingsApp.h"
#include "Apps/Showroom/ShowroomApp.h"
#include "Apps/Sim/SimApp.h"
#include "Apps/Stats/StatsApp.h"
#include "Apps/Sto/StoApp.h"
#include "Apps/Taxi/TaxiApp.h"
#include "Apps/Vip/VipApp.h"
#include "Apps/VodivOvod/LogisticApp.h"
#include "Apps/VodivOvod/VodivOvodApp.h"
#include "Apps/ZiziZo/ZiziZoApp.h"
#include "Engine/App.h"
#include "Engine/Worker.h"
#include "Net/Link/Runner.h"
#include "UI/Chat/TgChat.h"
#include "UI/FirstRun/Onboarding.h"
#include "UI/FirstRun/StudioIntro.h"
#include "UI/FirstRun/Terms.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Links.h"
#include "UI/Music/Music.h"
#include "UI/Online/AccountGate.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Online/LinkScreen.h"
#include "UI/Online/LoginForm.h"
#include "UI/Online/StatusScreens.h"
#include "UI/Online/Updater.h"
#include "UI/Online/WhatsNew.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Reveal/BoxReveal.h"
#include "UI/Shows/Broadcasts.h"
#include "UI/Shows/Celebration.h"
#include "UI/Shows/Fest.h"
#include "UI/Shows/QelRoom.h"
#include "UI/Street/ChaseGame.h"
#include "UI/Street/JailScreen.h"
#include "UI/Tutor/Tutor.h"
#include "UI/Voice/VoiceAudio.h"
#include "UI/Works/WorksUi.h"

using enum AppId;

namespace {

struct Row {
    std::function<std::unique_ptr<AppBase>()> make;  // one for every phone
    Action install;  // the app's own Install, if it has one: once, however many phones follow
};
template <class T>
Row Make() {
    // The factory captures nothing and makes a new T at each call, so a phone that is started
    // later shares no app object with the one before.
    Row row{[] { return std::make_unique<T>(); }, [] {}};
    // An app without a static Install that takes no arguments keeps the empty action. So
    // InstallFeatures can call `install` on each row without asking whether there is one.
    if constexpr (requires { T::Install(); }) row.install = T::Install;
    return row;
}

// clang-format off
const std::map<AppId, Row> all{
    {Auction, Make<AuctionApp>()},
    {Bank, Make<BankApp>()},
    {Biz, Make<BizApp>()},
    {Bet, Make<BetApp>()},
    {Black, Make<BlackApp>()},
    {Career, Make<CareerApp>()},
    {Cases, Make<CasesApp>()},
    {Charity, Make<CharityApp>()},
    {Chat, Make<ChatApp>()},
    {Clubs, Make<ClubsApp>()},
    {ClubWar, Make<ClubWarApp>()},
    {Containers, Make<ContainersApp>()},
    {Crime, Make<CrimeApp>()},
    {Divazida, Make<DivazidaApp>()},
    {Docs, Make<DocsApp>()},
    {AppId::Estate, Make<EstateApp>()},
    {Garage, Make<GarageApp>()},
    {Import, Make<ImportApp>()},
    {Inventory, Make<InventoryApp>()},
    {Jobs, Make<JobsApp>()},
    {MyBrand, Make<MyBrandApp>()},
    {MyMusic, Make<MyMusicApp>()},
    {Notary, Make<NotaryApp>()},
    {Settings, Make<SettingsApp>()},
    {Showroom, Make<ShowroomApp>()},
    {Mandarin, Make<MandarinApp>()},
    {Maps, Make<MapsApp>()},
    {Market, Make<MarketApp>()},
    {Stats, Make<StatsApp>()},
    {Sto, Make<StoApp>()},
    {LiveAuction, Make<LiveAuctionApp>()},
    {Safe, Make<SafeApp>()},
    {Sim, Make<SimApp>()},
    {Gos, Make<GosApp>()},
    {AppId::Race, Make<RaceApp>()},
    {Radio, Make<RadioApp>()},
    {RealEstate, Make<RealEstateApp>()},
    {Plates, Make<PlatesApp>()},
    {Qel, Make<QelApp>()},
    {Rynok, Make<RynokApp>()},
    {Taxi, Make<TaxiApp>()},
    {ZiziZo, Make<ZiziZoApp>()},
    {Vip, Make<VipApp>()},
    {VodivOvod, Make<VodivOvodApp>()},
    {Logistic, Make<LogisticApp>()},
};
// clang-format on

Phone::Apps MakeApps() {
    Phone::Apps apps;
    for (auto& [id, row] : all) apps[id] = row.make();
    return apps;
}

// The hooks belong to the UI and the answers to the apps: through these assignments the UI reaches
// an app without including its header. Each hook here holds one answer, so assigning it again
// would replace the first.
void OpenDoors() {
    Links::OpenListing = MarketOnline::Open;
    Links::SellCar = MarketOnline::SellSheet;
    Links::StartNotary = NotaryApp::StartWith;
    Links::NewYearPreview = [] { Fest::Preview(Fest::NewYearSample()); };
    // The hook passes the car alone while DumpSheet takes two arguments, so the lambda fills in a
    // default for the second.
    Links::SellToState = [](auto& car) { GarageApp::DumpSheet(car, {}); };
    Links::CarDocs = DocsApp::CarDocsSheet;
    Links::SendToTaxi = TaxiApp::SendSheet;
    Links::RepairPage = StoApp::CarPage;
    Links::KaskoForAll = GosApp::KaskoForAll;
    Links::PolicyTerm = GosApp::TermPicker;
    Links::PolicyButton = GosApp::PolicyButton;
    Links::ScoreAd = BankApp::ScoreAd;
    Links::GroupInfo = TgGroups::Info;
    Links::JoinClub = ClubsApp::JoinFromAd;
    Links::OpenVacancy = WorksUi::OpenVacancy;
    Links::OpenCompany = StockUi::OpenCompany;
    Links::WorkBook = CareerApp::ProfileBook;
    Links::ServicePromo = CareerApp::Promo;
    Links::CheckServicePlate = GosApp::CheckSvc;
    Links::TopicPage = QelUi::TopicPage;
    TgChat::DealBar = MarketOnline::DealBar;
    TgChat::DealItems = MarketOnline::DealItems;
}

// So nothing that the program remembers of one server's game is there in the next.
void StartAnew(const std::function<std::string()>& first) {
    // Has to come before Destroy, while the phone's objects are still there to answer the pause.
    Engine::App::paused();  // whoever has something to keep does so
    Phone::I->object().Destroy();
    // `first` is captured by value, because the lambda runs after StartAnew has returned, when the
    // caller's function may no longer exist.
    const auto begin = [first] {
        if (NetRunner::I) NetRunner::I->object().Destroy();
        // Runs between the two games, when the old runner has been told to go and the new phone
        // has not started. What it returns is a refusal to show, or empty when there is none; the
        // phone starts in both cases and only the toast differs.
        const auto refusal = first();
        StartPhone();
        Engine::App::resumed();
        Phone::I->Unlock();  // he has it in his hand
        refusal.empty() ? Phone::I->Toast("Подключаемся…") : Phone::I->Toast(refusal, true);
    };
    using Engine::Worker::Post;
    Post([begin] { Post(begin); });  // the end of this frame buries the old ones
}

// Here every feature gives its answers to those that ask it through hooks; apps do so in their own Install.
void InstallFeatures() {
    OpenDoors();
    IosKeyboard::Install();
    Onboarding::Install();
    Terms::Install();
    WhatsNew::Install();
    Updater::Cleanup();
    // OtherMusic is a list to which each source of music adds its own function, unlike CloseReveal
    // below, which holds a single one. Running InstallFeatures twice would enter both sources
    // twice.
    PhoneHooks::OtherMusic.push_back(StudioIntro::Playing);
    PhoneHooks::OtherMusic.push_back(HearsOwnMusic);
    InstallMusic();
    PhoneHooks::CloseReveal = BoxReveal::Close;
    InstallLinkScreen();
    Screen::StartAnew = StartAnew;
    NetUi::InstallStatusScreens();
    CloudSave::InstallLogin();
    AccountGate::Install();
    AvatarPhotos::Install();
    TgChat::Install();
    VoiceAudio::Install();
    WorksUi::Install();
    ChaseGame::Install();
    JailScreen::Install();
    Tutor::Install();
    Celebration::Install();
    Broadcasts::Install();
    Fest::Install();
    QelRoom::Install();
    // The apps come last, so their Install finds the features' hooks already set. The map is
    // walked by the value of AppId and not in the order of the rows above, so the place of a row
    // does not decide when its app is installed.
    for (auto& [id, app] : all) app.install();
}

}  // namespace

Ref<Phone> StartPhone() {
    // The comma expression runs InstallFeatures and yields true. As the initializer of a static it
    // is evaluated at the first call only.
    static const bool once = (InstallFeatures(), true);  // tests start one phone after the other
    (void)once;
    // A phone that already exists is returned as it is; the apps are built only when there is
    // none.
    return Phone::I ? Phone::I : Phone::Start(MakeApps());
}
