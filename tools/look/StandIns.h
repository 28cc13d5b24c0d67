// Loads layouts without the client: its classes are stood in for by engine classes that look like them.
#pragma once
#include <string>
#include <utility>
#include <vector>

#include "engine/Layout.h"
#include "engine/Node.h"

namespace look {

/// Reads the package as the game does: with the key of its pictures.
void openPackage(const std::string& folder);

/// Adds what the layout, and those that it holds, need beyond what the library knows. Returns the names of these
/// classes.
std::vector<std::string> addStandIns(engine::LoaderLibrary& library, const std::string& layout);

/// What a node that stands in for a class of the client has been given.
struct StandIn {
    std::string className;
    std::vector<std::pair<std::string, engine::Weak<engine::Node>>> members;

protected:
    ~StandIn() = default;
};

}  // namespace look
