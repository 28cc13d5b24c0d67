// sandbox_server [port]    runs until it is ended, and prints where it is
#include <unistd.h>

#include <cstdio>
#include <cstdlib>

#include "sandbox/Server.h"

int main(int count, char** arguments) {
    const sandbox::Server server(count > 1 ? std::atoi(arguments[1]) : 0);
    if (server.port() <= 0) {
        std::fprintf(stderr, "The port is not free.\n");
        return 1;
    }
    std::printf("%s\n", server.gatewayAddress().c_str());
    std::fflush(stdout);
    while (true) pause();
}
