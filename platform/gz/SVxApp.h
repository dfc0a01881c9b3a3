#pragma once

// The running application.
class SVxApp {
 public:
  static SVxApp* Get();

  bool TranscriptingOn() const;
  bool IsReplayingTranscript() const;

  // While it is set, a file that is opened is the template of a new document.
  void SetIsOpeningTemplate(bool opening) { openingTemplate_ = opening; }
  bool IsOpeningTemplate() const { return openingTemplate_; }

 private:
  bool openingTemplate_ = false;
};
