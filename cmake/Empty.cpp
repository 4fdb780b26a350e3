// Lets a level be built before it has a source of its own.
