// What the server said last about one thing, for all screens that show it.
#pragma once
#include <memory>

#include "utility/Session.h"

namespace qorv::utility {

/// Empty until the first answer, and again with each new player. For objects that live as long as the process.
template <class Message>
class LastAnswer {
public:
    using Data = Message;

    LastAnswer() {
        Session::whenNew([this] { clear(); });
    }
    LastAnswer(const LastAnswer&) = delete;
    LastAnswer& operator=(const LastAnswer&) = delete;

    bool valid() const { return data_ != nullptr; }
    void clear() { data_.reset(); }
    /// Whoever holds the record sees the new state.
    void set(const Data& data) {
        if (data_)
            *data_ = data;
        else
            data_ = std::make_shared<Data>(data);
    }
    /// Null before the first answer.
    std::shared_ptr<const Data> data() const { return data_; }
    /// The message's own defaults before the first answer.
    const Data& dataOrDefault() const { return data_ ? *data_ : Data::default_instance(); }

protected:
    /// To change it in place; null before the first answer.
    Data* held() { return data_.get(); }

private:
    std::shared_ptr<Data> data_;
};

}  // namespace qorv::utility
