#include "core/records/CatalogueSources.h"

JsonProductPiority JsonProductPiority::CreateFromJSON(std::string_view text) {
    return engine::Read<JsonProductPiority>(text);
}
