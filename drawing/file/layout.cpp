#include "drawing/file/layout.hpp"

#include <algorithm>
#include <string>

namespace kv {

namespace {
using namespace std::string_view_literals;

struct tbanner {
  std::string_view text;
  tdrawing_version version;
};
constexpr tbanner banners[] = {
    {"Sistema Kelvorane V4.0 - Zemtrova Oficina de Projeto e Usinagem CNC\r\n\x1A"sv, {40, 0}},
    {"Sistema Kelvorane V4.5 - Zemtrova Oficina de Projeto e Usinagem CNC\r\n\x1A"sv, {45, 1}},
    {"Sistema Kelvorane V4.5 - Zemtrova Sistemas Integrados              \r\n\x1A"sv, {45, 2}},
    {"Sistema Kelvorane V3.0 - Zemtrova Oficina de Projeto e Usinagem CNC\r\n\x1A"sv, {30, 0}},
};
static_assert(std::ranges::all_of(banners, [](const tbanner& banner) { return banner.text.size() == banner_size; }));
}  // namespace

std::optional<tdrawing_version> version_of_banner(std::string_view text) {
  const auto* found = std::ranges::find(banners, text, &tbanner::text);
  if (found == std::end(banners)) return {};
  return found->version;
}

std::string_view drawing_banner(std::uint8_t file_variant) {
  return banners[std::min<std::size_t>(file_variant, 2)].text;
}

}  // namespace kv
