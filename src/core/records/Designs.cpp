#include "core/records/Designs.h"

using engine::Form, engine::Read;

JsonDefaultValue JsonDefaultValue::CreateFromJSON(std::string_view text) {
    return Read<JsonDefaultValue>(text, Form::Database);
}

JsonSaveValue JsonSaveValue::CreateFromJSON(std::string_view text) { return Read<JsonSaveValue>(text, Form::Database); }

JsonSaveAs JsonSaveAs::CreateFromJSON(std::string_view text) { return Read<JsonSaveAs>(text, Form::Database); }

JsonTaskSaveAs JsonTaskSaveAs::CreateFromJSON(std::string_view text) {
    return Read<JsonTaskSaveAs>(text, Form::Database);
}

JsonDicTaskSaveAs JsonDicTaskSaveAs::CreateFromJSON(std::string_view text) {
    return Read<JsonDicTaskSaveAs>(text, Form::Database);
}

JsonCardInfo JsonCardInfo::CreateFromJSON(std::string_view text) { return Read<JsonCardInfo>(text, Form::Database); }

JsonUserValue JsonUserValue::CreateFromJSON(std::string_view text) { return Read<JsonUserValue>(text, Form::Database); }
