#pragma once

class GZxDocTemplate;

// Goes with a document while it is made.
class GZxIFxDocProvider {
 public:
  explicit GZxIFxDocProvider(GZxDocTemplate* docTemplate) : template_(docTemplate) {}
  GZxDocTemplate* GetDocTemplate() const { return template_; }

 private:
  GZxDocTemplate* template_;
};
