#pragma once

namespace qorv::utility {

/// Provides the single instance of a type. It's created on first use and exists until the process ends.
template <class T>
class Singleton {
public:
    static T& instance() {
        static T object;
        return object;
    }
};

}  // namespace qorv::utility
