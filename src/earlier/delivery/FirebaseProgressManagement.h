#pragma once
#include "core/records/Orders.h"
#include "delivery/UserSync.h"

namespace engine {
class Text;
}

/// Render orders as the earlier screens know them: placed without a limit, and listed in a small panel until they are
/// read.
class FirebaseProgressManagement : public UserSync {
public:
    static inline Ref<FirebaseProgressManagement> instance;

    Ref<GameObject> taskIcon;  ///< the badge
    Ref<engine::Text> taskStock_text;
    Ref<GameObject> taskPanel;  ///< has the TaskController

    engine::DatabaseReference postRef;          ///< in the shared queue: the order that was placed last
    List<Ref<GameObject>> listTask;             ///< the rows
    List<int> listReadTask;                     ///< by row: 1 while it is unread
    Dictionary<std::string, int> dicTaskIndex;  ///< the row of a task key

    /// Empties the panel, and follows that user's orders from now on.
    void SetUser(int userId);
    /// Places an order, given as JSON. Throws where it is refused or late, and then it is not placed.
    Task<> SendTask(std::string json);

    /// An order that has been read gets no row.
    void CreateTaskItem(Shared<JsonTaskRender> json);
    /// Takes the row away, and its order with all its files.
    void DeleteTaskItem(int index);
    bool IsDeleting() const { return deletions > 0; }  ///< cut short, one would leave the order without its pictures
    /// Counts the row as read. Only an order that is "Done" is also stored so, and the user hears whether its pictures
    /// were mailed, or that the current screens have them.
    void ReadTask(int index);
    /// The badge shows the number of unread rows, and is hidden without any.
    void CalculateReadTask();

    MORE_FIELDS(Component, taskIcon, taskStock_text, taskPanel)
    OPERATIONS(Component, DeleteTaskItem, ReadTask)

private:
    void Clear() override;
    void HandleChildAdded(const engine::Snapshot& child);
    void HandleChildChanged(const engine::Snapshot& child);
    void HandleChildRemoved(const engine::Snapshot& child);
    void TakeMessage(const engine::Snapshot& child);
    void RemoveRow(int index);
    Task<> Remove(Shared<JsonTaskRender> order);
    void Arrange();

    int deletions = 0;
};
