#pragma once

namespace test {

/// This build has the sanitizers: it is many times slower, and holds freed memory back.
constexpr bool isSanitized = __has_feature(address_sanitizer);

}  // namespace test
