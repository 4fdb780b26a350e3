#pragma once
#include "services/storage/ObjectStore.h"

#include <map>

namespace services {

/// The sample map's tiles at "/maps/tiles/STYLE/Z/X/Y.png", and "/maps/api/place/details/json?place_id=ID", which
/// answers with the object "Places/ID" of the main bucket. Safe on any thread.
class MapService : public Service {
public:
    explicit MapService(ObjectStore& objects) : objects(objects) {}

    Intake Admit(const Request& request) override;
    Response Answer(const Request& request) override;

private:
    Response Place(const std::string& id);
    Response Tile(const std::string& name);

    ObjectStore& objects;
    std::mutex lock;
    std::map<std::string, std::string> painted;  ///< the latest tiles, by name
};

}  // namespace services
