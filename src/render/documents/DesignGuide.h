#pragma once
#include "core/records/Orders.h"
#include "render/RenderSettings.h"

struct JsonZimbrel;

/// The document that the customer takes to the shop: the products of a design with their pictures and prices.
struct DesignGuide {
    engine::Path installation;  ///< has the logo, and may have fonts and product pictures of the builder's own
    engine::Path store;         ///< the folder of the packs: for the product pictures that it has not
    GuideContacts contacts;

    std::string email;
    AppDataKey room;  ///< its project, house and room; without a project those lines stay empty
    DictionaryOfStringAndJsonProductPrice lines;
    engine::DateTime begun;  ///< when the order began, as its mail to the staff says: the reference
    engine::Culture culture = engine::Culture::Invariant;  ///< of the date in it

    /// The installation files that come with the programs.
    static engine::Path UsualInstallation();

    /// The PDF file. Throws where the catalogue lacks a key, or the installation a file. Any thread may call.
    Bytes Print(const JsonZimbrel& catalogue) const;
};
