/// The daylight of a room. Rays work out the light that comes from everywhere, in the background and again after every
/// change; the sun and its shadows are drawn live. README.md tells the steps.
#pragma once
#include "engine/pictures/Listed.h"

namespace engine {

/// A rectangle that daylight comes in by: a window, a glass door, or a soft light just in front of a wall.
struct LightOpening {
    Vector3 corner, u, v;  ///< Cross(u, v) points into the room
    float brightness = 1;  ///< above 1 it fills in like a photographer's lamp

    FIELDS(corner, u, v, brightness)
};

/// The light of the empty room, at points all through it. With it the first picture is lit at once, and so is a piece
/// on the move.
class StoredLight : public Asset {
public:
    static constexpr std::size_t valuesPerPoint = 18;

    Vector3 low, high;                       ///< the corners of the grid, in the space of the RoomLight's object
    int countX = 0, countY = 0, countZ = 0;  ///< points along each axis
    /// For each point, x running fastest: the light on faces that look to +x, -x, +y, -y, +z and -z, as red, green and
    /// blue.
    std::vector<float> values;

    bool IsWhole() const;  ///< there are points, and values for each

    Bytes SavePayload() const override;
    void LoadPayload(ByteView payload) override;

    MORE_FIELDS(Asset, low, high, countX, countY, countZ)
};

/// Lights all meshes of the world; of several, the one that became active last does. Without one the light is an even
/// studio's. Places and directions are in the space of its object, so they mirror with the room. Colours are linear.
class RoomLight : public Listed<RoomLight> {
public:
    List<LightOpening> openings;  ///< a room that is open to the sky needs none
    Vector3 toSun{-0.80f, 0.55f, -0.23f};
    Vector3 sun{4.9f, 4.2f, 3.1f};        ///< light on what faces it
    Vector3 sky{0.95f, 1.0f, 1.1f};       ///< brightness above the horizon
    Vector3 garden{0.36f, 0.38f, 0.30f};  ///< brightness below the horizon
    float brightness = 1;                 ///< of the pictures; the exposure itself follows from the room's light
    Shared<StoredLight> stored;           ///< without it, it is worked out when the room is first drawn

    /// Works out what `stored` should hold, from the meshes below `room` whose role is Room. Takes about a second.
    /// The objects need not be in the world, and no display is needed. None where there is no such mesh.
    Shared<StoredLight> WorkOut(const GameObject& room) const;

    MORE_FIELDS(Component, openings, toSun, sun, sky, garden, brightness, stored)
};

/// Says from where the room is seen for its reflections. Without one that is its middle.
class ReflectionProbe : public Listed<ReflectionProbe> {
public:
    Vector3 center;   ///< from its object's position, along the world's axes: it does not mirror by itself
    bool hdr = true;  ///< off, nothing in a reflection is brighter than the sky

    MORE_FIELDS(Component, center, hdr)
};

}  // namespace engine
