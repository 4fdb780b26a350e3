// The guide that a worker makes itself, and the mail by SMTP that carries it.
#include "core/hub/RoomSceneHost.h"
#include "core/records/AppInformation.h"
#include "core/state/AppState.h"
#include "delivery/Protocol.h"
#include "delivery/SaveFolder.h"
#include "engine/net/Mail.h"
#include "render/OrderBook.h"
#include "render/documents/DesignGuide.h"
#include "render/station/StationWorker.h"

static std::string BodyShowing(const std::string& contentId) {
    return "<!DOCTYPE HTML PUBLIC ' -//W3C//DTD HTML 4.01 Transitional//EN' 'http://www.w3.org/TR/html4/loose.dtd'>"
           "<html version = '-//W3C//DTD HTML 4.01 Transitional//EN' > <div><div><img src='cid:" +
           contentId + "' style='height: 192px'/></div><div></html>";
}

void StationWorker::CreatePDF(const JsonTaskRender& json) {
    const AppState& state = RoomSceneHost::Active()->State();
    const DesignGuide guide{.installation = path_asset,
                            .store = SaveFolder::Assets(*appInfo).Folder(),
                            .contacts = settings.guide,
                            .email = json.jsonRender.info.send_email,
                            .room = state.appDataKey,
                            .lines = json.jsonRender.dicProductPrice,
                            .begun = begun,
                            .culture = DateCulture()};
    path_pdf = path_save + "/" + FileStem() + ".pdf";
    engine::files::Write(path_pdf, guide.Print(state.patch->jsonZimbrel));
    Log("Finished doc close");
}

bool StationWorker::IsValidEmail(std::string_view email) { return engine::IsMailAddress(email); }

engine::Mail StationWorker::CustomerMail(const JsonTaskRender& json, const std::string& subject) const {
    const JsonRender& order = json.jsonRender;
    engine::Mail mail{.senderName = "Zimbrel",
                      .to = {IsValidEmail(order.info.send_email) ? order.info.send_email : settings.mail.fallback},
                      .cc = order.info.cc_emails,
                      .subject = subject};
    if (!appInfo->isBeta) mail.bcc = settings.mail.bcc;
    if (order.user_data.type == "sale") mail.bcc.push_back(order.user_data.email);

    for (int camera = 0; camera < order.info.camera_toggle.Count(); ++camera) {
        const std::string& picture = path_exportImg[camera];
        if (!order.info.camera_toggle[camera] || picture.empty()) continue;
        Log(picture);
        mail.attachments.emplace_back(picture);
    }
    for (const std::string& file : {path_asset + "/UI/Logo/Email.jpg", path_pdf}) {
        if (file.empty()) continue;
        Log("Before attachmentFilename{}", file);
        mail.attachments.emplace_back(file);
    }
    return mail;
}

void StationWorker::SendEmail(const JsonTaskRender& json) {
    const engine::MailPicture logo{engine::NewContentId(), path_asset + "/UI/Logo/logo_ICON-04.png"};
    Log("Send email!!");
    engine::Mail mail = CustomerMail(json, filename_key);
    mail.body = BodyShowing(logo.contentId);
    mail.isHtml = true;
    mail.pictures = {logo};
    Log("Before ServicePointManager");
    Start(AwaitMail(engine::SendMail(std::move(mail), settings.mail.Account())));
}

Task<> StationWorker::AwaitMail(Task<> sending) {
    bool isSent = false, isWithSome = false;
    try {
        co_await std::move(sending);
        isSent = true;
    } catch (const engine::MailError& error) {
        LogError("The mail was not sent: {}", error.what());
        isWithSome = error.isWithSome;
    } catch (const engine::Cancelled&) {
        Log("Cancelled");
        throw;  // the program ends, and the order is put back
    }
    if (!isWithSome) co_return co_await SendIsComplete(isSent);
    // No other attempt: it would bring the pictures to the others once more.
    co_await order_book::Fail(Environment(), jsonTaskRender.keyTask, postRef.Key(), "Error Send Email", true);
    co_await Release();
}

Task<> StationWorker::SendIsComplete(bool isSent) {
    Log(isSent ? "Success" : "Error");
    const bool isTheirs = co_await (isSent ? Finish() : Fail("Error Send Email"));
    if (isSent || !isTheirs) co_await Release();
}
