#include "drawing/text/outline_font.hpp"

#include "platform/base/codepage.hpp"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <optional>
#include <set>
#include <string>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

namespace kv {

namespace {
using tpattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;
using tinstalled = std::unique_ptr<FcConfig, decltype(&FcConfigDestroy)>;

const FcChar8* fc_text(const std::string& text) { return reinterpret_cast<const FcChar8*>(text.c_str()); }

// The library answers with the nearest font, whatever its name.
bool has_family(const FcPattern* font, const std::string& face) {
  FcChar8* family = nullptr;
  for (int i = 0; FcPatternGetString(font, FC_FAMILY, i, &family) == FcResultMatch; ++i)
    if (FcStrCmpIgnoreCase(family, fc_text(face)) == 0) return true;
  return false;
}

struct tfont_file {
  std::string path;
  int face = 0;
};

std::optional<tfont_file> find_font_file(const std::string& face, int weight, bool italic) {
  const tinstalled fonts(FcInitLoadConfigAndFonts(), &FcConfigDestroy);  // those of this moment
  const tpattern wanted(FcPatternCreate(), &FcPatternDestroy);
  FcPatternAddString(wanted.get(), FC_FAMILY, fc_text(face));
  FcPatternAddInteger(wanted.get(), FC_WEIGHT, FcWeightFromOpenType(weight));
  FcPatternAddInteger(wanted.get(), FC_SLANT, italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
  FcPatternAddBool(wanted.get(), FC_OUTLINE, FcTrue);
  FcConfigSubstitute(fonts.get(), wanted.get(), FcMatchPattern);
  FcDefaultSubstitute(wanted.get());
  FcResult result = FcResultNoMatch;
  const tpattern found(FcFontMatch(fonts.get(), wanted.get(), &result), &FcPatternDestroy);
  FcChar8* path = nullptr;
  tfont_file file;
  if (!found || !has_family(found.get(), face) || FcPatternGetString(found.get(), FC_FILE, 0, &path) != FcResultMatch)
    return {};
  FcPatternGetInteger(found.get(), FC_INDEX, 0, &file.face);
  file.path = reinterpret_cast<const char*>(path);
  return file;
}

// Takes an outline part by part.
struct toutline_reader {
  double unit;
  std::vector<tcontour> contours;
  tpoint pen;

  tpoint scaled(const FT_Vector* point) const {
    return {static_cast<double>(point->x) / unit, static_cast<double>(point->y) / unit};
  }
  void append(const tbezier& curve, bool straight) {
    contours.back().push_back({curve, straight});
    pen = curve[3];
  }

  static int move_to(const FT_Vector* to, void* reader) {
    auto& self = *static_cast<toutline_reader*>(reader);
    self.contours.emplace_back();
    self.pen = self.scaled(to);
    return 0;
  }
  static int line_to(const FT_Vector* to, void* reader) {
    auto& self = *static_cast<toutline_reader*>(reader);
    const tpoint end = self.scaled(to);
    if (end != self.pen) self.append({self.pen, self.pen, end, end}, true);
    return 0;
  }
  static int conic_to(const FT_Vector* control, const FT_Vector* to, void* reader) {
    auto& self = *static_cast<toutline_reader*>(reader);
    const tpoint middle = self.scaled(control), end = self.scaled(to);
    self.append({self.pen, 1. / 3 * (self.pen + 2 * middle), 1. / 3 * (end + 2 * middle), end}, false);
    return 0;
  }
  static int cubic_to(const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* reader) {
    auto& self = *static_cast<toutline_reader*>(reader);
    self.append({self.pen, self.scaled(first), self.scaled(second), self.scaled(to)}, false);
    return 0;
  }
};
}  // namespace

struct toutline_font::tlibrary {
  FT_Library library = nullptr;
  FT_Face face = nullptr;

  tlibrary() { FT_Init_FreeType(&library); }
  ~tlibrary() { FT_Done_FreeType(library); }  // with its faces
  tlibrary(const tlibrary&) = delete;
  tlibrary& operator=(const tlibrary&) = delete;

  // Of capital letters, as far as the font tells.
  double height() const {
    const auto* metrics = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
    if (metrics && metrics->sTypoAscender > 0) return metrics->sTypoAscender;
    return face->ascender > 0 ? face->ascender : face->units_per_EM;
  }
};

toutline_font::toutline_font(std::unique_ptr<tlibrary> library) : library_(std::move(library)) {}
toutline_font::~toutline_font() = default;

std::vector<std::string> installed_faces() {
  const tinstalled fonts(FcInitLoadConfigAndFonts(), &FcConfigDestroy);
  const FcFontSet* all = FcConfigGetFonts(fonts.get(), FcSetSystem);
  std::set<std::string> faces;
  for (int i = 0; all && i < all->nfont; ++i) {
    FcBool outline = FcFalse;
    FcChar8* family = nullptr;
    FcPatternGetBool(all->fonts[i], FC_OUTLINE, 0, &outline);
    if (!outline || FcPatternGetString(all->fonts[i], FC_FAMILY, 0, &family) != FcResultMatch) continue;
    const std::string_view name = reinterpret_cast<const char*>(family);
    // A name in another script could not be asked for again.
    if (to_utf8(from_utf8(name)) == name) faces.insert(from_utf8(name));
  }
  return {faces.begin(), faces.end()};
}

std::unique_ptr<toutline_font> toutline_font::installed(std::string_view face, int weight, bool italic) {
  const auto file = find_font_file(to_utf8(face), weight, italic);
  auto library = std::make_unique<tlibrary>();
  if (!file || !library->library ||
      FT_New_Face(library->library, file->path.c_str(), file->face, &library->face) != 0 ||
      !FT_IS_SCALABLE(library->face))
    return nullptr;
  return std::unique_ptr<toutline_font>(new toutline_font(std::move(library)));
}

bool toutline_font::has(char32_t character) const { return FT_Get_Char_Index(library_->face, character) != 0; }

tglyph_outline toutline_font::outline(char32_t character) const {
  const FT_Face face = library_->face;
  if (FT_Load_Char(face, character, FT_LOAD_NO_SCALE) != 0) return {};
  toutline_reader reader{.unit = library_->height()};
  constexpr FT_Outline_Funcs parts{
      toutline_reader::move_to, toutline_reader::line_to, toutline_reader::conic_to, toutline_reader::cubic_to, 0, 0};
  FT_Outline_Decompose(&face->glyph->outline, &parts, &reader);
  return {static_cast<double>(face->glyph->advance.x) / reader.unit, std::move(reader.contours)};
}

}  // namespace kv
