#pragma once

class GZxSceneDoc;

// The editing of a document inside a window of another one.
class GZxInPlaceEditor {
 public:
  GZxInPlaceEditor(GZxSceneDoc* document, GZxSceneDoc* server) : document_(document), server_(server) {}

  bool IsConnected() const { return document_ && server_; }
  GZxSceneDoc* GetServerDocument() const { return server_; }  // the one that is edited
  GZxSceneDoc* GetDocument() const { return document_; }      // the one whose window shows it

 private:
  GZxSceneDoc* document_;
  GZxSceneDoc* server_;
};

// The side of the document that is edited.
class GZxInPlaceEditServer {
 public:
  explicit GZxInPlaceEditServer(GZxSceneDoc* document) : document_(document) {}

  bool IsConnectedTo() const { return editor_ && editor_->IsConnected(); }
  GZxInPlaceEditor* GetInPlaceEditor() const { return editor_; }
  GZxSceneDoc* GetDocument() const { return document_; }
  void Connect(GZxInPlaceEditor* editor) { editor_ = editor; }

 private:
  GZxSceneDoc* document_;
  GZxInPlaceEditor* editor_ = nullptr;
};
