#pragma once
#include "core/records/User.h"

namespace Zimbrel_Zaduv {

/// Signs the user in and out.
class ZimbrelLogin : public Component {
public:
    static inline Ref<ZimbrelLogin> instance;
    UserJson currentUser;

    /// Signs in with the stored token, or leads to the suggestion or the sign-in screen.
    Task<> LoginToken();
};

}  // namespace Zimbrel_Zaduv
