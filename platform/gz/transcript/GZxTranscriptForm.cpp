/*
 * Adds to a recorded line the form that the running request works on, and on replay chooses that
 * form before the request is made. Both do nothing when no form is in work.
 */
#include "gz/transcript/GZxTranscriptForm.h"

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "gz/transcript/GZxTranscriptText.h"
#include "qn/part/QNxFormInWork.h"

namespace {
constexpr std::wstring_view kFolded = L"Int 0", kFlat = L"Int 1";
}  // namespace

std::wstring GZxTranscriptForm::Told(const std::wstring& line) {
  const UloDatabase* database = QNxFormInWork::Database();
  const UloRef<QNxPart> form(database ? SVxDocUtil::DocumentOf(database)->GetDesignUnit() : nullptr);
  // A replay takes the shown form by itself, so the line needs no key.
  if (!form || form == QNxFormInWork::ShownIn(database)) return line;
  std::wstring field(GZxTranscriptText::kFieldStart);
  field += kKey;
  field += GZxTranscriptText::kEquals;
  field += form == QNxFormInWork::FlatIn(database) ? kFlat : kFolded;
  // The field goes in front of the line end, so the line passed in must already have one.
  return std::wstring(line).insert(line.size() - GZxTranscriptText::kLineEnd.size(), field);
}

void GZxTranscriptForm::Take(GZxTranscriptParts& parts, const std::wstring_view* told,
                             const std::vector<std::wstring_view>& lines) {
  const UloDatabase* database = QNxFormInWork::Database();
  if (!database) return;
  if (told) {
    GZxSceneDoc* document = SVxDocUtil::DocumentOf(database);
    const UloRef<QNxPart> folded(document->GetPrimaryDesignUnit());
    // Only the exact text of the flat form chooses it; any other value gives the folded one.
    QNxFormInWork::Choose(*told == kFlat ? QNxFormInWork::FlatIn(database) : folded);
    return;
  }
  for (const std::wstring_view line : lines) {
    for (const UloRefBase& object : ObjectsIn(parts, line)) (void)QNxFormInWork::Take(object);
  }
}
