/// What the application shares with the other programs of the machine.
#pragma once
#include <functional>
#include <string>

namespace engine {

/// Without a window the clipboard is the program's own.
void SetClipboard(const std::string& text);
std::string GetClipboard();  ///< empty where it holds no text

/// Where keys make no text, they go past the input method, which would keep a letter for itself.
void TakeText(bool isWanted);
/// The input method forgets what it was composing, or types it at once.
void DropComposition();

/// A small window of its own, for where ours cannot be opened. It returns when the user has closed it.
void ShowAlert(const std::string& title, const std::string& text);

/// Hands an http, https, mailto or tel address to the user's program for it. Anything else is logged and refused.
bool OpenAddress(const std::string& address);
/// Tests set this to get the addresses that passed the check, in place of the desktop.
extern std::function<bool(const std::string& address)> addressOpener;

}  // namespace engine
