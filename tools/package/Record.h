// What takes long to make is made again only when its lines have changed. A file beside the package tells the next run
// what this one has made, and from what.
#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace package {

class Package;

using Files = std::vector<std::pair<std::string, std::string>>;  // name in the package, bytes

class Record {
public:
    /// `common`: what changes everything, beside the program itself.
    Record(Package& package, std::filesystem::path file, std::string_view common);

    /// A short name for the lines that something is made from.
    std::string sourceOf(std::string_view lines) const;
    /// True when everything that came from this source still lies in the package.
    bool holds(const std::string& source);
    void write(const Files& files, const std::string& source);
    /// Also before anything is written: should this run fail, none of its files may pass for those of the earlier
    /// lines.
    void save() const;

private:
    using Sources = std::map<std::string, std::string>;  // file: what it was made from
    Package& package_;
    const std::filesystem::path file_;
    std::string common_;
    Sources before_, now_;
};

}  // namespace package
