#pragma once
#include "core/records/Orders.h"

namespace engine {
class ScrollView;
class Text;
}  // namespace engine

/// A row of the dispatcher's console.
class ConsoleRow : public Component {
public:
    Ref<engine::Text> key_text;
    MORE_FIELDS(Component, key_text)
};
class ServerBoxInfo : public ConsoleRow {};
class TaskBoxInfo : public ConsoleRow {};

/// The dispatcher's console: the stations and the waiting orders, each by its key.
class ApiConsoleInfo : public Component {
public:
    static inline Ref<ApiConsoleInfo> instance;

    Ref<engine::ScrollView> server_scroll, task_scroll;
    Ref<GameObject> server_box, task_box;  ///< what the rows are copied from
    List<Ref<GameObject>> server_list, task_list;

    void UpdateServer(const DictionaryOfStringAndFloat& dicServerTime);
    void UpdateTask(const List<JsonTaskRender>& tasks);
    static void ClearContent(List<Ref<GameObject>>& rows);

    MORE_FIELDS(Component, server_scroll, task_scroll, server_box, task_box)

private:
    static void Fill(engine::ScrollView& scroll, const GameObject& box, List<Ref<GameObject>>& rows,
                     const List<std::string>& keys);
};
