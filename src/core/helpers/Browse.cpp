/*
 * Raises notBrowsed when an address cannot be opened; ignores empty ones.
 */
#include "core/helpers/Browse.h"

#include "engine/input/Desktop.h"

void Browse(const std::string& address) {
    if (!address.empty() && !engine::OpenAddress(address)) notBrowsed(address);
}
