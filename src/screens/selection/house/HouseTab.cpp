#include "screens/selection/house/HouseTab.h"

#include "engine/ui/Text.h"
#include "screens/selection/Selection.h"

void Zimbrel_Zaduv::HouseTab::Show(bool isChosen) {
    selection::ShowChosen(isChosen, beforeClick_effect, afterClick_effect);
    name_text->SetColor(isChosen ? afterClick_color : beforeClick_color);
}
