#include "core/records/WebApi.h"

using engine::Read, engine::Write;

JsonTrendEvent JsonTrendEvent::CreateFromJSON(std::string_view text) { return Read<JsonTrendEvent>(text); }
JsonAllTrendEvent JsonAllTrendEvent::CreateFromJSON(std::string_view text) { return Read<JsonAllTrendEvent>(text); }

std::string TokenJson::ToString() const { return Write(*this); }
std::string ErrorsJson::ToString() const { return Write(*this); }
std::string LoginReceiverJson::ToString() const { return Write(*this); }
std::string ChangePasswordJson::ToString() const { return Write(*this); }
std::string JsonEmailInfo::ToString() const { return Write(*this); }
