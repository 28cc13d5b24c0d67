// Loads layouts without the client: its classes are stood in for by engine classes that look like them.
#pragma once
#include <string>

#include "engine/Layout.h"

namespace look {

/// Reads the package as the game does: with the key of its pictures.
void openPackage(const std::string& folder);

/// Adds what the layout, and those that it holds, need beyond what the library knows.
void addStandIns(engine::LoaderLibrary& library, const std::string& layout);

}  // namespace look
