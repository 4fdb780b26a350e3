#pragma once
#include "room/scene/Declarations.h"

/// A picture shows the room, whatever stands in it: while this lives, the products are hidden that a camera stands in
/// or has right before its eye. Whoever takes a picture of the room makes one. The products themselves stay as they
/// are, so that a design which is stored meanwhile is whole.
class FreeSight {
public:
    enum class View { Ahead, AllRound };

    explicit FreeSight(const engine::Camera& camera, View view = View::Ahead);
    FreeSight(const FreeSight&) = delete;
    ~FreeSight();

private:
    List<Ref<engine::MeshRenderer>> hidden;
};

/// The part of a camera's picture that products take which stand close to it.
float ShareOfCloseProducts(const engine::Camera& camera);
