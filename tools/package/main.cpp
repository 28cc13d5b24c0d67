// Converts the content folder to the package that the device reads.
//   package CONTENT PACKAGE             updates the package; only regenerates pictures and sounds that have changed
//   package CONTENT --show NAME FILE    saves a PNG file with a spectrogram of the sound NAME. If there is no such
//                                       sound, the file shows all pictures whose name contains NAME.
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

/// Writes the list of files that the client copies to the device after an installation. Call this after all other files
/// have been written, except for the content version. The list must not contain itself or the version, because their
/// copies on the device would take precedence over the files in a newer package.
void packContentList(Package& package) {
    qorv::pb::entity::system::package::SimplePackageContent list;
    for (const auto& [name, size] : package.files()) {
        auto& entry = *list.add_entries();
        entry.set_path_name(name);
        entry.set_size(std::uint32_t(size));
    }
    package.write("content.bin", qorv::pb::serialize(list));
}

void packContentVersion(const Content& content, Package& package) {
    qorv::pb::entity::system::package::ContentVersion version;
    // This loop runs once, or not at all if the file doesn't exist.
    for (const SourceFile& source : content.files("native_version.textpb")) {
        const std::string text = readFile(source.path);
        if (!google::protobuf::TextFormat::ParseFromString(text, &version))
            reportError({source.path}, "invalid content version");
        package.write("native_version", qorv::pb::serialize(version));
    }
}

/// Throws if `folder` contains files but isn't a package, because packaging deletes all files that it hasn't written. A
/// package is recognised by `cacheFile`, the cache file next to it.
void checkFolders(const fs::path& content, const fs::path& folder, const fs::path& cacheFile) {
    if (!fs::is_directory(content)) throw std::runtime_error("folder not found: " + content.string());
    if (fs::exists(cacheFile)) return;
    if (fs::exists(folder) && !fs::is_empty(folder))
        throw std::runtime_error(folder.string() + " contains files that don't belong to a package");
    writeFile(cacheFile, "");  // so that the folder is recognised even if packaging fails
}

void pack(const std::string& contentFolder, const std::string& packageFolder) {
    fs::path folder = fs::absolute(packageFolder).lexically_normal();
    const bool endsWithSlash = !folder.has_filename();
    if (endsWithSlash) folder = folder.parent_path();
    const fs::path cacheFile = folder.string() + ".pictures";
    checkFolders(contentFolder, folder, cacheFile);
    const Content content(contentFolder);
    Package package(folder);
    Texts texts;
    texts.read(content);
    StyleSheet styles;
    styles.read(content);

    const Pictures pictures(content, styles);
    pictures.pack(package, cacheFile);
    Sounds(content).pack(package, folder.string() + ".sounds");
    texts.write(package);
    packDocuments(content, "interface", texts, package);
    Layouts(styles, texts, pictures.pictureNames()).pack(content, package);
    packTables(content, texts, package);
    copyPlainFiles(content, package);
    packContentList(package);
    packContentVersion(content, package);
    // After an error, delete nothing, so that files that couldn't be updated keep their old version.
    if (!hasErrors()) package.removeOutdatedFiles();
}

void savePreview(const Content& content, const std::string& name, const fs::path& file) {
    if (const auto spectrogram = Sounds(content).drawSpectrogramOf(name))
        return writeFile(file, engine::encodePng(*spectrogram));
    StyleSheet styles;
    styles.read(content);
    writeFile(file, engine::encodePng(Pictures(content, styles).overview(name)));
}

}  // namespace
}  // namespace package

int main(int argumentCount, char** argumentValues) {
    const std::vector<std::string> arguments(argumentValues + 1, argumentValues + argumentCount);
    try {
        if (arguments.size() == 2) {
            package::pack(arguments[0], arguments[1]);
        } else if (arguments.size() == 4 && arguments[1] == "--show") {
            package::savePreview(package::Content(arguments[0]), arguments[2], arguments[3]);
        } else {
            std::fprintf(stderr, "Usage: package CONTENT PACKAGE\n       package CONTENT --show NAME FILE.png\n");
            return 2;
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "package: %s\n", error.what());
        return 1;
    }
    return package::hasErrors() ? 1 : 0;
}
