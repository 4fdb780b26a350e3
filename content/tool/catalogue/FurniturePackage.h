/// The models of Debian's furniture package. Each is known as library#number: "Scopia#338".
#pragma once

#include "content/tool/Recipe.h"
#include "content/tool/catalogue/Shape.h"
#include "engine/Engine.h"

#include <filesystem>
#include <map>

namespace content {

/// What a model's file says about the triangles of one material.
struct ImportedPart {
    std::string material;
    Shape shape;
    glm::vec3 colour{0.7f};
    float alpha = 1;
    float shininess = 10;
    engine::Bytes picture;  ///< a file; empty where it has none or the package lacks it
};

class FurniturePackage {
public:
    explicit FurniturePackage(std::filesystem::path folder = "/usr/share/sweethome3d/furniture");

    struct Listing {
        std::string name, creator, licence;
        glm::vec3 size{};  ///< metres
        std::string file;  ///< in its library
        glm::mat3 upright{1};
        Recipe recipe{"furniture model", 1};  ///< changes with the model's file
    };
    /// Throws where there is no such model, or the package is not installed.
    const Listing& Find(const std::string& model) const;
    /// Upright, with its front towards +z, at whatever size and place its file has it.
    std::vector<ImportedPart> Import(const std::string& model) const;

private:
    std::filesystem::path LibraryOf(const std::string& model) const;
    void ReadListings(const std::filesystem::path& library) const;

    std::filesystem::path folder;
    mutable std::set<std::filesystem::path> listed;  ///< the libraries asked for so far
    mutable std::map<std::string, Listing> listings;
};

}  // namespace content
