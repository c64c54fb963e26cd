"use strict";

tbPage.make("rank", ({root, pick, list, make, text, picture}) => {
  function create() {
    const who = make("div.who", {}, make("img"), make("span.name.cut"), make("i"), make("span.badge.on"));
    return make("div.entry", {}, make("span"), make("div", {}, who, make("div.small.gold-text.cut")),
      make("span.gold-text"), make("span.muted"), make("span.muted"), make("span.gold-text"));
  }
  function fill(element, row, you) {
    const [rank, player, level, xp, time, gold] = element.children;
    const [badge, name, online, mine] = player.firstChild.children;
    text(rank, row.rank);
    text(name, row.name);
    text(player.lastChild, row.title);
    text(level, row.level);
    text(xp, row.xp);
    text(time, row.time);
    text(gold, row.gold);
    text(mine, you);
    picture(badge, row.badge);
    online.hidden = !row.online;
    mine.hidden = !row.me;
    element.classList.toggle("mine", row.me);
  }

  return {
    keys: "l",
    fill({sort, podium, rest, copy}) {
      for (const tab of root.querySelectorAll(".tabs button")) tab.setAttribute("aria-pressed", tab.dataset.act === "sort:" + sort);
      const rows = (where, entries) => list(pick(where), entries, create, (element, row) => fill(element, row, copy.you), (row) => row.name);
      rows(".podium", podium);
      rows(".rows", rest);
    },
  };
});
