/// The three kinds of pictures, and where those of each kind are.
#pragma once
#include "core/records/Dictionaries.h"
#include "delivery/SaveFolder.h"

class FileSync;

enum class Shelf {
    Packs,    ///< those of the catalogue and its houses
    Results,  ///< of render orders
    Designs   ///< of saved designs
};

struct Place {
    SaveFolder folder;                  ///< on the device
    DictionaryOfStringAndSprite& pool;  ///< in memory
    Ref<FileSync> sync;                 ///< knows what is still to be fetched; none for packs
};
Place PlaceOf(Shelf shelf);
