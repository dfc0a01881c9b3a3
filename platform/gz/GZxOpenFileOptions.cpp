/*
 * Writes the options for opening a file as named values of a transcript line and reads them back.
 * The derived class lets the base handle the design view first and then adds its own value.
 */
#include "gz/GZxOpenFileOptions.h"

#include "gz/GZxTranscriptMgr.h"

namespace {
const wchar_t* const kDesignView = L"Design View";
const wchar_t* const kDeferFlatPattern = L"Defer Flat Pattern";
}  // namespace

HWxResult GZxOpenFileOptions::Script(GZxTranscriptMgr* transcript, std::wstring& line) const {
  // Passed on even when empty, since reading takes this name as the sign that a line holds
  // options.
  return transcript->PutString(line, kDesignView, designView_);
}

HWxResult GZxOpenFileOptions::InitFromTranscript(GZxTranscriptMgr* transcript, const std::wstring& line, bool& found) {
  found = transcript->ArgumentExists(line, kDesignView);
  // A line without options is no error; the design view stays as it was.
  return found ? transcript->GetString(line, kDesignView, designView_) : HWxResult();
}

HWxResult GZxPartAssemblyFileOptions::Script(GZxTranscriptMgr* transcript, std::wstring& line) const {
  HWX_TRY(GZxOpenFileOptions::Script(transcript, line));
  return transcript->PutBool(line, kDeferFlatPattern, deferFPUpdate_);
}

HWxResult GZxPartAssemblyFileOptions::InitFromTranscript(GZxTranscriptMgr* transcript, const std::wstring& line,
                                                         bool& found) {
  HWX_TRY(GZxOpenFileOptions::InitFromTranscript(transcript, line, found));
  return found ? transcript->GetBool(line, kDeferFlatPattern, deferFPUpdate_) : HWxResult();
}
