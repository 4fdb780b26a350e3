#include "ui/widgets/SwipePager.h"
#include "engine/ui/Slider.h"

void SwipePager::SetPos() {
    const int count = PageCount();
    distance = 1 / float(std::max(count - 1, 1));
    pos.clear();
    for (int page = 0; page < count; ++page) pos.push_back(float(page) * distance);
    if (index_pos >= count) index_pos = 0;
    isSetPos = true;
}

void SwipePager::UpdatePos() {
    if (!pos.empty()) index_pos = (index_pos + 1) % int(pos.size());
}

void SwipePager::OnLateUpdate() {
    if (!isSetPos || pos.empty()) return;
    if (IsHeld()) {
        isTouch = true;
        scroll_pos = scrollbar->Find<engine::Scrollbar>()->Value();
        return;
    }
    if (std::exchange(isTouch, false))
        for (int page = 0; page < int(pos.size()); ++page)
            if (std::abs(scroll_pos - pos[page]) < distance / 2) index_pos = page;
    EaseToPage();
}

void SwipePager::EaseToPage() {
    constexpr float share = 0.1f;       // of the way, in each frame
    constexpr float arrived = 0.0001f;  // from here on the screen can come to rest
    engine::Scrollbar& bar = *scrollbar->Find<engine::Scrollbar>();
    const float way = pos[index_pos] - bar.Value();
    bar.SetValue(std::abs(way) < arrived ? pos[index_pos] : bar.Value() + way * share);
    ReportPage(index_pos);
}
