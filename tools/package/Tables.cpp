/*
 * Converts the text format protobuf files of the "tables" folder into binary files, one per
 * language. Each file names its message type in its first line, so new tables need no code here as
 * long as their type is linked into the program. `packTable` parses a file once, and
 * `MessageLocalizer` then walks through a copy for each language. Source locations recorded by the
 * parser go along with that walk, so errors found after parsing still point to the right line.
 */
#include "Tables.h"

#include <google/protobuf/io/tokenizer.h>
#include <google/protobuf/message.h>
#include <google/protobuf/text_format.h>

#include <memory>

#include "Folders.h"
#include "Texts.h"
#include "protobuf/Messages.h"

namespace package {
namespace {

namespace pb = google::protobuf;

constexpr std::string_view kExtension = ".txtpb";
// `#` starts a comment in the text format, so the parser skips this line and can be given the
// whole file.
constexpr std::string_view kMessageComment = "# proto-message: ";

// Passes the parser's messages on to `reportError`. It keeps only a reference to the file name,
// which must outlive it.
class ErrorReporter : public pb::io::ErrorCollector {
public:
    explicit ErrorReporter(const std::string& file) : file_(file) {}
    // Protobuf counts lines from 0, editors from 1.
    void AddError(int line, int, const std::string& message) override { reportError({file_, line + 1}, message); }
    // Warnings count as errors, so they make packaging fail too.
    void AddWarning(int line, int column, const std::string& message) override { AddError(line, column, message); }

private:
    const std::string& file_;
};

/// Creates an empty message of the type given in the first line. Returns null and reports an error if the type is
/// unknown.
std::unique_ptr<pb::Message> createMessage(const SourceFile& source, const std::string& text) {
    const std::string firstLine = text.substr(0, text.find('\n'));
    // The second condition rejects a line that ends right after the prefix, without a type name.
    if (!firstLine.starts_with(kMessageComment) || firstLine.size() == kMessageComment.size()) {
        reportError({source.path, 1}, "the first line must be \"" + std::string(kMessageComment) + "NAME\"");
        return nullptr;
    }
    const std::string typeName = firstLine.substr(kMessageComment.size());
    const pb::Descriptor* const type = pb::DescriptorPool::generated_pool()->FindMessageTypeByName(typeName);
    if (!type) {
        reportError({source.path, 1}, "unknown message type: " + typeName);
        return nullptr;
    }
    // The prototype belongs to the factory and must not be changed. `New` creates a separate
    // message of the same type, which the caller owns.
    return std::unique_ptr<pb::Message>(pb::MessageFactory::generated_factory()->GetPrototype(type)->New());
}

/// Localizes the text in a message, and reports missing required fields with their line numbers.
class MessageLocalizer {
public:
    MessageLocalizer(const std::string& file, const Texts& texts, std::size_t language)
        : file_(file), texts_(texts), language_(language) {}

    /// Missing fields are reported at `messageLine`, the line on which the message starts.
    void localize(pb::Message& message, const pb::TextFormat::ParseInfoTree* sourceLocations, int messageLine) const {
        const pb::Reflection& reflection = *message.GetReflection();
        const pb::Descriptor& type = *message.GetDescriptor();
        for (int i = 0; i < type.field_count(); ++i) {
            const pb::FieldDescriptor* const field = type.field(i);
            // Must be checked first, because protobuf's `HasField` doesn't accept repeated fields.
            // An empty list is simply skipped.
            if (field->is_repeated()) {
                const int valueCount = reflection.FieldSize(message, field);
                for (int index = 0; index < valueCount; ++index)
                    localizeValue(message, field, index, sourceLocations, messageLine);
            } else if (reflection.HasField(message, field)) {
                // Only fields that are present are entered. Required fields of an absent optional
                // message therefore aren't reported as missing.
                localizeValue(message, field, kNotRepeated, sourceLocations, messageLine);
            } else if (field->is_required()) {
                reportError({file_, messageLine}, "missing field of " + type.full_name() + ": " + field->name());
            }
        }
    }

private:
    static constexpr int kNotRepeated = -1;  // passed as `index` if the field isn't repeated

    void localizeValue(pb::Message& message, const pb::FieldDescriptor* field, int index,
                       const pb::TextFormat::ParseInfoTree* sourceLocations, int messageLine) const {
        // Without recorded locations, falls back to the line of the enclosing message. The result
        // is also passed down as the start line of a nested message.
        const int line = sourceLocations ? sourceLocations->GetLocation(field, index).line + 1 : messageLine;
        if (field->cpp_type() == pb::FieldDescriptor::CPPTYPE_MESSAGE) {
            const pb::Reflection& reflection = *message.GetReflection();
            // Both calls return a pointer into `message`, which keeps ownership, so the nested
            // text is changed in place.
            pb::Message* const nestedMessage = index == kNotRepeated
                                                   ? reflection.MutableMessage(&message, field)
                                                   : reflection.MutableRepeatedMessage(&message, field, index);
            localize(*nestedMessage, sourceLocations ? sourceLocations->GetTreeForNested(field, index) : nullptr, line);
        } else if (field->type() == pb::FieldDescriptor::TYPE_STRING) {
            // Only `string` fields get here. `bytes` fields share their C++ type, so the condition
            // checks `type()` to leave binary data alone.
            localizeText(message, field, index, line);
        }
    }

    void localizeText(pb::Message& message, const pb::FieldDescriptor* field, int index, int line) const {
        const pb::Reflection& reflection = *message.GetReflection();
        // Reflection has separate accessors for single and repeated fields, and using the wrong
        // kind is a fatal error in protobuf.
        if (index == kNotRepeated) {
            const std::string text = reflection.GetString(message, field);
            reflection.SetString(&message, field, texts_.localize(text, language_, {file_, line}));
        } else {
            const std::string text = reflection.GetRepeatedString(message, field, index);
            reflection.SetRepeatedString(&message, field, index, texts_.localize(text, language_, {file_, line}));
        }
    }

    const std::string& file_;
    const Texts& texts_;
    std::size_t language_;
};

void packTable(const SourceFile& source, const std::string& packagedName, const Texts& texts, Package& package) {
    const std::string text = readFile(source.path);
    const std::unique_ptr<pb::Message> table = createMessage(source, text);
    if (!table) return;

    ErrorReporter errors(source.path);
    pb::TextFormat::ParseInfoTree sourceLocations;
    pb::TextFormat::Parser parser;
    parser.RecordErrorsTo(&errors);
    parser.WriteLocationsTo(&sourceLocations);
    parser.AllowPartialMessage(true);  // `MessageLocalizer` reports missing fields, with their line numbers
    // The parser has already reported its errors through `errors`, so nothing more is needed here.
    if (!parser.ParseFromString(text, table.get())) return;

    for (std::size_t language = 0; language < kLanguages.size(); ++language) {
        // `localize` replaces the text in place, so each language starts from a fresh copy of the
        // parsed table. An error that occurs in every language is still printed once, because
        // `reportError` drops identical messages.
        const std::unique_ptr<pb::Message> localizedTable(table->New());
        localizedTable->CopyFrom(*table);
        constexpr int kFirstLine = 1;
        MessageLocalizer(source.path, texts, language).localize(*localizedTable, &sourceLocations, kFirstLine);
        package.write(localizedName(packagedName, language), qorv::pb::serialize(*localizedTable));
    }
}

}  // namespace

void packTables(const Content& content, const Texts& texts, Package& package) {
    constexpr std::string_view kFolder = "tables/";
    for (const SourceFile& source : content.files("tables")) {
        if (!source.name.ends_with(kExtension)) continue;
        // Cuts off the folder and the extension: "tables/units.txtpb" has 18 characters, and 18 -
        // 7 - 6 leaves the 5 of "units".
        const std::string tableName =
            source.name.substr(kFolder.size(), source.name.size() - kFolder.size() - kExtension.size());
        packTable(source, tableName + ".bin", texts, package);
    }
}

}  // namespace package
