#pragma once
#include "core/helpers/HelpTool.h"
#include "engine/input/Screen.h"
#include "room/visit/RoomVisit.h"
#include "tests/support/CoreTest.h"

namespace test {

/// The application's own screens, and a room to visit that is stored with two sofas.
class RoomVisitTest : public CoreTest {
public:
    static inline const std::string scenePack = "house/h1/room/livingroom", sofaPack = "product/qp/model/sf1";

    RoomVisitTest();
    static Bytes SofaPack();
    static JsonDefaultValue DesignWithSofas(int count);

    void Enter(std::optional<JsonDefaultValue> design = {}, std::string save_key = "");
    void Leave();
    static void RecordEdit(Ref<GameObject> target);  ///< as any change of the room is recorded
    void Edit();                                     ///< paints something

    static bool IsShown(std::string_view view);
    bool IsInRoom() const;
    int SofasInRoom() const;
    std::size_t SofasStored() const { return services.ReadAs<JsonDefaultValue>(continuePath).products.size(); }
    int RequestsFor(std::string_view key) const;
    void ExpectWayBack();

    const Ref<Zimbrel_Zaduv::RoomVisit> visit = Zimbrel_Zaduv::RoomVisit::instance;
    const std::string continuePath = HelpTool::GetRecontinueKey(data->appDataKey, "Production");
    Bytes roomPack;
};

}  // namespace test
