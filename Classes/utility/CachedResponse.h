#pragma once
#include <memory>

#include "utility/Session.h"

namespace qorv::utility {

/// Cache for the latest response to one type of server request, so that several screens can show it. Empty until the
/// first response arrives. Cleared when a new session starts. Instances must never be destroyed, because the callbacks
/// that they register in `Session` can't be removed.
template <class Message>
class CachedResponse {
public:
    using Data = Message;

    CachedResponse() {
        Session::onNewSession([this] { clear(); });
    }
    CachedResponse(const CachedResponse&) = delete;
    CachedResponse& operator=(const CachedResponse&) = delete;

    bool valid() const { return data_ != nullptr; }
    void clear() { data_.reset(); }
    /// Updates the cached object in place, so that screens that hold a pointer to it see the new values.
    void set(const Data& data) {
        if (data_)
            *data_ = data;
        else
            data_ = std::make_shared<Data>(data);
    }
    /// Returns null before the first response.
    std::shared_ptr<const Data> data() const { return data_; }
    /// Returns a message with default values before the first response.
    const Data& dataOrDefault() const { return data_ ? *data_ : Data::default_instance(); }

protected:
    /// Returns the cached object, to be modified in place. Null before the first response.
    Data* mutableData() { return data_.get(); }

private:
    std::shared_ptr<Data> data_;
};

}  // namespace qorv::utility
