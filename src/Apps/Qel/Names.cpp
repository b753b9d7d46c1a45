// What players have named and painted: clubs, companies, businesses, brands, themselves.
#include "Apps/Qel/Themes.h"
#include "UI/Kit/ToCome.h"

namespace QelUi {

void NamesSheet(const std::string&) { ToCome("Названия и фото"); }

}  // namespace QelUi
