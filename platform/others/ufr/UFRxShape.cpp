/*
 * Keeps a summary of a part or an assembly as named values in its file, so that it can be shown
 * without opening the document. Record writes the values into a database before it is saved;
 * InFile gets them back through Read and caches them by path and time of writing. Both sides must
 * agree on the value names, on the raw bytes of the numbers and on the order of the fields in a
 * component line.
 */
#include "others/ufr/UFRxShape.h"

#include <cstring>
#include <sstream>
#include <unordered_map>

#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxStream.h"
#include "hwx/HWxText.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloFile.h"

namespace {
constexpr wchar_t kBodiesValue[] = L"Shape", kVisibleValue[] = L"VisibleShape", kParametersValue[] = L"Parameters",
                  kComponentsValue[] = L"Components";

std::vector<std::byte> Stored(const void* data, size_t size) {
  const auto* bytes = static_cast<const std::byte*>(data);
  return {bytes, bytes + size};
}

// A line for each component: the way there, its id and where it was, with zeros between. Earlier releases wrote only
// the way.
UFRxReference ReadComponent(const std::string& line, const std::filesystem::path& folder) {
  HWxStream<std::istringstream> fields(line);
  std::string way, id, path;
  std::getline(fields, way, '\0'), std::getline(fields, id, '\0'), std::getline(fields, path, '\0');
  // A line with only the way leaves id and path empty. The file is then taken relative to the
  // assembly: parts/b in folder /p gives /p/parts/b, with a null id.
  const std::filesystem::path file = path.empty() ? folder / way : std::filesystem::path(path);
  const HWxGUID database = HWxGUID::FromText(HWxText::FromUtf8(id)).value_or(HWxGUID());
  return {HWxPath::FromDisk(file), HWxPath::FromDisk(way), database};
}

UFRxShape Read(const std::filesystem::path& file) {
  const HWxResultSuspendUserMessages quiet;
  UloFile::Properties values;
  UFRxShape shape;
  // isRead stays false and the numbers stay 0, which callers can tell from a file that was read
  // but lacks some values.
  if (!UloFile::ReadValues(file.string(), values).IsOk()) return shape;
  shape.isRead = true;
  for (const auto& [name, number] : {std::pair(kBodiesValue, &shape.bodies),
                                     {kVisibleValue, &shape.visibleBodies},
                                     {kParametersValue, &shape.parameters}}) {
    const auto& bytes = values[name];
    // A value that is absent or of another length leaves the number at 0, which stands for
    // unknown. Copying bytes avoids relying on their alignment.
    if (bytes.size() == sizeof *number) std::memcpy(number, bytes.data(), sizeof *number);
  }
  const auto& components = values[kComponentsValue];
  // The length is passed because the text contains zeros; as a C string it would end after the
  // first way.
  HWxStream<std::istringstream> lines(std::string(reinterpret_cast<const char*>(components.data()), components.size()));
  for (std::string line; std::getline(lines, line);) {
    shape.components.push_back(ReadComponent(line, file.parent_path()));
  }
  return shape;
}
}  // namespace

// Reads a file only when it has changed, for it is asked for each row that is drawn.
UFRxShape UFRxShape::InFile(const std::wstring& path) {
  struct Known {
    std::filesystem::file_time_type written;
    UFRxShape shape;
  };
  static auto* all = new std::unordered_map<std::wstring, Known>;
  const std::filesystem::path file = HWxPath::OnDisk(path);
  std::error_code missing;
  const auto written = std::filesystem::last_write_time(file, missing);
  if (missing) return {};
  Known& known = (*all)[path];
  // A failed read is remembered as well, so the file isn't tried again until its time changes.
  if (known.written != written) known = {written, Read(file)};
  return known.shape;
}

void UFRxShape::Record(UloDatabase& database) const {
  std::string lines;
  for (const UFRxReference& component : components) {
    // ReadComponent expects this order: way, id, path. The way comes first so that lines with
    // nothing else can be read the same way.
    lines += HWxPath::OnDisk(component.fromDocument).string() + '\0' + HWxText::ToUtf8(component.database.Text()) +
             '\0' + HWxPath::OnDisk(component.path).string() + '\n';
  }
  database.SetValue(kBodiesValue, Stored(&bodies, sizeof bodies));
  database.SetValue(kVisibleValue, Stored(&visibleBodies, sizeof visibleBodies));
  database.SetValue(kParametersValue, Stored(&parameters, sizeof parameters));
  database.SetValue(kComponentsValue, Stored(lines.data(), lines.size()));
}
