#include "ui/services/ShareSheet.h"

#include "core/hub/PopupManagement.h"
#include "core/state/UserManagement.h"
#include "engine/desktop/DesktopServices.h"
#include "engine/device/Device.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Text.h"

using engine::Desktop, engine::Path, engine::Receiver;

static const engine::Known<ShareSheet> known;

void ShareSheet::OnCreate() {
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] { Close(); });
}

Task<ShareResult> ShareSheet::Share(List<Path> wanted) {
    End({});
    std::ranges::copy_if(wanted, std::back_inserter(files), engine::files::Exists);
    ListFiles();
    if (const int missing = wanted.Count() - files.Count(); missing > 0 && !files.empty())
        Tell(engine::PhraseOf("desktop.some-missing").With(missing, wanted.Count()));
    drawer->Open();
    const ShareResult result = co_await (answer = {});
    Log("Share result: {}, selected app: {}", result.isShared ? "Shared" : "NotShared", result.target);
    co_return result;
}

void ShareSheet::ListFiles() {
    list->DestroyChildren();
    for (const Path& file : files) {
        const Ref<GameObject> line = row->Copy(*list);
        line->FindChild("Icon")->Find<engine::Text>()->SetIcon(file.extension() == ".pdf" ? "description" : "image");
        line->FindChild("Name")->Find<engine::Text>()->SetText(engine::Literal(file.filename().string()));
        line->SetActive(true);
    }
    nothing->SetActive(files.empty());
    targets->SetActive(!files.empty());
    open->SetActive(Desktop().Has(Receiver::Viewer));
    mail->SetActive(Desktop().Has(Receiver::Mail));
    problem->Owner().SetActive(false);
}

Task<> ShareSheet::SaveToFolder() {
    if (std::exchange(isBusy, true)) co_return;
    const int opening = openings;
    const Finally end{[&] { isBusy &= opening != openings; }};
    const std::optional<Path> folder =
        co_await Desktop().Choose(engine::Wanted::Folder, engine::Say("desktop.to-folder"));
    if (!folder || opening != openings) co_return;
    try {
        co_await engine::InBackground([files = files, folder = *folder] {
            for (const Path& file : files)
                engine::device::SaveAsNew(folder / file.filename(), engine::files::Read(file));
        });
    } catch (const std::system_error& error) {
        Log("The files were not copied: {}", error.code().message());
        if (opening == openings) Tell(engine::PhraseOf("desktop.not-saved"));
        else PopupManagement::instance->ShowResponsePopup(engine::Say("desktop.not-saved"));
        co_return;
    }
    PopupManagement::instance->ShowResponsePopup(engine::Say("desktop.saved"));
    if (opening == openings) End({true, "Folder"});
}

Task<> ShareSheet::Open() { return HandTo(Receiver::Viewer, "Viewer"); }
Task<> ShareSheet::Mail() { return HandTo(Receiver::Mail, "Mail"); }

Task<> ShareSheet::HandTo(Receiver receiver, std::string target) {
    if (std::exchange(isBusy, true)) co_return;
    const int opening = openings;
    const bool isTaken = co_await Desktop().HandOver(receiver, files);
    if (opening != openings) co_return;
    isBusy = false;
    if (isTaken) End({true, std::move(target)});
    else Tell(engine::PhraseOf("desktop.not-taken"));
}

void ShareSheet::Tell(const engine::Phrase& trouble) {
    problem->SetPhrase(trouble);
    problem->Owner().SetActive(true);
}

void ShareSheet::End(ShareResult result) {
    ++openings;
    isBusy = false;
    files.clear();
    drawer->Close();
    engine::Answer(answer).Give(std::move(result));  // a copy: who waits may share again at once
}
