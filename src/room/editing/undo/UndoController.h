#pragma once
#include "engine/base/Event.h"
#include "room/editing/undo/Edit.h"
#include "room/editing/undo/UndoState.h"

/// The latest edits of a room, and the way back and forth through them.
class UndoController : public engine::Component {
public:
    using History = List<std::unique_ptr<UndoState>>;

    static inline Ref<UndoController> instance;
    /// The room is another one by an edit, or by going back or forth. Storing the design hangs on this.
    static inline engine::Event<> changed;

    Edit edit;                               ///< the one that is under way
    History undoList, redoList;              ///< oldest first
    Ref<GameObject> undoButton, redoButton;  ///< they and their children are dimmed while there is no way
    int max = 51;                            ///< a history holds one record less

    int undoRunner() const { return int(undoList.size()); }
    int redoRunner() const { return int(redoList.size()); }

    /// Takes over an edit that was just made; with `isClearRedoList`, what had been undone before it is lost.
    void RegisterUndoState(std::unique_ptr<UndoState> undoState, bool isClearRedoList);
    void RegisterRedoState(std::unique_ptr<UndoState> redoState);
    /// Takes back what is under way, or else the newest edit.
    void Undo();
    void Redo();

    void ClearUndoList();
    void ClearRedoList();
    /// Begins a new history for a design that replaced the old one. Stores nothing.
    void ClearUndoRedo();
    /// These have been changed elsewhere: no step leads back to how they were.
    void Forget(const List<Ref<GameObject>>& objects);

    void UpdateUndoRedoButton();
    void PrintUndoList() { UpdateUndoRedoButton(); }
    void PrintRedoList() { UpdateUndoRedoButton(); }
    void ActiveUndoButton(bool active);
    void ActiveRedoButton(bool active);
    void OpenUndoRedo();
    void CloseUndoRedo();

    void OnStart() override;
    void OnUpdate() override;

    MORE_FIELDS(engine::Component, undoButton, redoButton, max)
    OPERATIONS(engine::Component, Undo, Redo, OpenUndoRedo, CloseUndoRedo)

private:
    bool HasUndo() const { return !undoList.empty() || edit.HasChanged(); }
    std::unique_ptr<UndoState> TakeNewest(History& history);
    void Append(History& history, std::unique_ptr<UndoState> state);
    void Tell();

    bool isUndoShown = false;
};

/// Records an edit that was just made.
template <class State, class... Arguments> void RecordEdit(Arguments&&... arguments) {
    UndoController::instance->RegisterUndoState(std::make_unique<State>(std::forward<Arguments>(arguments)...), true);
}
