// Turns the content folder into what the device holds.
//   package CONTENT PACKAGE
#include <cstdio>
#include <exception>

#include "Layouts.h"
#include "Look.h"
#include "Tables.h"
#include "Texts.h"

namespace package {
namespace {

/// What needs no work goes over as it is.
void copyPlainFiles(const Content& content, Package& package) {
    for (const char* const folder : {"config.json", "font", "shader", "media"})
        for (const SourceFile& source : content.files(folder)) package.write(source.name, readFile(source.path));
}

bool run(const Content& content, Package package) {
    Texts texts;
    texts.read(content);
    Look look;
    look.read(content);

    const std::set<std::string> frames;
    texts.write(package);
    packDocuments(content, "interface", texts, package);
    Layouts(look, texts, frames).pack(content, package);
    packTables(content, texts, package);
    copyPlainFiles(content, package);
    if (!hasProblems()) package.removeOthers();
    return !hasProblems();
}

}  // namespace
}  // namespace package

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "package CONTENT PACKAGE\n");
        return 2;
    }
    try {
        return package::run(package::Content(arguments[1]), package::Package(arguments[2])) ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "package: %s\n", error.what());
        return 1;
    }
}
