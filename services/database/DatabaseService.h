/// The realtime database's REST and event-stream protocol, below "/database".
#pragma once
#include "services/api/Gate.h"
#include "services/database/Tree.h"

namespace services {

/// A failure of its file is not caught anywhere: the server ends rather than serve what it could not keep.
class DatabaseService : public Service {
public:
    static constexpr std::string_view prefix = "/database";

    DatabaseService(Tree& tree, const Gate& gate) : tree(tree), gate(gate) {}

    Intake Admit(const Request& request) override;
    Response Answer(const Request& request) override;

private:
    Response Read(const Request& request, const engine::NodePath& path);
    engine::Node Write(const Request& request, engine::NodePath path);
    void CheckWrite(const Caller& caller, const engine::NodePath& path, const engine::Node& value) const;
    void CheckRoom(const std::vector<std::pair<engine::NodePath, engine::Node>>& changes) const;

    Tree& tree;
    const Gate& gate;
    engine::PushKeys pushKeys;
};

}  // namespace services
