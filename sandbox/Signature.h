#pragma once
#include <string>

namespace sandbox {

/// Returns the raw bytes of a field in a serialized message, or an empty string if the message doesn't contain the
/// field.
std::string fieldBytes(const std::string& message, int fieldNumber);

/// Whether the signature in a request's body matches the rest of the body.
bool isSignatureValid(const std::string& path, const std::string& body);

}  // namespace sandbox
