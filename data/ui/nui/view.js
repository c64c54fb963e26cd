// The document of the desktop's HTML control: the pages, and nothing below them. The game reads what is posted here.
"use strict";

globalThis.__tbNuiAct = (id) => webkit.messageHandlers.game.postMessage("act " + id);
for (const [file, weight] of [["ui_regular", "400"], ["ui_bold", "700"]])
  document.fonts.add(new FontFace("Tillbrook", `url(/assets/fonts/${file}.ttf)`, {weight}));
__tbNui.fetchAll().then(() => webkit.messageHandlers.game.postMessage("ready"));
