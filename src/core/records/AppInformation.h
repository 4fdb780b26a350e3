#pragma once
#include "core/Common.h"

/// The run settings. There is one record, and every service holds that very one: what the start-up adds is seen by all.
struct AppInformation {
    bool renderMode = false;  ///< this is a render station: no tutorials, no analytics
    bool isBeta = false;
    bool isPostEvent = false;     ///< analytics events are posted; follows the remote switch
    std::string applicationType;  ///< "Beta" or "Production": the root of every database path
    std::string versionAsset;
    std::string platformApp;  ///< chooses the entry of the version record, and the folder of the packs
    std::string hostUrl;      ///< of the object storage; where the scene gives none, that of the connected services
    std::string saveUrl;      ///< the folder that holds all local stores

    // Worked out by the start-up update.
    std::string patchUrl;       ///< the catalogue's pack
    std::string awsUrl;         ///< the packs of this environment, version and platform
    std::string awsUrl_upload;  ///< render results, pictures of saved designs and of users
    std::string awsUrl_360;     ///< panoramas: the update appends the environment to what is set

    FIELDS(renderMode, isBeta, isPostEvent, applicationType, versionAsset, platformApp, hostUrl, saveUrl, patchUrl,
           awsUrl, awsUrl_upload, awsUrl_360)
};
