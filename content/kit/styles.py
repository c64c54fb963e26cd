"""What the families of furniture and yard things are made of: one row for each prefix of their ids, so that one recipe
makes table_01 and fv_table_01 from other woods, edges and ironwork.

    from styles import style
    s = style('fv_')
    m.box((1.4, .8, .08), (0, 0, .72), s.wood, bevel=s.edge)
"""
from dataclasses import dataclass


@dataclass
class Style:
    wood: object            # a gradient: the big pieces
    second: object          # legs, frames, what stands against the first
    iron: object            # hinges, hoops, nails
    cloth: object           # cushions, awnings, covers
    accent: str             # one small thing in a strong colour
    edge: float = .02       # bevel of table tops and posts
    leg: str = 'square'     # 'square', 'turned' or 'crossed'
    crooked: float = 0      # degrees by which posts lean


STYLES = {
    # The farm's own: pale pine, plain and sturdy.
    '': Style(('wood', 'light wood'), ('dark wood', 'wood'), ('dark stone', 'stone'), ('dark brick', 'brick'), 'red'),
    # The storybook village: honey-coloured, crooked, with rope and brass.
    'fv_': Style(('light wood', 'light gold/light wood'), ('wood', 'light wood'), ('dark gold', 'gold'), ('dark water', 'water'), 'gold',
                 edge=.035, leg='turned', crooked=2.5),
    # The tavern: dark oak, thick, with black iron.
    'md_': Style(('dark wood', 'wood'), ('dark soil', 'dark wood'), ('dark stone', 'dark stone'), ('dark ripe red', 'red'), 'ripe red', edge=.03,
                 leg='crossed'),
    # The old castle: weathered oak on stone, heavy cloth.
    'dg_': Style(('dark wood/dark stone', 'wood/stone'), ('dark stone', 'stone'), ('dark stone', 'light stone'), ('dark plum', 'plum'), 'light plum',
                 edge=.025),
    # The office in town: smooth, dark green and brass.
    'of_': Style(('soil', 'light soil'), ('dark stone', 'stone'), ('dark gold', 'light gold'), ('dark grass', 'grass'), 'gold', edge=.012,
                 leg='turned'),
    # White paint and brown paint of the small town.
    'cc_': Style(('plaster', 'light plaster'), ('light wood', 'light wood'), ('dark stone', 'stone'), ('blue', 'water'), 'light red', edge=.015),
    # The city: planed boards, straight, with steel.
    'mp_': Style(('light wood', 'light wood'), ('dark stone', 'stone'), ('stone', 'light stone'), ('dark orange', 'orange'), 'orange', edge=.008),
    # The coast: sun-bleached wood and wrought iron under turquoise paint.
    'tc_': Style(('light wood/plaster', 'light plaster'), ('water', 'light water'), ('dark water', 'water'), ('orange', 'light orange'), 'pink', edge=.02,
                 leg='turned'),
    # The farm kitchen: painted cupboards, wooden tops.
    'tk_': Style(('light wood', 'light wood'), ('light water/plaster', 'light plaster'), ('dark gold', 'gold'), ('red', 'light red'), 'light red', edge=.02),
    # The yard: seasoned planks for sun and rain.
    'yd_': Style(('light soil', 'light wood'), ('soil', 'wood'), ('dark stone', 'stone'), ('dark plaster', 'light plaster'), 'light red', edge=.025,
                 leg='crossed'),
}


def style(prefix):
    """The row of a prefix such as 'fv_', or of a whole id such as 'fv_table_01'; the farm's own for all others."""
    return STYLES.get(prefix[:3] if prefix[2:3] == '_' else '', STYLES[''])
