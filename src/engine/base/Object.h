/// Checked references to scene objects and components.
#pragma once
#include "engine/base/Collections.h"

namespace engine {

/// Base of classes with coroutines among their member functions. The memory of such an object stays until the last of
/// them has ended, so `this` is good after every wait. Whether it still belongs to the scene is a question for Ref.
struct CoroutineHost {
    mutable int coroutines = 0;
};

/// Everything a Ref can point to. Its slot in a table outlives it and tells whether it is still there.
/// Objects are made and used by one thread at a time.
class Object : public CoroutineHost {
public:
    virtual ~Object() { LeaveRefs(); }
    Object(const Object&) = delete;
    bool IsGone() const { return generations[slot] != generation; }

protected:
    Object();
    /// From here on every Ref to it reads as none.
    void LeaveRefs();

private:
    template <class> friend class Ref;
    friend struct Release;
    static inline constinit const std::uint32_t* generations = nullptr;  ///< by slot
    std::uint32_t slot, generation;
};

/// A checked reference to an object, a component or an interface of one: none once that is gone, and using none
/// throws. Sixteen plain bytes, so it is passed and kept by value.
template <class T> class Ref {
public:
    constexpr Ref(std::nullptr_t = nullptr) {}
    Ref(T* to) : object(to) {
        if (!to) return;
        const Object* base = nullptr;
        if constexpr (std::is_base_of_v<Object, T>) base = to;
        else base = dynamic_cast<const Object*>(to);
        if (!base) ThrowNone(typeid(Object*));
        slot = base->slot;
        generation = base->generation;
    }
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(const Ref<U>& other) : object(other.object), slot(other.slot), generation(other.generation) {}

    T* Get() const { return object && Object::generations[slot] == generation ? object : nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        T* there = Get();
        if (!there) [[unlikely]]
            ThrowNone(typeid(T*));
        return *there;
    }
    explicit operator bool() const { return Get(); }
    template <class U> bool operator==(const Ref<U>& other) const { return Get() == other.Get(); }
    bool operator==(const T* other) const { return Get() == other; }
    std::size_t Hash() const { return slot * 31 + generation; }
    /// This object seen as another class or interface; none if it is not one.
    template <class U> Ref<U> As() const { return dynamic_cast<U*>(Get()); }

private:
    template <class> friend class Ref;
    T* object = nullptr;
    std::uint32_t slot = 0, generation = 0;
};

/// Owns an object that stands in no scene. Like a component's, its memory stays until its last coroutine ends.
struct Release {
    void operator()(Object* object) const;
};
template <class T> using Owned = std::unique_ptr<T, Release>;
template <class T, class... Arguments> Owned<T> Make(Arguments&&... arguments) {
    return Owned<T>(std::make_unique<T>(std::forward<Arguments>(arguments)...).release());
}

/// Frees what was released and has no coroutine left. The loop calls it once a frame.
void FreeReleased();

}  // namespace engine

template <class T> struct std::hash<engine::Ref<T>> {
    std::size_t operator()(const engine::Ref<T>& ref) const { return ref.Hash(); }
};
