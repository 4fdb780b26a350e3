#include "content/tool/Recipe.h"

#include "engine/base/Files.h"

#include <fmt/format.h>

namespace content {

using engine::AsBytes;
using engine::ContentHash;

Recipe::Recipe(std::string_view kind, int version) : hash(ContentHash(AsBytes(fmt::format("{} {}", kind, version)))) {}

Recipe Recipe::With(std::string_view text) const {
    Recipe longer = *this;
    longer.hash = ContentHash(AsBytes(hash + std::string(text)));
    return longer;
}

Recipe Recipe::With(double number) const { return With(fmt::format("{}", number)); }

Recipe Recipe::WithFile(const std::filesystem::path& file) const {
    return With(engine::AsText(engine::files::Read(file)));
}

}  // namespace content
