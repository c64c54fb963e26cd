"use strict";

tbPage.make("friends", ({act, pick, list, make, text, picture, rest}) => {
  const field = pick("input");
  let sent = 0, returned = 0;
  pick("form").addEventListener("submit", (event) => {
    event.preventDefault();
    if (field.value.trim()) act("add:" + field.value.trim());
  });

  // One person for the whole life of a row, so that no button ever means somebody else.
  function person(row, icon, deeds, own = {}) {
    const face = make("div.face", {}, make("img"), make("i"));
    const element = make("div.person", own, face, make("div.grow", {}, make("div.name.cut"), make("div.muted.small")),
      ...deeds.map(([deed, look]) => make("button.btn" + look, {act: `${deed}:${row.id}`})));
    picture(face.firstChild, `assets/ui/icons/hud/${icon}.png`);
    return element;
  }
  function show(element, name, state, online, words) {
    text(element.querySelector(".name"), name);
    text(element.querySelector(".small"), state);
    element.querySelector("i").hidden = !online;
    [...element.querySelectorAll("button")].forEach((button, i) => text(button, words[i]));
  }

  return {
    keys: "p",
    fill({reqs, friends, copy, sent: now, back, backs}) {
      pick(".nobody").hidden = reqs.length > 0;
      pick(".alone").hidden = friends.length > 0;
      list(pick(".requests"), reqs, (row) => person(row, "avatar_farmer", [["ok", ".main"], ["no", ""]]),
        (element, row) => show(element, row.name, copy.wants, false, [copy.accept, copy.reject]));
      list(pick(".people"), friends, (row) => person(row, "avatar_friend", [["rm", ""]], {act: "whisper:" + row.id}), (element, row) => {
        show(element, row.name, row.on ? copy.playing : copy.offline, row.on, [copy.remove]);
        element.classList.toggle("away", !row.on);
      });
      if (now > sent) {  // what did not go out stays
        field.value = "";
        rest();  // so that P and X close again
      }
      sent = now;
      if (backs > returned && !field.value) field.value = back;  // refused: to be mended
      returned = backs;
    },
  };
});
