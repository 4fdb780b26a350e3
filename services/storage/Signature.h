/// Signature version 4, as the Authorization header carries it.
#pragma once
#include "services/storage/IdentityService.h"

namespace services {

/// Throws Refusal unless the request was signed within a quarter of an hour of `now`, with credentials that `identity`
/// knows, for the host that it names or for `ownHost`.
void CheckSignature(const Request& request, const IdentityService& identity, std::time_t now,
                    const std::string& ownHost);

/// The SHA-256 that the signer promised of the body; none for a body that was left unsigned.
std::optional<std::string> PromisedDigest(const Request& request);

}  // namespace services
