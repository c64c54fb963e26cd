/*
 * Lists the members of quests and achievement progress for the field macros.
 */
#include "records/quest.h"

// slot is kept as raw Json because daily() only asks whether it is null.
TB_FIELDS(Quest, TB_FIELD(quest_id), TB_FIELD(trigger), TB_FIELD(slot), TB_FIELD(title), TB_FIELD(hint), TB_FIELD(npc_line),
          TB_FIELD(completed), TB_FIELD(step), TB_FIELD(total_steps), TB_FIELD(progress), TB_FIELD(need), TB_FIELD(waypoint),
          TB_FIELD(spotlight_ui), TB_FIELD(spotlight_target))
TB_FIELDS(AchievementProgress, TB_FIELD(id), TB_FIELD(progress), TB_FIELD(unlocked), TB_FIELD(unlocked_at), TB_FIELD(need), TB_FIELD(label),
          TB_FIELD(desc), TB_FIELD(title), TB_FIELD(icon))
