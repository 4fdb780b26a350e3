#include "core/records/System.h"

using engine::Form, engine::Read;

JsonSystemApp JsonSystemApp::CreateFromJSON(std::string_view text) { return Read<JsonSystemApp>(text, Form::Database); }

JsonRecommend JsonRecommend::CreateFromJSON(std::string_view text) { return Read<JsonRecommend>(text, Form::Database); }

JsonAllRecommend JsonAllRecommend::CreateFromJSON(std::string_view text) {
    return Read<JsonAllRecommend>(text, Form::Database);
}

JsonAllTrendFirebase JsonAllTrendFirebase::CreateFromJSON(std::string_view text) {
    return Read<JsonAllTrendFirebase>(text, Form::Database);
}

std::string JsonAllTrendFirebase::ToString() const { return engine::Write(*this); }
