#include "content/tool/scenes/SceneReader.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/SettingApp.h"
#include "earlier/delivery/FirebaseProgressManagement.h"
#include "earlier/render/TaskInfo.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "tests/delivery/DeliveryTest.h"

namespace test {
namespace {

constexpr const char* screen = R"(
Tasks:
  is: element
  "::FirebaseProgressManagement": { taskIcon: Badge, taskStock_text: Badge, taskPanel: Panel }
  Badge: { is: element, Text: {} }
  Panel:
    is: element
    TaskController: { scrollRect: . }
    ScrollView: { content: Rows }
    Rows: { is: element }
  Row:
    is: element
    hidden: true
    Image: {}
    TaskInfo: { boxBG: ., taskKey_text: Title, taskStatus_text: Status }
    Title: { is: element, Text: {} }
    Status: { is: element, Text: {} }
)";

using EarlierTaskPanelTest = DeliveryTest;

TEST_F(EarlierTaskPanelTest, ListsOrdersUntilTheyAreReadAndRemovesOnlyWhatTheUserDeletes) {
    LaunchUpdated();
    Spawn<::SettingApp>()->appInfo = info;
    Spawn<::DataManagement>()->patch = data->patch;
    const auto root = content::SceneReader(ProjectFolder() / "content").ReadPrefab("Tasks", screen)->Instantiate();
    Spawn<::ScreenController>()->taskBox = root->FindChild("Row");
    const auto panel = root->Find<::FirebaseProgressManagement>();
    const auto row = [&](int index) { return panel->listTask[index]->Find<TaskInfo>(); };

    services.Write("Production/user/7/task",
                   R"({"A":{"status":"new"},"B":{"status":"Read","info":{"send_email":"nok@example.com"}},
                       "C":{"status":"Done","info":{"send_email":"nok@example.com"},
                            "distributed_at":"2024-03-05 14:07:00"}})");
    panel->SetUser(7);
    Step(10);
    Start(panel->SendTask(R"({"status":"new","info":{"data_key":{"project_key":"p1","house_key":"h9"}}})"));
    services.Write("Production/user/7/task/A/status", R"("Done")");
    Step(10);
    ASSERT_EQ(panel->listTask.size(), 3);
    EXPECT_EQ(row(0)->taskStatus_text->GetText(), "Done");
    EXPECT_THAT(row(2)->taskKey_text->GetText(), HasSubstr("-P1-H9-"));
    EXPECT_THAT(row(1)->taskKey_text->GetText(), AllOf(HasSubstr("05-03-24"), HasSubstr("14:07")));
    EXPECT_THAT(services.Read("Production/task"), HasSubstr(row(2)->json->keyTask));

    panel->DeleteTaskItem(0);
    row(1)->ClickTaskBox();  // it is still being made
    EXPECT_EQ(panel->taskStock_text->GetText(), "1");
    EXPECT_THAT(Lines(), Not(Contains(HasSubstr("SEND EMAIL"))));
    row(0)->ClickTaskBox();
    Step(10);
    EXPECT_EQ(panel->taskStock_text->GetText(), "0");
    EXPECT_THAT(Lines(), Contains("Show Result Popup : SEND EMAIL -> SUCCESS"));
    EXPECT_EQ(row(1)->taskStatus_text->GetText(), "new");
    const std::string pending = "Production/user/7/task/" + row(1)->json->keyTask + "/status";
    EXPECT_EQ(services.Read(pending), R"("new")");
    services.Write(pending, R"("Done")");
    Step(10);
    EXPECT_EQ(panel->taskStock_text->GetText(), "1");
    EXPECT_EQ(engine::ElementOf(*row(1)).AnchoredPosition().y, -150);
    EXPECT_EQ(services.Read("Production/user/7/task/A"), "null");
    EXPECT_EQ(services.Read("Production/user/7/task/B/status"), R"("Read")");
    EXPECT_EQ(services.Read("Production/user/7/task/C/status"), R"("Read")");

    services.Write("Production/user/7/task/C", "null");  // on another device
    Step(10);
    EXPECT_EQ(panel->listTask.size(), 1);
    row(0)->ClickTaskBox();  // the current screens ask for no address
    EXPECT_EQ(Lines().back(),
              "Show Result Popup : Design Completed! -> Your pictures are in the newer Zimbrel, under My renders.");

    services.Write("Production/user/7/task/B/status", R"("Done")");  // it had been read too early
    Step(10);
    EXPECT_EQ(row(1)->taskStatus_text->GetText(), "Done");
    services.Write("Production/user/7/task/B/message", R"("Message could not be sent.")");
    Step(10);
    row(1)->ClickTaskBox();
    EXPECT_EQ(Lines().back(), "Show Result Popup : SEND EMAIL -> Message could not be sent.");

    // One attempt has failed, and then all have.
    services.Write("Production/user/7/task", R"({"D":{"status":"new"}})");
    Step(10);
    services.Write("Production/user/7/task/D/status", R"("Out of memory")");
    Step(10);
    EXPECT_EQ(row(0)->taskStatus_text->GetText(), "new");
    services.Write("Production/user/7/task/D", R"({"status":"Out of memory","message":"It could not be rendered."})");
    Step(10);
    EXPECT_EQ(row(0)->taskStatus_text->GetText(), "Failed");
    EXPECT_EQ(Lines().back(), "Show Task Popup");

    panel->SetUser(8);
    Step(10);
    EXPECT_THAT(panel->listTask, IsEmpty());
    EXPECT_FALSE(panel->taskIcon->IsActive());
}

}  // namespace
}  // namespace test
