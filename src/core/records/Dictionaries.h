/// The named dictionaries of plain values and of engine objects. Those of records stand beside their record.
#pragma once
#include "core/Common.h"
#include <filesystem>

namespace engine {
class Image;
class Material;
class MeshRenderer;
class RenderTexture;
class Sprite;
class Texture;
}  // namespace engine

class Marker;

using DictionaryOfStringAndString = SerializableDictionary<std::string, std::string>;
using DictionaryOfStringAndFloat = SerializableDictionary<std::string, float>;
using DictionaryOfStringAndInt = SerializableDictionary<std::string, int>;
using DictionaryOfStringAndBool = SerializableDictionary<std::string, bool>;
using DictionaryOfStringAndVector2 = SerializableDictionary<std::string, Vector2>;
using DictionaryOfStringAndListString = SerializableDictionary<std::string, ListStringForDictionary>;
using DictionaryOfStringAndFileInfos = SerializableDictionary<std::string, List<std::filesystem::directory_entry>>;

using DictionaryOfStringAndSprite = SerializableDictionary<std::string, Shared<engine::Sprite>>;
using DictionaryOfStringAndMaterial = SerializableDictionary<std::string, Shared<engine::Material>>;
using DictionaryOfStringAndRenderTexture = SerializableDictionary<std::string, Shared<engine::RenderTexture>>;
using DictionaryOfStringAndTextAsset = SerializableDictionary<std::string, Shared<engine::TextAsset>>;

using DictionaryOfStringAndImage = SerializableDictionary<std::string, Ref<engine::Image>>;
using DictionaryOfStringAndMarker = SerializableDictionary<std::string, Ref<Marker>>;
using DictionaryOfStringAndGameObject = SerializableDictionary<std::string, Ref<GameObject>>;
using DictionaryOfStringAndListGameObject = SerializableDictionary<std::string, List<Ref<GameObject>>>;

using DictionaryOfGameObjectAndInt = SerializableDictionary<Ref<GameObject>, int>;
using DictionaryOfGameObjectAndBool = SerializableDictionary<Ref<GameObject>, bool>;
using DictionaryOfGameObjectAndGameObject = SerializableDictionary<Ref<GameObject>, Ref<GameObject>>;
using DictionaryOfGameObjectAndMeshRenderer = SerializableDictionary<Ref<GameObject>, Ref<engine::MeshRenderer>>;
