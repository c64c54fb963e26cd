/*
 * Lists the members of PastEvent for the shared field macros.
 */
#include "records/past_event.h"

TB_FIELDS(PastEvent, TB_FIELD(event), TB_FIELD(from), TB_FIELD(until))
