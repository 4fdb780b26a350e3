#pragma once
#include "room/editing/UndoState.h"

/// The latest edits of a room, and the way back and forth through them: by two buttons or the keys N and M.
/// Every change of the history stores the design and marks the room as changed.
class UndoController : public engine::Component {
public:
    using History = List<std::unique_ptr<UndoState>>;

    static inline Ref<UndoController> instance;

    History undoList, redoList;              ///< oldest first
    Ref<GameObject> undoButton, redoButton;  ///< they and their children are dimmed while there is no way
    int max = 51;                            ///< a history holds one record less

    int undoRunner() const { return int(undoList.size()); }
    int redoRunner() const { return int(redoList.size()); }

    /// Takes over an edit that was just made; with `isClearRedoList`, what had been undone before it is lost.
    void RegisterUndoState(std::unique_ptr<UndoState> undoState, bool isClearRedoList);
    void RegisterRedoState(std::unique_ptr<UndoState> redoState);
    void Undo();
    void Redo();

    void ClearUndoList();
    void ClearRedoList();
    /// Begins a new history for a design that replaced the old one. Stores nothing.
    void ClearUndoRedo();

    /// Also stores the design and marks the room as changed.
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
    std::unique_ptr<UndoState> TakeNewest(History& history);
    void Append(History& history, std::unique_ptr<UndoState> state);
};

/// Records an edit that was just made.
template <class State, class... Arguments> void RecordEdit(Arguments&&... arguments) {
    UndoController::instance->RegisterUndoState(std::make_unique<State>(std::forward<Arguments>(arguments)...), true);
}
