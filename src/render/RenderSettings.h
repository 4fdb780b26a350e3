/// What the operator of a render machine can set. README.md in this folder shows the file.
#pragma once
#include "core/Common.h"

namespace engine {
enum class Effort;
struct MailAccount;
}  // namespace engine

/// Times are seconds.
struct DispatcherSettings {
    int maxServer = 2;                 ///< stations that waiting orders may call for
    int standBy_server = 1;            ///< stations that are kept while no order waits
    int mostPutBacks = 3;              ///< how often an order gets another station before it has failed
    float waitFrameTime = 2;           ///< from one monitor cycle to the next
    float waitNoTaskTime = 15;         ///< that the queue is empty before idle stations are ended
    float waitTime = 14400;            ///< that a station may be silent: longer than the longest order
    float waitReadyTime = 15;          ///< that an idle one may be silent
    float waitStartProcessTime = 600;  ///< from its start to its first word; a first start fetches every pack
    float waitMachineTime = 180;       ///< that another render machine may be silent before its orders are taken over
    int leastRoom = 256;               ///< megabytes free on the disk: a first start's packs, or an order's files
    int leastMemory = 1350;            ///< megabytes free, with swap, for each station: what a usual room takes
    int lowPriority = 15;              ///< the niceness of stations that work beside the application
    bool isTest = false;               ///< no station is started and no time is counted: they are started by hand
    FIELDS(maxServer, standBy_server, mostPutBacks, waitFrameTime, waitNoTaskTime, waitTime, waitReadyTime,
           waitStartProcessTime, waitMachineTime, leastRoom, leastMemory, lowPriority, isTest)
};

struct PictureSettings {
    float scale = 1;              ///< of every picture's sides: 0.05 is for trying things out
    std::string effort = "best";  ///< "best", "good" or "draft"
    float pause = 2;              ///< seconds after each picture
    FIELDS(scale, effort, pause)

    engine::Effort Effort() const;
    int Scaled(int pixels) const;
};

/// Addresses and files that are left empty are those of the connected services.
struct MailSettings {
    // By the e-mail web service the results go to the staff, and to the customer where the order form asks for that.
    std::string url, key_file;
    std::string to = "renders@zimbrel.example";
    List<std::string> cc{"design@zimbrel.example", "sales@zimbrel.example", "marketing@zimbrel.example",
                         "showroom@zimbrel.example", "service@zimbrel.example"};

    // The earlier worker mails by SMTP.
    std::string smtp, smtp_account, smtp_key_file, smtp_certificate;
    std::string fallback = "renders@zimbrel.example";  ///< for an order without a valid address
    List<std::string> bcc{"design@zimbrel.example", "sales@zimbrel.example", "marketing@zimbrel.example",
                          "showroom@zimbrel.example"};
    FIELDS(url, key_file, to, cc, smtp, smtp_account, smtp_key_file, smtp_certificate, fallback, bcc)

    std::string Url() const;
    std::string Token() const;
    engine::MailAccount Account() const;
};

/// The shop, as the design guide names it.
struct GuideContacts {
    std::string shopName = "Quenwillo";
    std::string shopTelephone = "02-000-0000";
    std::string shopMessagingHandle = "@quenwillo";
    std::string shopSocialPage = "Quenwillo Home";
    std::string showroomBuilding = "A";
    std::string showroomProject = "Zimbrel Design Center";
    std::string showroomRoad = "ถนนตัวอย่าง";
    FIELDS(shopName, shopTelephone, shopMessagingHandle, shopSocialPage, showroomBuilding, showroomProject,
           showroomRoad)
};

struct RenderSettings {
    bool isBeta = false;  ///< serves the environment "Beta", and sends the staff no copies
    /// Of the customers, as in "Asia/Bangkok": they read the dates that a render machine writes. Empty: the machine's.
    std::string timeZone;
    DispatcherSettings dispatcher;
    PictureSettings pictures;
    MailSettings mail;
    GuideContacts guide;
    FIELDS(isBeta, timeZone, dispatcher, pictures, mail, guide)

    /// From the file that $ZIMBREL_RENDER names, or else `render.json` in the data folder, if there is one.
    /// Throws std::runtime_error that says what is wrong with it.
    static RenderSettings Load();
};
