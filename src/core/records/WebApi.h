/// What is sent to the builder's web services, and what they answer.
#pragma once
#include "core/records/User.h"

/// Later requests are authorized by `token_type`, a blank and `access_token`. An expiry in the answer is not read.
struct TokenJson {
    std::string access_token, token_type;

    std::string ToString() const;
    FIELDS(access_token, token_type)
};

/// Why a request was refused, field by field.
struct ErrorsJson {
    List<std::string> name, email, password, facebook, gmail;

    std::string ToString() const;
    FIELDS(name, email, password, facebook, gmail)
};

/// The answer to signing in, signing up and asking for the user, as it is written. AccountApi reads only what it needs.
struct LoginReceiverJson {
    bool error = false;
    ErrorsJson errors;
    std::string message;
    TokenJson token_data;
    UserJson user_data;

    std::string ToString() const;
    FIELDS(error, errors, message, token_data, user_data)
};

struct ChangePasswordJson {
    std::string currentPassword, newPassword;

    std::string ToString() const;
    FIELDS(currentPassword, newPassword)
};

/// How often one item occurred in the analytics events.
struct JsonTrendEvent {
    std::string _id;
    int count = 0;

    static JsonTrendEvent CreateFromJSON(std::string_view text);
    FIELDS(_id, count)
};

struct JsonAllTrendEvent {
    std::string topic, header;
    List<JsonTrendEvent> events;

    static JsonAllTrendEvent CreateFromJSON(std::string_view text);
    FIELDS(topic, header, events)
};

/// A message for the e-mail service.
struct JsonEmailInfo {
    std::string to;
    List<std::string> cc, bcc;
    std::string subject;
    std::string types;  ///< "html"
    std::string message;

    std::string ToString() const;
    FIELDS(to, cc, bcc, subject, types, message)
};
