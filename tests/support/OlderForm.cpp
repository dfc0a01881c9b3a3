#include "OlderForm.h"

#include "hwx/HWxText.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloLoader.h"

void ReplaceSegments(const Part& part, const std::vector<UloFile::Content>& contents) {
  std::unique_ptr<UloFile> file;
  ASSERT_TRUE(UloFile::Open(HWxText::ToUtf8(part.File()), file).IsOk());
  UloFile changed(file->Values());
  for (const UloFile::Segment& stored : file->Segments()) {
    const auto fresh = std::find_if(contents.begin(), contents.end(),
                                    [&](const UloFile::Content& one) { return one.segment.name == stored.name; });
    if (fresh == contents.end()) changed.Keep(*file, stored.name);
  }
  for (const UloFile::Content& content : contents) changed.Add(content);
  ASSERT_TRUE(changed.Write(HWxText::ToUtf8(part.File())).IsOk());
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
