// Computes MD5 hashes, which are used to check files and to sign requests.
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
    /// Starts a new hash.
    void reset();
    Md5Generator& input(std::string_view bytes);
    /// Finishes the hash and returns it as 32 upper-case hexadecimal digits.
    std::string hexadecimal();

private:
    evp_md_ctx_st* context_;
};

}  // namespace qorv::utility
