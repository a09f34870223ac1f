#pragma once
// Dates and times as the user writes them.
#include "platform/base/time.hpp"

#include <functional>
#include <optional>
#include <string>

namespace kv {

// Without a time, the current one.
std::string format_time(const std::optional<tdate_time>& time = {});

// Without a date, today. The UI texts, asked for by number, give the names: months from 500 and short from 530,
// weekdays from 520 and short from 550, beginning with January and Sunday. 512 is the long form of a user who has set
// none.
std::string format_date(bool long_form, const std::optional<tdate_time>& date,
                        const std::function<std::string(int)>& ui_text);

}  // namespace kv
