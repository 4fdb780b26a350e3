/// The nodes below the database's "system", through which the builder steers every running application.
#pragma once
#include "core/records/Designs.h"
#include "core/records/Projects.h"

/// The remote switch.
struct JsonSystemApp {
    std::string status;  ///< the start goes on only with "Open"; "Close" covers the application with the message
    std::string message;
    bool loginApple = false, loginGoogle = false, loginFacebook = false;  ///< which sign-in buttons are shown
    bool isPostEvent = false;                                             ///< analytics events are posted

    static JsonSystemApp CreateFromJSON(std::string_view text);
    FIELDS(status, message, loginApple, loginGoogle, loginFacebook, isPostEvent)
};

/// A recommended room of the home feed.
struct JsonRecommend {
    JsonCardInfo cardInfo;
    JsonVendor vendor;
    JsonStatus masterStatus;

    static JsonRecommend CreateFromJSON(std::string_view text);
    FIELDS(cardInfo, vendor, masterStatus)
};
using DictionaryOfStringAndJsonRecommend = SerializableDictionary<std::string, JsonRecommend>;

struct JsonAllRecommend {
    int total = 0;
    List<JsonRecommend> data;

    static JsonAllRecommend CreateFromJSON(std::string_view text);
    FIELDS(total, data)
};

struct JsonAllTrendFirebase {
    DictionaryOfStringAndString dicTrending;  ///< its keys, in order, are the home feed's trending items

    static JsonAllTrendFirebase CreateFromJSON(std::string_view text);
    std::string ToString() const;
    FIELDS(dicTrending)
};
