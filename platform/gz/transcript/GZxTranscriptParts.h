/*
 * Holds the transcript tables by value in one struct, so that code can take them all by a single
 * reference. Members are built in the order below and destroyed in reverse.
 */
#pragma once

#include "gz/transcript/GZxTranscriptCounter.h"
#include "gz/transcript/GZxTranscriptDocuments.h"
#include "gz/transcript/GZxTranscriptHelp.h"
#include "gz/transcript/GZxTranscriptRecorder.h"
#include "gz/transcript/GZxTranscriptRefs.h"
#include "gz/transcript/GZxTranscriptRequests.h"

// The tables that recording and replay share.
struct GZxTranscriptParts {
  GZxTranscriptRequests requests;
  GZxTranscriptRecorder recorder;
  GZxTranscriptCounter counter;
  GZxTranscriptRefs refs;
  GZxTranscriptDocuments documents;
  GZxTranscriptHelp help;
};
