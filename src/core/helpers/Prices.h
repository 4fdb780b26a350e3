/// What products cost, in baht.
#pragma once
#include "core/records/Catalogue.h"
#include "core/records/Orders.h"
#include "engine/ui/Phrase.h"

/// Of a piece: its own price, or else the estimate of its sub-category; 0 for mere decoration. None where the catalogue
/// lacks that sub-category.
std::optional<float> PriceOf(const JsonControlProduct& catalogue, const JsonProduct& product);
/// As screens show it.
engine::Phrase PriceText(float price);

enum class Pricing { Own, Estimated };  ///< of a product that has no price: 0, or as PriceOf has it

/// One line for each product, in the order of their first pieces. Throws where the catalogue cannot price one.
DictionaryOfStringAndJsonProductPrice PriceLines(const JsonControlProduct& catalogue,
                                                 const List<JsonProductValue>& pieces, Pricing pricing);
