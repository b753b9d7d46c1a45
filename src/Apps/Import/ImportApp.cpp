/*
 * Gives the import app its colours, its backdrop and its help page, and sends each build to the
 * page of the open tab.
 */
#include "Apps/Import/ImportApp.h"

#include "UI/Lux.h"

using namespace Engine;

// The leading :: is needed because ImportApp has a method called Theme, which hides the type of
// that name inside the class.
const Theme ImportApp::th = ::Theme::Make("#38BDF8", "#06203A", "#050A12", "#04070C", "#0E1622");

void ImportApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#071A2E", "#020408", {0.2f, 0.7f, 1, 0.14f}, {0.3f, 1, 0.8f, 0.05f});
}

// The percentages and sums in these texts are typed by hand, so a change to the rules of import
// has to be repeated here.
static void Help(Ui& ui) {
    using App = ImportApp;
    auto list = ui.List();
    list.Item(Ic::Search, App::Sky, "Лоты",
              "Каждый час — новые машины на площадках Европы, Японии, Кореи и США. Они дешевле, чем в России "
              "(55–70% рынка).",
              "", {});
    list.Item(Ic::Doc, App::Amber, "Отчёт по VIN",
              "Продавцы приукрашивают: состояние, ДТП, скрученный пробег. Отчёт показывает правду — 1,5% от "
              "цены лота, не меньше 15 000 ₽.",
              "", {});
    list.Item(Ic::Truck, App::Mint, "Доставка",
              "Автовоз, контейнер, паром или своим ходом: у каждого способа своё время, цена и риски.", "",
              {});
    list.Item(Ic::Doc, App::Rose, "Таможня",
              "Пошлина зависит от возраста (до 3 лет — 20%, 4–5 — 15%, 6–7 — 25%, от 8 — 40% от цены "
              "лота), утильсбор и ПТС. Можно «решить вопрос» наличными вдвое дешевле — но иногда ловят.",
              "", {});
    list.Item(Ic::Star, App::Amber, "Спрос",
              "Свежепригнанную машину 3 реальных дня покупатели на ReruDuvoе берут на 12% дороже. За редкую "
              "комплектацию дома не доплачивают: дороже она только на площадке.",
              "", {});
    ui.Sub("Одновременно в пути — до 3 машин, и для каждой нужно место в гараже.");
}

void ImportApp::Build(Ui& ui) {
    // The order must be that of Tabs() and TabIcons(), since the tab's index picks the function.
    // The remainder keeps the index in range: a fourth tab without a page of its own would show
    // Offers, as 3 % 3 is 0.
    static constexpr std::array pages{Offers, Orders, Help};
    pages[static_cast<size_t>(Tab) % pages.size()](ui);
}
