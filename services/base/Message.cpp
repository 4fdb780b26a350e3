#include "services/base/Message.h"

#include "engine/net/Node.h"

#include <fcntl.h>
#include <unistd.h>
#include <charconv>
#include <system_error>

namespace services {

static std::string Unescape(std::string_view text, char plusIs) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '%') {
            plain += text[i] == '+' ? plusIs : text[i];
            continue;
        }
        const std::string_view digits = text.substr(i + 1, 2);
        unsigned char code = 0;
        if (std::from_chars(digits.begin(), digits.end(), code, 16).ptr - digits.begin() != 2)
            throw Refusal(400, "a % is not followed by two hexadecimal digits");
        plain += char(code);
        i += 2;
    }
    return plain;
}

Parameters ParametersOf(std::string_view text) {
    constexpr std::size_t most = 50;
    Parameters parameters;
    while (!text.empty()) {
        const std::string_view pair = text.substr(0, text.find('&'));
        text.remove_prefix(std::min(pair.size() + 1, text.size()));
        const std::string_view name = pair.substr(0, pair.find('='));
        if (parameters.size() == most) throw Refusal(400, "an address has too many parameters");
        if (!name.empty())
            parameters.emplace_back(Unescape(name, ' '),
                                    Unescape(pair.substr(std::min(name.size() + 1, pair.size())), ' '));
    }
    return parameters;
}

std::optional<std::string> Find(const Parameters& parameters, std::string_view name) {
    for (const auto& [key, value] : parameters)
        if (key == name) return value;
    return {};
}

std::string UtcText(std::time_t time, const char* format) {
    std::tm parts{};
    gmtime_r(&time, &parts);
    char text[64];
    return {text, std::strftime(text, sizeof text, format, &parts)};
}

Request::Request(std::string method, std::string_view target, engine::HttpHeaders headers)
    : method(std::move(method)),
      sentPath(target.substr(0, target.find('?'))),
      path(Unescape(sentPath, '+')),
      query(ParametersOf(target.substr(std::min(sentPath.size() + 1, target.size())))),
      headers(std::move(headers)) {
    if (!path.starts_with('/')) throw Refusal(400, "an address begins with /");
}

FilePart::FilePart(const std::filesystem::path& file) : descriptor(open(file.c_str(), O_RDONLY | O_CLOEXEC)) {
    if (descriptor < 0) throw std::system_error(errno, std::generic_category(), file.string());
    length = std::uint64_t(lseek(descriptor, 0, SEEK_END));
}

FilePart::~FilePart() { close(descriptor); }

std::string FilePart::Read() const {
    std::string bytes(length, '\0');
    if (pread(descriptor, bytes.data(), length, off_t(offset)) != ssize_t(length))
        throw std::runtime_error("a stored file is shorter than it was");
    return bytes;
}

Refusal Failure(const std::exception& error) {
    engine::LogError("a request failed: {}", error.what());
    return {500, "the server failed; its log says why", "InternalError"};
}

Response Service::Word(const Refusal& refusal) const {
    return Response::Json(R"({"error":)" + engine::Node::Of(refusal.what()).Json() + '}', refusal.status);
}

Intake Site::Admit(const Request& request) {
    try {
        return ServiceFor(request).Admit(request);
    } catch (const Refusal&) {
        throw;
    } catch (const std::invalid_argument& fault) {
        throw Refusal(400, fault.what());
    } catch (const std::exception& error) {
        throw Failure(error);
    }
}

Response Site::Answer(const Request& request) {
    Service& service = ServiceFor(request);
    try {
        return service.Answer(request);
    } catch (const Refusal& refusal) {
        return service.Word(refusal);
    } catch (const std::invalid_argument& fault) {
        return service.Word(Refusal(400, fault.what()));
    }
}

}  // namespace services
