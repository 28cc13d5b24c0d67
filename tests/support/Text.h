// Helpers for parsing protobuf messages that tests write in the text format.
#pragma once
#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

namespace support {

/// Parses a message from protobuf's text format. Required fields may be missing.
inline void parseText(const std::string& text, google::protobuf::Message& message) {
    google::protobuf::TextFormat::Parser parser;
    parser.AllowPartialMessage(true);
    EXPECT_TRUE(parser.ParseFromString(text, &message)) << text;
}
template <class Message>
Message parseText(const std::string& text) {
    Message message;
    parseText(text, message);
    return message;
}

}  // namespace support
