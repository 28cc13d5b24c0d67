#pragma once

namespace qorv::utility {

/// The one object of a type, made at the first call and kept until the process ends.
template <class T>
class Singleton {
public:
    static T& instance() {
        static T object;
        return object;
    }
};

}  // namespace qorv::utility
