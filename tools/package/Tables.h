// Game-data tables: protobuf text, whose first line names the message, becomes the bytes that the client reads.
#pragma once

namespace package {

class Content;
class Package;
class Texts;

void packTables(const Content& content, const Texts& texts, Package& package);

}  // namespace package
