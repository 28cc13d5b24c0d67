#pragma once
#include <string>

namespace sandbox {

/// Whether the signature in a request's body fits the payloads beside it.
bool isSignatureValid(const std::string& path, const std::string& body);

}  // namespace sandbox
