// How the sanitizers work in a build that has them. ASAN_OPTIONS and its like can still say otherwise.
#if __has_feature(address_sanitizer)

/// addr2line comes with the compiler; the tool that the sanitizers would ask by themselves does not.
extern "C" const char* __asan_default_options() {
    return "strict_init_order=1 check_initialization_order=1 detect_stack_use_after_return=1 handle_abort=1 "
           "external_symbolizer_path=/usr/bin/addr2line print_suppressions=0";
}

extern "C" const char* __ubsan_default_options() { return "print_stacktrace=1"; }

/// Only what libraries take for themselves.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig.so\n"  // its patterns hold their parts by offsets, which the search cannot follow
           "leak:libGLX_mesa.so\n"    // one block for each display, which it never frees
           "leak:XQueryTree\n";       // SDL asks for a window's children when it resizes it, and keeps the answer
}

/// Libraries stay loaded: what the graphics driver keeps in its own variables would else seem lost, and to nobody.
extern "C" int dlclose(void*) { return 0; }

#endif
