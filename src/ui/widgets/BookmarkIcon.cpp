#include "ui/widgets/BookmarkIcon.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"

static const engine::Known<BookmarkIcon> known;

void BookmarkIcon::Follow(std::string key) {
    data_key = std::move(key);
    OnLateUpdate();
}

bool BookmarkIcon::IsBooked() const {
    const auto collections = Zimbrel_Zaduv::FirebaseCollectionManagement::instance;
    return collections && collections->jsonCollection_bookmark &&
           collections->jsonCollection_bookmark->jsonCollection.dicJsonCollectionData.ContainsKey(data_key);
}

void BookmarkIcon::OnLateUpdate() {
    const Shared<engine::Sprite>& look = IsBooked() ? bookmark_after : bookmark_before;
    bookmark_image->SetSprite(look);
    bookmark_image->SetEnabled(bool(look));
}
