#include "program/Application.h"

#include <malloc.h>

int main(int count, char** arguments) {
    mallopt(M_ARENA_MAX, 2);  // with a heap for each thread, a quarter of its memory would be free parts of them
    return Application::Main(count, arguments);
}
