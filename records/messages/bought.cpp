/*
 * Lists the single field, `bought`, of the BoughtInTown record.
 */
#include "records/messages/bought.h"

TB_FIELDS(BoughtInTown, TB_FIELD(bought))
