/// The 3D models that products are made of: those of Debian's furniture package, known as library#number
/// ("Scopia#338"), and the builder's own files.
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
    std::string pictureName;   ///< as the file spells it; empty where it has none
    engine::Bytes picture;     ///< a file; empty where there is none of that name
    std::string lostPictures;  ///< why the file's pictures cannot be read; empty where they can
    bool isTinted = false;     ///< the colour goes over the picture
    bool isOpaque = false;     ///< whatever else the picture's alpha may hold
};

class ModelFiles {
public:
    /// `own` is the folder that the builder's files are named from.
    explicit ModelFiles(std::filesystem::path own, std::filesystem::path package = "/usr/share/sweethome3d/furniture");

    struct Listing {
        std::string name, creator;
        std::string licence;  ///< of a file of the builder's own: what the license.txt beside it says, if there is one
        glm::vec3 size{};     ///< metres; none where the file alone would know
        std::string file;     ///< in its library, or on the disk
        glm::mat3 upright{1};
        Recipe recipe{"furniture model", 1};  ///< changes with the model's file
    };
    /// Throws where there is no such model.
    const Listing& Find(const std::string& model) const;
    /// Upright, with its front towards +z, at whatever size and place its file has it.
    std::vector<ImportedPart> Import(const std::string& model) const;

private:
    std::filesystem::path LibraryOf(const std::string& model) const;
    void ReadListings(const std::filesystem::path& library) const;
    Listing ListOwn(const std::string& model) const;

    std::filesystem::path own, package;
    mutable std::set<std::filesystem::path> listed;  ///< the libraries asked for so far
    mutable std::map<std::string, Listing> listings;
};

}  // namespace content
