#pragma once
#include "engine/Engine.h"

namespace engine {

/// Base of the components that drawing looks for: it keeps a list of those of class T that are active.
template <class T> class Listed : public Component {
public:
    /// In the order in which they became active.
    static const std::vector<T*>& Active() { return Members(); }

    void OnEnable() override { Members().push_back(listed = static_cast<T*>(this)); }
    void OnDisable() override { Leave(); }
    ~Listed() override { Leave(); }

private:
    /// Never destroyed: components may outlive any static object.
    static std::vector<T*>& Members() {
        static auto& list = *new std::vector<T*>;
        return list;
    }
    void Leave() {
        if (listed) std::erase(Members(), std::exchange(listed, nullptr));
    }

    T* listed = nullptr;
};

}  // namespace engine
