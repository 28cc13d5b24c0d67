// Implementation of `SimpleProtobufHolder`. Only included by the source files of the tables, which instantiate the
// template explicitly.
#pragma once
#include "asset_mgr/Table.h"

namespace qorv::asset_mgr {

template <class ProtobufMessage>
SimpleProtobufHolder<ProtobufMessage>::SimpleProtobufHolder() : message_(std::make_unique<ProtobufMessage>()) {}

template <class ProtobufMessage>
SimpleProtobufHolder<ProtobufMessage>::~SimpleProtobufHolder() = default;

template <class ProtobufMessage>
bool SimpleProtobufHolder<ProtobufMessage>::load(const std::string& path) {
    if (loadTable(path, *message_)) return true;
    message_->Clear();  // discards a partially loaded table
    return false;
}

/// Returns the first record whose `getter` returns `key`, or null if there is none.
template <class Records, class Getter, class Key>
auto findRecord(const Records& records, Getter getter, Key key) -> decltype(&*records.begin()) {
    for (const auto& record : records)
        if ((record.*getter)() == key) return &record;
    return nullptr;
}

}  // namespace qorv::asset_mgr
