// Usage: sandbox_server [--port N] [--language en] [--world FILE] [--login-lasts SECONDS]
// Prints the gateway's address and runs until it is killed.
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "sandbox/Server.h"

int main(int count, char** arguments) {
    sandbox::Options options;
    for (int i = 1; i + 1 < count; i += 2) {
        const std::string_view name = arguments[i];
        const char* const value = arguments[i + 1];
        if (name == "--port") options.port = std::atoi(value);
        if (name == "--language") options.language = value;
        if (name == "--world") options.savedWorldPath = value;
        if (name == "--login-lasts") options.loginDuration = std::atoi(value);
    }
    const sandbox::Server server(options);
    if (server.port() <= 0) {
        std::fprintf(stderr, "The port is already in use.\n");
        return 1;
    }
    std::printf("%s\n", server.gatewayAddress().c_str());
    std::fflush(stdout);
    while (true) pause();
}
