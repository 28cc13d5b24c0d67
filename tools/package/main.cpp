// Converts the content folder to the package that the device reads.
//   package CONTENT PACKAGE             updates the package; unchanged pictures and sounds aren't created again
//   package CONTENT --show NAME FILE    saves a spectrogram of the sound NAME, or an overview of all pictures
//                                       whose name contains NAME, as a PNG file
#include <google/protobuf/text_format.h>

#include <cstdio>
#include <exception>
#include <stdexcept>

#include "Entity/System/Package/ClientInfo.pb.h"
#include "Entity/System/Package/ClientUpdateInfo.pb.h"

#include "Layouts.h"
#include "Pictures.h"
#include "Report.h"
#include "Sounds.h"
#include "StyleSheet.h"
#include "Tables.h"
#include "Texts.h"
#include "protobuf/Messages.h"

namespace package {
namespace fs = std::filesystem;
namespace {

/// Copies the files that need no conversion.
void copyPlainFiles(const Content& content, Package& package) {
    for (const char* const folder : {"config.json", "font", "shader", "media"})
        for (const SourceFile& source : content.files(folder)) package.write(source.name, readFile(source.path));
}

/// Writes the content version, and the list of files that a new installation copies to the device. The list includes
/// neither itself nor the version: if the device had copies of them, they would hide the files of a newer package.
void packContentList(const Content& content, Package& package) {
    using namespace qorv::pb::entity::system::package;
    SimplePackageContent list;
    for (const auto& [name, size] : package.files()) {
        auto& entry = *list.add_entries();
        entry.set_path_name(name);
        entry.set_size(std::uint32_t(size));
    }
    package.write("content.bin", qorv::pb::serialize(list));
    ContentVersion version;
    for (const SourceFile& source : content.files("native_version.textpb")) {
        const std::string text = readFile(source.path);
        if (!google::protobuf::TextFormat::ParseFromString(text, &version))
            report({source.path}, "invalid content version");
        package.write("native_version", qorv::pb::serialize(version));
    }
}

/// Throws if `folder` contains anything but a package. Packaging deletes all files that it hasn't written, so it must
/// never run on any other folder. A folder is recognised as a package by `record`, the cache file next to it.
void checkFolders(const fs::path& content, const fs::path& folder, const fs::path& record) {
    if (!fs::is_directory(content)) throw std::runtime_error("folder not found: " + content.string());
    if (fs::exists(record)) return;
    if (fs::exists(folder) && !fs::is_empty(folder))
        throw std::runtime_error(folder.string() + " contains files that don't belong to a package");
    writeFile(record, "");
}

void pack(const std::string& contentFolder, const std::string& packageFolder) {
    fs::path folder = fs::absolute(packageFolder).lexically_normal();
    if (!folder.has_filename()) folder = folder.parent_path();  // the path ends with a slash
    const fs::path record = folder.string() + ".pictures";
    checkFolders(contentFolder, folder, record);
    const Content content(contentFolder);
    Package package(folder);
    Texts texts;
    texts.read(content);
    StyleSheet styles;
    styles.read(content);

    const Pictures pictures(content, styles);
    pictures.pack(package, record);
    Sounds(content).pack(package, folder.string() + ".sounds");
    texts.write(package);
    packDocuments(content, "interface", texts, package);
    Layouts(styles, texts, pictures.frames()).pack(content, package);
    packTables(content, texts, package);
    copyPlainFiles(content, package);
    packContentList(content, package);
    if (!hasProblems()) package.removeOthers();
}

void show(const Content& content, const std::string& pattern, const std::filesystem::path& file) {
    if (const auto sound = Sounds(content).show(pattern)) return writeFile(file, engine::encodePng(*sound));
    StyleSheet styles;
    styles.read(content);
    writeFile(file, engine::encodePng(Pictures(content, styles).sheet(pattern)));
}

}  // namespace
}  // namespace package

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    try {
        if (words.size() == 2)
            package::pack(words[0], words[1]);
        else if (words.size() == 4 && words[1] == "--show")
            package::show(package::Content(words[0]), words[2], words[3]);
        else
            return std::fprintf(stderr,
                                "Usage: package CONTENT PACKAGE\n       package CONTENT --show NAME FILE.png\n"),
                   2;
    } catch (const std::exception& error) {
        return std::fprintf(stderr, "package: %s\n", error.what()), 1;
    }
    return package::hasProblems() ? 1 : 0;
}
