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

constexpr std::string_view kEnding = ".txtpb";
constexpr std::string_view kMessageComment = "# proto-message: ";

class Errors : public pb::io::ErrorCollector {
public:
    explicit Errors(const std::string& file) : file_(file) {}
    void AddError(int line, int, const std::string& message) override { report({file_, line + 1}, message); }
    void AddWarning(int line, int column, const std::string& message) override { AddError(line, column, message); }

private:
    const std::string& file_;
};

/// Creates an empty message of the type that the first line names. Returns null and reports an error if the type is
/// unknown.
std::unique_ptr<pb::Message> messageFor(const SourceFile& source, const std::string& text) {
    const std::string line = text.substr(0, text.find('\n'));
    const std::string name = line.starts_with(kMessageComment) ? line.substr(kMessageComment.size()) : "";
    const pb::Descriptor* const type = pb::DescriptorPool::generated_pool()->FindMessageTypeByName(name);
    if (!type) {
        report({source.path, 1}, name.empty() ? "the first line must be \"" + std::string(kMessageComment) + "NAME\""
                                              : "unknown message type: " + name);
        return nullptr;
    }
    return std::unique_ptr<pb::Message>(pb::MessageFactory::generated_factory()->GetPrototype(type)->New());
}

/// Fills in a message's text in one language and reports missing required fields with their line numbers.
class Filler {
public:
    Filler(const std::string& file, const Texts& texts, std::size_t language)
        : file_(file), texts_(texts), language_(language) {}

    void fill(pb::Message& message, const pb::TextFormat::ParseInfoTree* places, int line) const {
        const pb::Reflection& reflection = *message.GetReflection();
        const pb::Descriptor& type = *message.GetDescriptor();
        for (int i = 0; i < type.field_count(); ++i) {
            const pb::FieldDescriptor* const field = type.field(i);
            if (field->is_required() && !reflection.HasField(message, field))
                report({file_, line}, "missing field of " + type.full_name() + ": " + field->name());
            const bool repeated = field->is_repeated();
            const int count =
                repeated ? reflection.FieldSize(message, field) : int(reflection.HasField(message, field));
            for (int n = 0; n < count; ++n) {
                const int index = repeated ? n : -1;
                const int at = places ? places->GetLocation(field, index).line + 1 : line;
                if (field->cpp_type() == pb::FieldDescriptor::CPPTYPE_MESSAGE)
                    fill(repeated ? *reflection.MutableRepeatedMessage(&message, field, n)
                                  : *reflection.MutableMessage(&message, field),
                         places ? places->GetTreeForNested(field, index) : nullptr, at);
                else if (field->type() == pb::FieldDescriptor::TYPE_STRING)
                    fillText(message, field, index, at);
            }
        }
    }

private:
    void fillText(pb::Message& message, const pb::FieldDescriptor* field, int index, int line) const {
        const pb::Reflection& reflection = *message.GetReflection();
        const std::string value =
            index < 0 ? reflection.GetString(message, field) : reflection.GetRepeatedString(message, field, index);
        std::string filled = texts_.fill(value, language_, {file_, line});
        if (index < 0)
            reflection.SetString(&message, field, std::move(filled));
        else
            reflection.SetRepeatedString(&message, field, index, std::move(filled));
    }

    const std::string& file_;
    const Texts& texts_;
    std::size_t language_;
};

void packTable(const SourceFile& source, const std::string& name, const Texts& texts, Package& package) {
    const std::string text = readFile(source.path);
    const std::unique_ptr<pb::Message> table = messageFor(source, text);
    if (!table) return;

    Errors errors(source.path);
    pb::TextFormat::ParseInfoTree places;
    pb::TextFormat::Parser parser;
    parser.RecordErrorsTo(&errors);
    parser.WriteLocationsTo(&places);
    parser.AllowPartialMessage(true);  // `Filler` reports missing fields, with their line numbers
    if (!parser.ParseFromString(text, table.get())) return;

    for (std::size_t language = 0; language < kLanguages.size(); ++language) {
        const std::unique_ptr<pb::Message> filled(table->New());
        filled->CopyFrom(*table);
        Filler(source.path, texts, language).fill(*filled, &places, 1);
        package.write(localizedName(name, language), qorv::pb::serialize(*filled));
    }
}

}  // namespace

void packTables(const Content& content, const Texts& texts, Package& package) {
    constexpr std::string_view kFolder = "tables/";
    for (const SourceFile& source : content.files("tables")) {
        if (!source.name.ends_with(kEnding)) continue;
        const std::string stem =
            source.name.substr(kFolder.size(), source.name.size() - kFolder.size() - kEnding.size());
        packTable(source, stem + ".bin", texts, package);
    }
}

}  // namespace package
