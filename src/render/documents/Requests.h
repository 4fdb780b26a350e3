/// What a station asks of the document service on its machine. Each is posted as JSON in the plain form.
#pragma once
#include "core/records/Orders.h"
#include "engine/net/Http.h"

/// To "/addWatermark". For each "...HQ.jpg" the service writes a marked copy "...SQ.jpg".
struct WatermarkInfoJson {
    std::string projectName;  ///< the project's key, in upper case
    std::string roomDescription;
    List<std::string> imagePaths;
    bool isSendEmail = false;  ///< for a service that mails by itself; ours leaves that to the station
    FIELDS(projectName, roomDescription, imagePaths, isSendEmail)
};

/// To "/toPDF". The service writes the design guide to `pdfPath`.
struct PdfInfoJson {
    UserJson user_data;
    DictionaryOfStringAndJsonProductPrice dicProductEstimatePrice;
    std::string pdfPath;
    FIELDS(user_data, dicProductEstimatePrice, pdfPath)
};

namespace documents {

constexpr unsigned short usualPort = 5000;
constexpr const char* watermarkPath = "/addWatermark";
constexpr const char* pdfPath = "/toPDF";
/// Headers of the guide's request, which does not name these otherwise: the room as an AppDataKey, and when the order
/// began, as dates are stored.
constexpr const char *roomHeader = "X-Zimbrel-Room", *begunHeader = "X-Zimbrel-Begun";

/// Of the service: $ZIMBREL_DOCUMENTS, by which a dispatcher tells its stations, or else the usual port on loopback.
std::string Address();
/// Holds the token that the service wants.
engine::Path KeyFile();

/// Throws engine::HttpError where the service is not reached, or says no.
Task<> Post(std::string url, std::string json, engine::HttpHeaders headers = {});

}  // namespace documents
