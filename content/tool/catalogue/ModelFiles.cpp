#include "content/tool/catalogue/ModelFiles.h"

#include <assimp/DefaultIOSystem.h>
#include <assimp/GltfMaterial.h>
#include <assimp/MemoryIOWrapper.h>
#include <assimp/postprocess.h>
#include <assimp/scene.h>
#include <glib.h>
#include <minizip/unzip.h>
#include <algorithm>
#include <assimp/Importer.hpp>
#include <glm/gtc/color_space.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <sstream>

namespace content {

namespace fs = std::filesystem;

namespace {

/// One library of the package, which is a ZIP file, as a file system for the importer.
class Library : public Assimp::IOSystem {
public:
    explicit Library(const fs::path& file) : zip(unzOpen(file.c_str()), unzClose) {
        if (!zip) throw std::runtime_error(file.string() + " cannot be read: is sweethome3d-furniture installed?");
        for (int next = unzGoToFirstFile(zip.get()); next == UNZ_OK; next = unzGoToNextFile(zip.get())) {
            Entry entry{};
            std::array<char, 512> name{};
            unzGetCurrentFileInfo(zip.get(), &entry.info, name.data(), name.size() - 1, nullptr, 0, nullptr, 0);
            unzGetFilePos(zip.get(), &entry.position);
            entries[name.data()] = entry;
        }
    }

    std::uint32_t ChecksumOf(const std::string& name) const { return Exists(name.c_str()) ? At(name).info.crc : 0; }

    /// Empty where there is no such file.
    engine::Bytes Read(const std::string& name) const {
        if (!Exists(name.c_str())) return {};
        Entry entry = At(name);
        engine::Bytes bytes(entry.info.uncompressed_size, 0);
        const bool isWhole = unzGoToFilePos(zip.get(), &entry.position) == UNZ_OK &&
                             unzOpenCurrentFile(zip.get()) == UNZ_OK &&
                             unzReadCurrentFile(zip.get(), bytes.data(), unsigned(bytes.size())) == int(bytes.size()) &&
                             unzCloseCurrentFile(zip.get()) == UNZ_OK;
        if (!isWhole) throw std::runtime_error(name + " of the furniture package is damaged");
        return bytes;
    }

    bool Exists(const char* name) const override { return entries.contains(Plain(name)); }
    char getOsSeparator() const override { return '/'; }
    Assimp::IOStream* Open(const char* name, const char*) override {
        if (!Exists(name)) return nullptr;
        const engine::Bytes& bytes = opened[name] = Read(name);
        const auto* start = reinterpret_cast<const std::uint8_t*>(bytes.data());
        return std::make_unique<Assimp::MemoryIOStream>(start, bytes.size()).release();
    }
    void Close(Assimp::IOStream* stream) override { std::default_delete<Assimp::IOStream>()(stream); }

private:
    struct Entry {
        unz_file_info info;
        unz_file_pos position;
    };

    static std::string Plain(std::string name) {
        std::ranges::replace(name, '\\', '/');
        return fs::path(name).lexically_normal().relative_path().string();
    }
    const Entry& At(const std::string& name) const { return entries.at(Plain(name)); }

    std::unique_ptr<void, int (*)(unzFile)> zip;
    std::map<std::string, Entry> entries;
    std::map<std::string, engine::Bytes> opened;
};

/// A file of the builder's own, and what lies beside it. It names that as its maker's system does: with the folders and
/// capitals of that one, or with %20 for a blank.
class OwnFiles : public Assimp::DefaultIOSystem {
public:
    explicit OwnFiles(fs::path folder) : folder(std::move(folder)) {}
    bool Exists(const char* name) const override { return DefaultIOSystem::Exists(Find(name).c_str()); }
    Assimp::IOStream* Open(const char* name, const char* mode) override {
        return DefaultIOSystem::Open(Find(name).c_str(), mode);
    }

private:
    std::string Find(std::string name) const {
        if (engine::files::Exists(name)) return name;
        std::ranges::replace(name, '\\', '/');
        if (engine::files::Exists(name)) return name;
        const std::string last = name.substr(name.rfind('/') + 1);
        const std::unique_ptr<char, decltype(&g_free)> plain(g_uri_unescape_string(last.c_str(), nullptr), g_free);
        for (const std::string& file : engine::files::ListBelow(folder))
            if (engine::Lower(fs::path(file).filename().string()) == engine::Lower(plain ? plain.get() : last))
                return folder / file;
        return name;
    }

    fs::path folder;
};

/// A "#" parts a library from the number in it.
bool IsOwn(const std::string& model) { return !engine::Contains(model, "#"); }

std::string LicenceOf(const std::string& library) {
    if (library == "BlendSwap-CC-0") return "CC0 1.0, https://creativecommons.org/publicdomain/zero/1.0/";
    if (library == "KatorLegaz" || library == "Reallusion")
        return "CC BY 3.0 US, https://creativecommons.org/licenses/by/3.0/us/";
    return "CC BY 3.0, https://creativecommons.org/licenses/by/3.0/";
}

std::string FromLatin1(std::string_view text) {
    std::string utf8;
    for (const unsigned char letter : text) {
        if (letter >= 0x80) utf8 += char(0xC0 | letter >> 6);
        if (letter != '\r') utf8 += char(letter < 0x80 ? letter : 0x80 | (letter & 0x3F));
    }
    return utf8;
}

void TakeProperty(ModelFiles::Listing& listing, std::string_view name, const std::string& value) {
    constexpr float metresInACentimetre = 0.01f;
    std::istringstream numbers(value);
    const auto next = [&] { return *std::istream_iterator<float>(numbers); };
    if (name == "name") listing.name = value;
    if (name == "creator") listing.creator = value;
    if (name == "model") listing.file = value.substr(1);
    if (name == "width") listing.size.x = next() * metresInACentimetre;
    if (name == "height") listing.size.y = next() * metresInACentimetre;
    if (name == "depth") listing.size.z = next() * metresInACentimetre;
    if (name == "modelRotation")
        for (int i = 0; i < 9; ++i) listing.upright[i % 3][i / 3] = next();
}

Shape ShapeOf(const aiMesh& mesh) {
    Shape shape;
    for (unsigned i = 0; i < mesh.mNumVertices; ++i) {
        const aiVector3D place = mesh.mVertices[i], along = mesh.mNormals[i];
        const aiVector3D uv = mesh.HasTextureCoords(0) ? mesh.mTextureCoords[0][i] : aiVector3D();
        shape.vertices.push_back({{place.x, place.y, place.z},
                                  {along.x, along.y, along.z},
                                  std::isfinite(uv.x + uv.y) ? glm::vec2(uv.x, uv.y) : glm::vec2(0)});
    }
    for (const aiFace& face : std::span(mesh.mFaces, mesh.mNumFaces)) {
        if (face.mNumIndices != 3) continue;
        const unsigned* corner = face.mIndices;
        const Shape::Vertex &a = shape.vertices[corner[0]], &b = shape.vertices[corner[1]],
                            &c = shape.vertices[corner[2]];
        // Where a file's order of corners and its normals disagree, the normals are what its maker saw.
        const glm::vec3 facing = glm::cross(b.position - a.position, c.position - a.position);
        const bool isTurned = glm::dot(facing, a.normal + b.normal + c.normal) < 0;
        shape.indices.insert(shape.indices.end(), {corner[0], corner[isTurned ? 2 : 1], corner[isTurned ? 1 : 2]});
    }
    return shape;
}

/// "OPAQUE", "MASK" or "BLEND"; empty in a file that is no glTF 2.
std::string AlphaModeOf(const aiMaterial& material) {
    aiString mode;
    material.Get(AI_MATKEY_GLTF_ALPHAMODE, mode);
    return mode.C_Str();
}

/// glTF says by the material how often a picture repeats, and which part of it is meant. Its v runs down.
void LayPicture(Shape& shape, const aiMaterial& material) {
    aiUVTransform laid;
    if (AlphaModeOf(material).empty() || material.Get(AI_MATKEY_UVTRANSFORM_DIFFUSE(0), laid) != AI_SUCCESS) return;
    const float along = std::cos(laid.mRotation), across = -std::sin(laid.mRotation);
    const glm::vec2 scale(laid.mScaling.x, laid.mScaling.y), half = scale / 2.0f;
    // Less what the importer adds for a turn about another point.
    const glm::vec2 offset(laid.mTranslation.x - half.x * (1 - along + across),
                           1 - scale.y - laid.mTranslation.y + half.y * (along + across - 1));
    for (Shape::Vertex& vertex : shape.vertices) {
        const glm::vec2 uv = glm::vec2(vertex.uv.x, 1 - vertex.uv.y) * scale;
        vertex.uv = {along * uv.x + across * uv.y + offset.x, 1 - (along * uv.y - across * uv.x + offset.y)};
    }
}

/// Says which of these a glTF names as what it cannot be read without; empty where it is none. The importer would read
/// on, and lose pictures or take numbers for others.
std::string UnmetNeed(const fs::path& file, const std::string& text, std::initializer_list<const char*> extensions) {
    const std::size_t start = text.find("\"extensionsRequired\"");
    if (start == std::string::npos) return {};
    const std::string needs = text.substr(start, text.find(']', start) - start);
    for (const char* need : extensions)
        if (engine::Contains(needs, need))
            return fmt::format("{} needs {}, which cannot be read: export it without", file.filename().string(), need);
    return {};
}

/// A picture that the model's file holds, or one beside it. Empty where there is neither.
engine::Bytes PictureNamed(const std::string& name, const aiScene& scene, Assimp::IOSystem& files,
                           const fs::path& folder) {
    if (const aiTexture* held = scene.GetEmbeddedTexture(name.c_str())) {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(held->pcData);
        return held->mHeight == 0 ? engine::Bytes(bytes, bytes + held->mWidth) : engine::Bytes();
    }
    Assimp::IOStream* file = files.Open((folder / name).c_str(), "rb");
    if (!file) return {};
    engine::Bytes bytes(file->FileSize(), 0);
    file->Read(bytes.data(), 1, bytes.size());
    files.Close(file);
    return bytes;
}

ImportedPart PartOf(const aiMaterial& material, const aiScene& scene, Assimp::IOSystem& files, const fs::path& folder) {
    ImportedPart part;
    part.material = const_cast<aiMaterial&>(material).GetName().C_Str();
    if (aiColor3D colour; material.Get(AI_MATKEY_COLOR_DIFFUSE, colour) == AI_SUCCESS)
        part.colour = {colour.r, colour.g, colour.b};
    material.Get(AI_MATKEY_OPACITY, part.alpha);
    material.Get(AI_MATKEY_SHININESS, part.shininess);
    if (aiString picture; material.GetTexture(aiTextureType_DIFFUSE, 0, &picture) == AI_SUCCESS) {
        part.pictureName = picture.C_Str();
        part.picture = PictureNamed(part.pictureName, scene, files, folder);
    }
    if (const std::string mode = AlphaModeOf(material); !mode.empty()) {
        part.colour = glm::convertLinearToSRGB(part.colour);
        part.isTinted = true;
        part.isOpaque = mode == "OPAQUE";
        if (mode != "BLEND") part.alpha = 1;
    } else if (part.alpha == 0) {
        part.alpha = 1;  // COLLADA's writers disagree on what a transparency of 0 means
    }
    return part;
}

}  // namespace

ModelFiles::ModelFiles(fs::path own, fs::path package) : own(std::move(own)), package(std::move(package)) {}

fs::path ModelFiles::LibraryOf(const std::string& model) const {
    return package / (model.substr(0, model.find('#')) + ".sh3f");
}

void ModelFiles::ReadListings(const fs::path& file) const {
    const Library library(file);
    const std::string libraryName = file.stem().string();
    const engine::Bytes properties = library.Read("PluginFurnitureCatalog.properties");
    std::istringstream lines(std::string(properties.begin(), properties.end()));
    for (std::string line; std::getline(lines, line);) {  // name#number=value
        const std::size_t mark = line.find('#'), equals = line.find('=');
        if (mark == 0 || mark > equals || equals == std::string::npos) continue;
        Listing& listing = listings[libraryName + line.substr(mark, equals - mark)];
        const std::string name = line.substr(0, mark);
        TakeProperty(listing, name, FromLatin1(line.substr(equals + 1)));
        if (name != "model") continue;
        listing.licence = LicenceOf(libraryName);
        listing.recipe = listing.recipe.With(listing.file).With(library.ChecksumOf(listing.file));
    }
}

ModelFiles::Listing ModelFiles::ListOwn(const std::string& model) const {
    const fs::path file = own / model, folder = file.parent_path(), licence = folder / "license.txt";
    if (!engine::files::Exists(file))
        throw std::runtime_error(
            fmt::format("there is no file {}, and the furniture package's models are LIBRARY#NUMBER", file.string()));
    const std::string kind = engine::Lower(file.extension().string());
    const bool isGltf = kind == ".glb" || kind == ".gltf";
    Listing listing{.name = file.stem().string(),
                    .file = file.string(),
                    .recipe = Recipe("own model", isGltf ? 3 : 2).WithFile(file)};
    if (engine::files::Exists(licence)) listing.licence = engine::files::ReadText(licence);
    if (kind != ".glb")  // the others may have their parts beside them
        for (const std::string& part : engine::files::ListBelow(folder))
            listing.recipe = listing.recipe.With(part).WithFile(folder / part);
    return listing;
}

const ModelFiles::Listing& ModelFiles::Find(const std::string& model) const {
    if (IsOwn(model)) {
        if (!listings.contains(model)) listings.emplace(model, ListOwn(model));
        return listings.at(model);
    }
    if (const fs::path library = LibraryOf(model); !listed.contains(library))
        ReadListings(library), listed.insert(library);
    const auto found = listings.find(model);
    if (found == listings.end()) throw std::runtime_error("the furniture package has no model " + model);
    return found->second;
}

std::vector<ImportedPart> ModelFiles::Import(const std::string& model) const {
    constexpr float sharpestSmoothEdge = 40;  // degrees
    const Listing& listing = Find(model);
    Assimp::Importer importer;
    std::unique_ptr<Assimp::IOSystem> files;
    std::string lostPictures;
    if (IsOwn(model)) {
        const std::string text = engine::files::ReadText(listing.file);
        const std::string need = UnmetNeed(listing.file, text, {"EXT_meshopt_compression", "KHR_mesh_quantization"});
        if (!need.empty()) throw std::runtime_error(need);
        lostPictures = UnmetNeed(listing.file, text, {"EXT_texture_webp", "KHR_texture_basisu"});
        files = std::make_unique<OwnFiles>(fs::path(listing.file).parent_path());
    } else files = std::make_unique<Library>(LibraryOf(model));
    importer.SetIOHandler(files.release());
    importer.SetPropertyFloat(AI_CONFIG_PP_GSN_MAX_SMOOTHING_ANGLE, sharpestSmoothEdge);
    importer.SetPropertyInteger(AI_CONFIG_PP_SBP_REMOVE, aiPrimitiveType_LINE | aiPrimitiveType_POINT);
    const aiScene* scene = importer.ReadFile(
        listing.file, aiProcess_Triangulate | aiProcess_GenSmoothNormals | aiProcess_JoinIdenticalVertices |
                          aiProcess_SortByPType | aiProcess_PreTransformVertices | aiProcess_FindDegenerates);
    if (!scene) throw std::runtime_error(fmt::format("{} cannot be read: {}", model, importer.GetErrorString()));

    const glm::mat4 toLeftHanded = glm::scale(glm::mat4(1), {-1, 1, 1});
    std::map<unsigned, ImportedPart> byMaterial;
    for (const aiMesh* mesh : std::span(scene->mMeshes, scene->mNumMeshes)) {
        if (!mesh->HasNormals()) continue;
        const unsigned material = mesh->mMaterialIndex;
        if (!byMaterial.contains(material))
            byMaterial[material] = PartOf(*scene->mMaterials[material], *scene, *importer.GetIOHandler(),
                                          fs::path(listing.file).parent_path());
        Shape shape = ShapeOf(*mesh);
        LayPicture(shape, *scene->mMaterials[material]);
        shape.Transform(toLeftHanded * glm::mat4(listing.upright));
        byMaterial[material].shape.Append(shape);
    }
    std::vector<ImportedPart> parts;
    for (auto& [number, part] : byMaterial) {
        part.lostPictures = lostPictures;
        parts.push_back(std::move(part));
    }
    return parts;
}

}  // namespace content
