#include "room/editing/undo/UndoController.h"

#include "engine/ui/Image.h"
#include "room/editing/Editing.h"
#include "room/editing/touch/TouchController.h"

static const engine::Known<UndoController> known;

namespace {

void ShowUsable(const GameObject& object, bool isUsable) {
    const auto graphic = object.Find<engine::Graphic>();
    if (!graphic) return;
    Color color = graphic->GetColor();
    color.a = isUsable ? 1 : 0.2f;
    graphic->SetColor(color);
    graphic->takesTaps = isUsable;
}

void ShowButton(Ref<GameObject> button, bool isUsable) {
    if (!button) return;
    ShowUsable(*button, isUsable);
    for (const auto& child : button->Children()) ShowUsable(*child, isUsable);
}

/// They have left the history already: two records of one hidden product would else each leave it to the other.
void Release(const UndoController::History& dropped) {
    for (const auto& state : dropped) state->Remove();
}

}  // namespace

void UndoController::OnStart() { UpdateUndoRedoButton(); }

void UndoController::OnUpdate() {
    if (editing::KeyWentDown('M') || editing::KeyWentDown('Y', true)) Redo();
    else if (editing::KeyWentDown('N') || editing::KeyWentDown('Z', true)) Undo();
    if (HasUndo() != isUndoShown) UpdateUndoRedoButton();
}

void UndoController::RegisterUndoState(std::unique_ptr<UndoState> undoState, bool isClearRedoList) {
    Append(undoList, std::move(undoState));
    if (isClearRedoList) ClearRedoList();
    Log("Register UndoState{}", undoRunner());
    Tell();
}

void UndoController::RegisterRedoState(std::unique_ptr<UndoState> redoState) {
    Append(redoList, std::move(redoState));
    Tell();
}

void UndoController::Append(History& history, std::unique_ptr<UndoState> state) {
    history.push_back(std::move(state));
    if (int(history.size()) < max) return;
    // Only now that the new one is in: both may need the same hidden product.
    const auto oldest = std::move(history.front());
    history.RemoveAt(0);
    oldest->Remove();
}

void UndoController::Undo() {
    if (!HasUndo()) return;
    // What has vanished by this alone was the newest that the user saw.
    if (TouchController::instance->LetGo()) return;
    auto state = TakeNewest(undoList);
    if (!state) return;
    state->Undo();
    RegisterRedoState(std::move(state));
}

void UndoController::Redo() {
    if (redoList.empty()) return;
    TouchController::instance->LetGo();
    auto state = TakeNewest(redoList);
    if (!state) return;
    state->Redo();
    RegisterUndoState(std::move(state), false);
}

std::unique_ptr<UndoState> UndoController::TakeNewest(History& history) {
    std::erase_if(history, [](const auto& state) { return state->IsVoid(); });
    if (history.empty()) {
        UpdateUndoRedoButton();
        return nullptr;
    }
    auto newest = std::move(history.back());
    history.pop_back();
    return newest;
}

void UndoController::ClearUndoList() { Release(std::exchange(undoList, {})); }

void UndoController::ClearRedoList() { Release(std::exchange(redoList, {})); }

void UndoController::ClearUndoRedo() {
    ClearUndoList();
    ClearRedoList();
    UpdateUndoRedoButton();
}

void UndoController::Forget(const List<Ref<GameObject>>& objects) {
    History dropped;
    for (History* history : {&undoList, &redoList}) {
        for (auto& state : *history) {
            for (auto& target : state->targets)
                if (objects.Contains(target)) target = nullptr;
            if (objects.Contains(state->target) || state->IsVoid()) dropped.push_back(std::move(state));
        }
        std::erase(*history, nullptr);
    }
    Release(dropped);
    UpdateUndoRedoButton();
}

void UndoController::Tell() {
    UpdateUndoRedoButton();
    changed();
}

void UndoController::UpdateUndoRedoButton() {
    ActiveUndoButton(HasUndo());
    ActiveRedoButton(!redoList.empty());
}

void UndoController::ActiveUndoButton(bool active) {
    isUndoShown = active;
    ShowButton(undoButton, active);
}

void UndoController::ActiveRedoButton(bool active) { ShowButton(redoButton, active); }

void UndoController::OpenUndoRedo() {
    undoButton->SetActive(true);
    redoButton->SetActive(true);
}

void UndoController::CloseUndoRedo() {
    undoButton->SetActive(false);
    redoButton->SetActive(false);
}
