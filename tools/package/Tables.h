// Converts game-data tables from protobuf text to the binary format that the client reads. The first line of each file
// specifies its message type.
#pragma once

namespace package {

class Content;
class Package;
class Texts;

void packTables(const Content& content, const Texts& texts, Package& package);

}  // namespace package
