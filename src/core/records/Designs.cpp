#include "core/records/Designs.h"

#include "engine/net/Node.h"

using engine::Form, engine::Read;

JsonDefaultValue JsonDefaultValue::CreateFromJSON(std::string_view text) {
    return Read<JsonDefaultValue>(text, Form::Database);
}

std::string Fingerprint(const JsonDefaultValue& design) {
    // The database leaves out what is empty, and spells numbers in its own way.
    const auto shown =
        engine::Node::Parse(fmt::format("[{},{}]", engine::Write(design.materials), engine::Write(design.products)));
    return engine::ContentHash(engine::AsBytes(shown.Json()));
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
