/*
 * Lists the fields of Appearance and EquippedGear, one TB_LOOK entry for each member.
 */
#include "records/looks.h"

TB_FIELDS(Appearance, TB_LOOK(skin), TB_LOOK(face), TB_LOOK(hair_id), TB_LOOK(hair_color), TB_LOOK(shirt_tint), TB_LOOK(pants_tint))
TB_FIELDS(EquippedGear, TB_LOOK(helmet), TB_LOOK(shirt), TB_LOOK(gloves), TB_LOOK(pants), TB_LOOK(shoes), TB_LOOK(tool))
