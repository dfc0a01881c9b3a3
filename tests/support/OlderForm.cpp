#include "OlderForm.h"

#include "hwx/HWxText.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloLoader.h"

void ReplaceSegments(const Part& part, const std::vector<UloFile::Content>& contents) {
  std::unique_ptr<UloFile> file;
  ASSERT_TRUE(UloFile::Open(HWxText::ToUtf8(part.File()), file).IsOk());
  std::vector<std::wstring> kept;
  for (const UloFile::Segment& stored : file->Segments()) {
    const bool isNew = std::any_of(contents.begin(), contents.end(),
                                   [&](const UloFile::Content& one) { return one.segment.name == stored.name; });
    if (!isNew) kept.push_back(stored.name);
  }
  ASSERT_TRUE(file->Update(contents, kept, file->Values()).IsOk());
}

void OpenOlder(Part& part, const std::vector<OlderSegment>& older) {
  std::vector<UloFile::Content> contents;
  for (const OlderSegment& one : older) {
    UloSegment* segment = part->GetUloDb()->LoadSegment(one.name);
    ASSERT_TRUE(segment);
    contents.push_back({{one.name, segment->TypeName(), one.version}, UloLoader::SaveAs(*segment, one.classes)});
  }
  part.Save();
  part.Close();
  ReplaceSegments(part, contents);
  part.Open();
  ASSERT_TRUE(part.Get());
}
