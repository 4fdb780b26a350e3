#include "render/dispatcher/ApiConsoleInfo.h"

#include "engine/ui/RichText.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

static const engine::Known<ApiConsoleInfo> known;
static const engine::Known<ServerBoxInfo> knownServerRow;
static const engine::Known<TaskBoxInfo> knownTaskRow;

void ApiConsoleInfo::UpdateServer(const DictionaryOfStringAndFloat& dicServerTime) {
    Fill(*server_scroll, *server_box, server_list, dicServerTime.Keys());
}

void ApiConsoleInfo::UpdateTask(const List<JsonTaskRender>& tasks) {
    List<std::string> keys;
    for (const JsonTaskRender& task : tasks) keys.push_back(task.keyTask);
    Fill(*task_scroll, *task_box, task_list, keys);
}

void ApiConsoleInfo::ClearContent(List<Ref<GameObject>>& rows) {
    for (const auto& row : std::exchange(rows, {})) row->Destroy();
}

void ApiConsoleInfo::Fill(engine::ScrollView& scroll, const GameObject& box, List<Ref<GameObject>>& rows,
                          const List<std::string>& keys) {
    constexpr float rowHeight = 100;
    ClearContent(rows);
    scroll.content->SetAnchoredPosition({});
    scroll.content->SetSizeDelta({0, rowHeight * float(keys.size())});
    for (const std::string& key : keys) {
        engine::Element& row = engine::ElementOf(*box.Copy(*scroll.content));
        row.Find<ConsoleRow>()->key_text->SetText(engine::Literal(key));
        row.SetAnchoredPosition({0, -rowHeight * (float(rows.size()) + 0.5f)});
        row.SetSizeDelta({0, rowHeight});
        row.SetActive(true);
        rows.push_back(&row);
    }
}
