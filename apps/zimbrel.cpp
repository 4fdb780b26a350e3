#include "program/Application.h"

int main(int count, char** arguments) { return Application::Main(count, arguments); }
