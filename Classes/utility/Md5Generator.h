// Digests, for checking files and for signing requests.
#pragma once
#include <string>
#include <string_view>

struct evp_md_ctx_st;

namespace qorv::utility {

class Md5Generator {
public:
    Md5Generator();
    Md5Generator(const Md5Generator&) = delete;
    Md5Generator& operator=(const Md5Generator&) = delete;
    ~Md5Generator();
    /// Begins anew.
    void reset();
    Md5Generator& input(std::string_view bytes);
    /// Ends the digest: 32 upper-case hexadecimal digits.
    std::string hexadecimal();

private:
    evp_md_ctx_st* context_;
};

}  // namespace qorv::utility
