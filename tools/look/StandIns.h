// Loads layouts without the client. Nodes of similar engine classes stand in for the client's widgets.
#pragma once
#include <string>
#include <utility>
#include <vector>

#include "engine/Layout.h"
#include "engine/Node.h"

namespace look {

/// Sets the package folder to read from, and the key that decrypts its pictures.
void openPackage(const std::string& folder);

/// Registers a stand-in for each class that is used by the layout or its nested layouts, but missing from `library`.
/// Returns the names of these classes.
std::vector<std::string> addStandIns(engine::LoaderLibrary& library, const std::string& layout);

/// Base class of the nodes that stand in for client classes. It stores the name of the replaced class and the members
/// that the layout binds.
struct StandIn {
    std::string className;
    std::vector<std::pair<std::string, engine::Weak<engine::Node>>> members;

protected:
    ~StandIn() = default;
};

}  // namespace look
