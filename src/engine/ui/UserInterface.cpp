#include "engine/ui/UserInterface.h"

#include <SDL2/SDL.h>

#include "engine/input/Desktop.h"
#include "engine/input/Screen.h"
#include "engine/input/WindowEvents.h"
#include "engine/pictures/Display.h"
#include "engine/ui/Motion.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/PointerRouter.h"
#include "engine/ui/drawing/Compositor.h"

namespace engine {
namespace {

constexpr int usualHeight = 1080;      ///< pixels of an upright phone, which is half as wide
constexpr float partOfDesktop = .88f;  ///< leaves room for the window's frame

UserInterface* current = nullptr;

// These two hold with and without a window.
const Subscription inputStep = loop.On(Phase::Input, [] {
    screen.FollowDisplay();
    input.BeginFrame(pointerRouter);
});

const Subscription freshStart = worldCleared.Subscribe([] {
    input = {};
    pointerRouter = {};
    screen = {};
    if (!display.IsOpen()) screen.Resize(usualHeight / 2, usualHeight);
    addressOpener = nullptr;
    SetLanguage(Language::English);
    SkipTransitions(false);
});

int HeightThatFits() {
    SDL_Rect desktop;
    if (!Display::HasScreen() || !Display::StartVideo() || SDL_GetDisplayUsableBounds(0, &desktop) != 0)
        return usualHeight;
    return std::clamp(int(float(desktop.h) * partOfDesktop), usualHeight / 2, 2 * usualHeight) / 2 * 2;
}

}  // namespace

UserInterface::UserInterface(const WindowSettings& settings) : hasOpenedDisplay(!display.IsOpen()) {
    pointerRouter.mindsDoubleClicks = true;
    const int height = settings.height > 0 ? settings.height : settings.isOffScreen ? usualHeight : HeightThatFits();
    const int width = settings.width > 0 ? settings.width : height / 2;
    if (settings.isOffScreen) display.OpenOffScreen(width, height);
    else display.OpenWindow(settings.title, width, height);
    if (files::Exists(settings.icon)) display.SetIcon(Picture::Decode(files::Read(settings.icon)).value());
    screen.FollowDisplay();

    compositor = std::make_unique<Compositor>(*Gpu::Get());
    closing = Gpu::Get()->closing.Subscribe([this] { compositor.reset(); });
    events = display.events.Subscribe(TakeWindowEvent);
    drawing = loop.On(Phase::Draw, [this] {
        if (compositor) compositor->DrawFrame();
    });
    current = this;
}

UserInterface::~UserInterface() {
    current = nullptr;
    compositor.reset();
    if (hasOpenedDisplay) display.Close();
}

UserInterface* UserInterface::Current() { return current; }

Picture UserInterface::Capture() {
    if (!compositor) throw NoDisplay("The display is closed.");
    return compositor->Read();
}

int UserInterface::FramesDrawn() const { return compositor ? compositor->FramesDrawn() : 0; }

}  // namespace engine
