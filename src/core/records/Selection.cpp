#include "core/records/Selection.h"

void AppDataKey::ResetValue() {
    AppDataKey fresh;
    fresh.user_key = std::move(user_key);
    fresh.houseSetting_index = -1;
    *this = std::move(fresh);
}

void AppDataName::ResetValue() {
    AppDataName fresh;
    fresh.user_name = std::move(user_name);
    *this = std::move(fresh);
}
