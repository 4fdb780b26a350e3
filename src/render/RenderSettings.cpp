#include "render/RenderSettings.h"

#include "engine/device/Device.h"
#include "engine/net/Mail.h"
#include "engine/net/Services.h"
#include "engine/pictures/Camera.h"
#include "engine/records/Settings.h"

using engine::Services;

static const std::string& Or(const std::string& own, const std::string& usual) { return own.empty() ? usual : own; }

engine::Effort PictureSettings::Effort() const {
    if (effort == "best") return engine::Effort::Best;
    if (effort == "good") return engine::Effort::Good;
    if (effort == "draft") return engine::Effort::Draft;
    throw std::invalid_argument("the pictures' effort is best, good or draft");
}

int PictureSettings::Scaled(int pixels) const {
    constexpr int smallest = 16;
    return std::max(engine::RoundToInt(float(pixels) * scale), smallest);
}

std::string MailSettings::Url() const { return Or(url, Services().mail); }

std::string MailSettings::Token() const { return engine::SecretIn(url.empty() ? Services().mail_key_file : key_file); }

engine::MailAccount MailSettings::Account() const {
    if (!smtp.empty()) return {smtp, smtp_account, engine::SecretIn(smtp_key_file), smtp_certificate};
    const engine::ServiceSettings& usual = Services();
    return {usual.smtp, usual.smtp_account, engine::SecretIn(usual.smtp_key_file), usual.smtp_certificate};
}

RenderSettings RenderSettings::Load() {
    const char* named = std::getenv("ZIMBREL_RENDER");
    const bool isNamed = named && *named;
    const engine::Path file = isNamed ? named : engine::device::DataFolder() / "render.json";
    if (!isNamed && !engine::files::Exists(file)) return {};
    try {
        const auto settings = engine::ReadSettings<RenderSettings>(file);
        settings.pictures.Effort();
        if (!(settings.pictures.scale > 0 && settings.pictures.scale <= 1))
            throw std::invalid_argument("the pictures' scale is above 0 and 1 at most");
        return settings;
    } catch (const std::exception& error) {
        throw std::runtime_error(
            fmt::format("the render settings in {} are of no use: {}", file.string(), error.what()));
    }
}
