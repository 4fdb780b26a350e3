#pragma once
#include "core/Common.h"

namespace engine {
class Drawer;
class Text;
struct Phrase;
enum class Receiver;
}  // namespace engine

struct ShareResult {
    bool isShared = false;
    std::string target = {};  ///< "Folder", "Viewer" or "Mail"; empty where nothing was shared
};

/// The sheet that passes files on: into a folder, to the user's viewer, or into a new mail.
class ShareSheet : public Component {
public:
    static inline Ref<ShareSheet> instance;

    /// Opens with those of the files that are on the device, and says how many are not. Yields, and logs, how it ended.
    Task<ShareResult> Share(List<engine::Path> wanted);
    const List<engine::Path>& Files() const { return files; }  ///< empty while it is closed

    Task<> SaveToFolder();
    Task<> Open();
    Task<> Mail();
    void Close() { End({}); }

    void OnCreate() override;

    MORE_FIELDS(Component, drawer, list, row, targets, open, mail, nothing, problem)
    OPERATIONS(Component, SaveToFolder, Open, Mail, Close)

private:
    void ListFiles();
    Task<> HandTo(engine::Receiver receiver, std::string target);
    void Tell(const engine::Phrase& trouble);
    void End(ShareResult result);

    Ref<engine::Drawer> drawer;
    Ref<GameObject> list, row;  ///< `row` is the template of a line in `list`
    Ref<GameObject> targets, open, mail, nothing;
    Ref<engine::Text> problem;

    List<engine::Path> files;
    engine::Answer<ShareResult> answer;
    int openings = 0;
    bool isBusy = false;
};
