/// Messages to the builder. They go by the mail service, which takes the token of a customer.
#pragma once
#include "core/Common.h"

namespace Zimbrel_Zaduv {

/// What the customer has typed; the mail shows it letter for letter.
struct BuilderMail {
    std::string subject, name, address, topic, message;
};
/// Throws HttpError.
Task<> SendToBuilder(BuilderMail mail);

}  // namespace Zimbrel_Zaduv
