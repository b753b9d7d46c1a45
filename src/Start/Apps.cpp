#include "Start/Apps.h"

#include "Apps/Auction/AuctionApp.h"
#include "Apps/Bank/BankApp.h"
#include "Apps/Bet/BetApp.h"
#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/StockUi.h"
#include "Apps/Black/BlackApp.h"
#include "Apps/Career/CareerApp.h"
#include "Apps/Charity/CharityApp.h"
#include "Apps/Chat/ChatApp.h"
#include "Apps/Chat/TgGroups.h"
#include "Apps/ClubWar/ClubWarApp.h"
#include "Apps/Clubs/ClubsApp.h"
#include "Apps/Cases/CasesApp.h"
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
#include "UI/Chat/TgChat.h"
#include "UI/FirstRun/Onboarding.h"
#include "UI/FirstRun/StudioIntro.h"
#include "UI/FirstRun/Terms.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Kit/ToCome.h"
#include "UI/Links.h"
#include "UI/Music/Music.h"
#include "UI/Online/AccountGate.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Online/LinkScreen.h"
#include "UI/Online/LoginForm.h"
#include "UI/Online/PlayerSheet.h"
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
    Row row{[] { return std::make_unique<T>(); }, [] {}};
    if constexpr (requires { T::Install(); }) row.install = T::Install;
    return row;
}

// Apps that are built. All others open a page that says they are not.
// clang-format off
const std::map<AppId, Row> built{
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

// The colours of apps to come: accent, two of the hero, background, card.
struct Colors {
    AppId app;
    const char *accent, *heroA, *heroB, *bg, *card;
};
constexpr Colors colors[] = {
    {VodivOvod, "#FF7A1A", "#C2410C", "#2A1206", "#0B0907", "#171310"},
    {Logistic, "#22C55E", "#15803D", "#052E16", "#060A07", "#101712"},
    {Taxi, "#FCE000", "#2B2B2B", "#141414", "#0F0F0F", "#1D1D1F"},
    {Showroom, "#E8C766", "#2A2418", "#0B0A08", "#080808", "#151515"},
    {ZiziZo, "#FCE000", "#262300", "#0A0A0A", "#0A0A0A", "#171717"},
    {Bet, "#22C55E", "#0F3D22", "#04130A", "#060A07", "#111A14"},
    {Divazida, "#FF9F0A", "#1C1C1E", "#000000", "#0A0B0F", "#15171C"},
    {Radio, "#FF375F", "#FF375F", "#3A0B16", "#07070A", "#16161C"},
    {ClubWar, "#FF2D3D", "#1A0306", "#050506", "#060607", "#121215"},
    {MyMusic, "#B26BFF", "#2A0E4A", "#0B0614", "#07050C", "#141020"},
};

// An app that this build does not have yet. It says so and does nothing else.
class AppToCome : public AppBase {
  public:
    explicit AppToCome(AppId id) : id_(id), theme_(::Theme::Default()) {
        for (auto& c : colors)
            if (c.app == id) theme_ = ::Theme::Make(c.accent, c.heroA, c.heroB, c.bg, c.card);
    }
    AppId Id() const override { return id_; }
    const ::Theme& Theme() const override { return theme_; }
    void Build(Ui& ui) override { ToCome(ui, Title()); }

  private:
    AppId id_;
    ::Theme theme_;
};

Phone::Apps MakeApps() {
    Phone::Apps apps;
    for (int32_t i = 0; i < AppCount; ++i) {
        auto id = static_cast<AppId>(i);
        auto row = built.find(id);
        apps[id] = row == built.end() ? std::make_unique<AppToCome>(id) : row->second.make();
    }
    return apps;
}

void OpenDoors() {
    Links::OpenListing = MarketOnline::Open;
    Links::SellCar = MarketOnline::SellSheet;
    Links::StartNotary = NotaryApp::StartWith;
    Links::NewYearPreview = [] { Fest::Preview(Fest::NewYearSample()); };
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

// Here every feature gives its answers to those that ask it through hooks; apps do so in their own Install.
void InstallFeatures() {
    StillToCome = [](AppId id) { return !built.contains(id); };
    OpenDoors();
    IosKeyboard::Install();
    Onboarding::Install();
    Terms::Install();
    WhatsNew::Install();
    Updater::Cleanup();
    PhoneHooks::OtherMusic.push_back(StudioIntro::Playing);
    PhoneHooks::OtherMusic.push_back(HearsOwnMusic);
    InstallMusic();
    PhoneHooks::CloseReveal = BoxReveal::Close;
    InstallLinkScreen();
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
    for (auto& [id, app] : built) app.install();
}

}  // namespace

Ref<Phone> StartPhone() {
    static const bool once = (InstallFeatures(), true);  // tests start one phone after the other
    (void)once;
    return Phone::I ? Phone::I : Phone::Start(MakeApps());
}
