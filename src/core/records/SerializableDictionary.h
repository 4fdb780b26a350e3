/// The keyed tables of the records. Each `DictionaryOf...And...` is named beside its value type; those of plain values
/// stand here.
#pragma once
#include "core/Common.h"

/// In a record it is written as two lists of equal length, `keys` and `values`; in the plain form as an object.
template <class Key, class Value> using SerializableDictionary = engine::Dictionary<Key, Value>;

/// A list as the value of a dictionary: an object with the one member `list`.
template <class Value> struct SerializableListForDictionary {
    List<Value> list;
    /// As FIELDS would, whose own parameter has the name of this field.
    void ListFields(auto& fields) const { fields.Add("list", list); }
};
using ListStringForDictionary = SerializableListForDictionary<std::string>;

using DictionaryOfStringAndString = SerializableDictionary<std::string, std::string>;
using DictionaryOfStringAndFloat = SerializableDictionary<std::string, float>;
using DictionaryOfStringAndInt = SerializableDictionary<std::string, int>;
using DictionaryOfStringAndBool = SerializableDictionary<std::string, bool>;
using DictionaryOfStringAndVector2 = SerializableDictionary<std::string, Vector2>;
using DictionaryOfStringAndListString = SerializableDictionary<std::string, ListStringForDictionary>;
using DictionaryOfStringAndTextAsset = SerializableDictionary<std::string, Shared<engine::TextAsset>>;
using DictionaryOfStringAndGameObject = SerializableDictionary<std::string, Ref<GameObject>>;
using DictionaryOfStringAndListGameObject = SerializableDictionary<std::string, List<Ref<GameObject>>>;
using DictionaryOfGameObjectAndInt = SerializableDictionary<Ref<GameObject>, int>;
using DictionaryOfGameObjectAndBool = SerializableDictionary<Ref<GameObject>, bool>;
using DictionaryOfGameObjectAndGameObject = SerializableDictionary<Ref<GameObject>, Ref<GameObject>>;
