#pragma once
#include <string>

namespace sandbox {

/// The bytes of a message's field as they came, whatever they mean; "" when it has none.
std::string fieldBytes(const std::string& message, int number);

/// Whether the signature in a request's body fits the payloads beside it.
bool isSignatureValid(const std::string& path, const std::string& body);

}  // namespace sandbox
