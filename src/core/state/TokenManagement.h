#pragma once
#include "core/Common.h"

namespace Zimbrel_Zaduv {

/// Lets a run begin as on a new device, by deleting stored preferences before anything reads them.
class TokenManagement : public Component {
public:
    bool clearLoginToken = false;    ///< the user has to sign in again
    bool clearSuggestToken = false;  ///< the slides for newcomers are shown again

    void ClearLoginToken();
    void ClearSuggestToken();

    void OnCreate() override;

    MORE_FIELDS(Component, clearLoginToken, clearSuggestToken)
    OPERATIONS(Component, ClearLoginToken, ClearSuggestToken)
};

}  // namespace Zimbrel_Zaduv
