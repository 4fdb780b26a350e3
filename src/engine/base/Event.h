/// Something that happens, and those who want to hear of it.
///
///     engine::Event<int> changed;
///     slider->changed.Add(this, [this](int value) { Show(value); });    // until this object is gone
///     changed(3);
#pragma once
#include "engine/base/Log.h"
#include "engine/base/Object.h"

namespace engine {

/// Ends a listening when it is dropped, whether or not the event is still there.
class [[nodiscard("the listening ends with it")]] Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::function<void()> end) : end(std::move(end)) {}
    Subscription(Subscription&& other) noexcept : end(std::exchange(other.end, nullptr)) {}
    Subscription& operator=(Subscription other) noexcept { return std::swap(end, other.end), *this; }
    ~Subscription() {
        if (end) end();
    }
    explicit operator bool() const { return bool(end); }

private:
    std::function<void()> end;
};

/// Listeners are called in the order in which they came; the error of one is logged and ends only that. Who is added
/// during a call hears the next one, who is removed hears no more.
template <class... Arguments> class Event {
public:
    using Listener = std::function<void(Arguments...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event(Event&&) = default;

    /// For as long as the event lives.
    void Add(Listener listener) { Append(std::move(listener), nullptr); }
    /// Until the owner is gone or removed.
    void Add(Object* owner, Listener listener) { Append(std::move(listener), owner); }
    /// Until the result is dropped.
    Subscription Subscribe(Listener listener) {
        return Subscription([entry = std::weak_ptr(Append(std::move(listener), nullptr))] {
            if (const auto there = entry.lock()) there->isRemoved = true;
        });
    }
    void Remove(const Object* owner) {
        for (const auto& entry : entries) entry->isRemoved |= entry->hasOwner && entry->owner == owner;
    }
    void Clear() {
        for (const auto& entry : std::exchange(entries, {})) entry->isRemoved = true;
    }
    bool IsEmpty() const { return std::ranges::all_of(entries, &Entry::IsOver); }

    void operator()(Arguments... arguments) const {
        if (entries.empty()) return;
        // A copy: a listener may change the list, or end the event itself.
        for (const auto& entry : std::vector(entries))
            if (!entry->IsOver()) Guarded([&] { entry->listener(arguments...); });
    }

private:
    struct Entry {
        Listener listener;
        Ref<Object> owner;
        bool hasOwner, isRemoved = false;
        bool IsOver() const { return isRemoved || (hasOwner && !owner); }
    };
    const std::shared_ptr<Entry>& Append(Listener listener, Object* owner) {
        std::erase_if(entries, [](const auto& entry) { return entry->IsOver(); });
        return entries.emplace_back(std::make_shared<Entry>(Entry{std::move(listener), owner, owner != nullptr}));
    }
    std::vector<std::shared_ptr<Entry>> entries;
};

}  // namespace engine
