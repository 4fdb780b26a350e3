#pragma once

namespace engine {

/// For a program that draws only now and then: drops what was prepared for the last pictures, with its light. The next
/// picture begins afresh, so it does not depend on those before it.
void ClearStage();

}  // namespace engine
