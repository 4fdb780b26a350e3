/*
 * Reads and writes the asset manifest as plain JSON, and reads version records in the database's
 * form. The manifest's reader and writer must keep to the same form to understand each other.
 */
#include "core/records/Manifest.h"

using engine::Form, engine::Read;

DictionaryOfStringAndJsonAssetManifest ReadManifestText(std::string_view text) {
    return Read<DictionaryOfStringAndJsonAssetManifest>(text, Form::Plain);
}

std::string WriteManifestText(const DictionaryOfStringAndJsonAssetManifest& manifest) {
    return engine::Write(manifest, Form::Plain);
}

JsonVersion JsonVersion::CreateFromJSON(std::string_view text) { return Read<JsonVersion>(text, Form::Database); }
JsonAllVersion JsonAllVersion::CreateFromJSON(std::string_view text) {
    return Read<JsonAllVersion>(text, Form::Database);
}
