/*
 * Rewrites a saved document file so that chosen segments have the form of older class revisions,
 * then opens it again. OpenOlder takes the older contents from the open document, saves and closes
 * it, and has ReplaceSegments swap them into the file by segment name.
 */
#include "OlderForm.h"

#include "AssemblyFixture.h"
#include "hwx/HWxText.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloLoader.h"
#include "ulo/UloSegment.h"

template <class Document>
void ReplaceSegments(const Document& document, const std::vector<UloFile::Content>& contents) {
  std::unique_ptr<UloFile> file;
  ASSERT_TRUE(UloFile::Open(HWxText::ToUtf8(document.File()), file).IsOk());
  UloFile changed(file->Values());
  for (const UloFile::Segment& stored : file->Segments()) {
    const auto fresh = std::find_if(contents.begin(), contents.end(),
                                    [&](const UloFile::Content& one) { return one.segment.name == stored.name; });
    // Segments without fresh contents are carried over as stored; the others are added below, so
    // that a name isn't stored twice.
    if (fresh == contents.end()) changed.Keep(*file, stored.name);
  }
  for (const UloFile::Content& content : contents) changed.Add(content);
  ASSERT_TRUE(changed.Write(HWxText::ToUtf8(document.File())).IsOk());
}

template <class Document>
void OpenOlder(Document& document, const std::vector<OlderSegment>& older) {
  std::vector<UloFile::Content> contents;
  for (const OlderSegment& one : older) {
    UloSegment* segment = document->GetUloDb()->LoadSegment(one.name);
    ASSERT_TRUE(segment);
    const uint32_t version = one.version.value_or(segment->StoredVersion());
    contents.push_back({{one.name, segment->TypeName(), version}, UloLoader::SaveAs(*segment, one.classes)});
  }
  // The contents had to be taken before this, since the segments are reached through the open
  // document.
  document.Save();
  document.Close();
  ReplaceSegments(document, contents);
  document.Open();
  ASSERT_TRUE(document.Get());
}

// The templates are defined here, so a further document type needs its own instantiation.
template void ReplaceSegments(const Part&, const std::vector<UloFile::Content>&);
template void OpenOlder(Part&, const std::vector<OlderSegment>&);
template void OpenOlder(Assembly&, const std::vector<OlderSegment>&);
