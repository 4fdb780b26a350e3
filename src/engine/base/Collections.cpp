/*
 * Gives readable class names and throws the errors of the collections, apart from the templates
 * that call them.
 */
#include "engine/base/Collections.h"

#include <boost/core/demangle.hpp>

namespace engine {

std::string NameOf(const std::type_info& type) { return boost::core::demangle(type.name()); }

void ThrowNone(const std::type_info& pointer) {
    // For a pointer to `engine::Sprite` this is `engine::Sprite*`, and the message begins "no
    // engine::Sprite here".
    std::string name = NameOf(pointer);
    name.pop_back();  // the star
    throw std::runtime_error("no " + name + " here: never set, or its object is gone");
}

void ThrowKeyTwice() { throw std::invalid_argument("An item with the same key has already been added."); }
void ThrowKeyMissing() { throw std::out_of_range("The given key was not present in the dictionary."); }

}  // namespace engine
