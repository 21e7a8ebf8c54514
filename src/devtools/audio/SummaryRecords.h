// The section of the summary viewer that lists the records of the audio log by their level.
#pragma once
#include "devtools/audio/Report.h"

namespace game::audio {

void ShowSummaryRecords(Report& report);

}  // namespace game::audio
