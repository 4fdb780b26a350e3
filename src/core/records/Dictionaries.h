/// The named dictionaries of engine objects. Those of records stand beside their record.
#pragma once
#include <filesystem>
#include "core/records/SerializableDictionary.h"

namespace engine {
// Declarations are enough here, since the dictionaries only name these classes inside `Shared` and
// `Ref`. Code that uses the objects themselves includes their headers.
class Image;
class Material;
class MeshRenderer;
class RenderTexture;
class Sprite;
class Texture;
}  // namespace engine

// Stands outside the namespace because it is a global class; declared inside, it would be a
// different type and the dictionary of markers would not match it.
class Marker;

using DictionaryOfStringAndFileInfos = SerializableDictionary<std::string, List<std::filesystem::directory_entry>>;

using DictionaryOfStringAndSprite = SerializableDictionary<std::string, Shared<engine::Sprite>>;
using DictionaryOfStringAndMaterial = SerializableDictionary<std::string, Shared<engine::Material>>;
using DictionaryOfStringAndRenderTexture = SerializableDictionary<std::string, Shared<engine::RenderTexture>>;

using DictionaryOfStringAndImage = SerializableDictionary<std::string, Ref<engine::Image>>;
using DictionaryOfStringAndMarker = SerializableDictionary<std::string, Ref<Marker>>;

using DictionaryOfGameObjectAndMeshRenderer = SerializableDictionary<Ref<GameObject>, Ref<engine::MeshRenderer>>;
