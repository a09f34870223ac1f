#pragma once
// A record's layout is one list of calls field(byte, member); these two read and write it through that list.
#include "common/records/byte_record.hpp"

namespace kv {

template <std::size_t size>
auto field_reader(const tbyte_record<size>& record) {
  return [&record]<class T>(std::size_t at, T& member) {
    if constexpr (std::is_same_v<T, bool>) member = record.bytes[at] != 0;
    else member = record.template get<T>(at);
  };
}

template <std::size_t size>
auto field_writer(tbyte_record<size>& record) {
  return [&record]<class T>(std::size_t at, const T& member) { record.template put<T>(at, member); };
}

}  // namespace kv
