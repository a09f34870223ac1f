#pragma once
// Texts on their way to and from the toolkit.
#include "platform/base/codepage.hpp"

#include <QString>

#include <string>
#include <string_view>

namespace kv {

inline QString to_qt(std::string_view text) { return QString::fromStdString(to_utf8(text)); }
inline std::string from_qt(const QString& text) { return from_utf8(text.toStdString()); }

}  // namespace kv
