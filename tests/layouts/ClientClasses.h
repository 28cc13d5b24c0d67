// The client's classes that layouts are made for, each watched for what a layout gives it.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/Layout.h"
#include "engine/Timeline.h"
#include "utility/Binding.h"

/// What one node of a client class was given, and what it wants.
struct Watch {
    std::string className;
    engine::Ref<engine::Node> node;
    std::set<std::string> wanted;  // members and handlers
    std::set<std::string> given;
    std::vector<std::string> timelines;  // wanted
};

std::vector<Watch>& watches();

/// Adds every class of the list in ClientClasses.cpp. Some layouts have a class of their own under a shared name.
void addClientClasses(engine::LoaderLibrary& library, const std::string& layout);
