"use strict";

tbPage.make("pause", ({root, act, pick, list, make, text, picture, rest}) => {
  const letter = pick(".above"), words = pick("textarea");
  let arrived = 0, tab = "game";

  function open(name) {
    tab = name;
    for (const one of root.querySelectorAll("[data-tab]")) one.setAttribute("aria-pressed", one.dataset.tab === tab);
    for (const sheet of root.querySelectorAll("[data-sheet]")) sheet.hidden = sheet.dataset.sheet !== tab;
  }
  for (const one of root.querySelectorAll("[data-tab]")) one.addEventListener("click", () => open(one.dataset.tab));
  open(tab);

  // --- the letter to the makers: it stays until it has arrived ---

  const write = (on) => {
    if (!on && !letter.hidden) rest();
    letter.hidden = !on;
    if (on) words.focus();
  };
  pick(".write").addEventListener("click", () => write(true));
  pick(".away").addEventListener("click", () => write(false));
  pick(".send").addEventListener("click", () => act("bug:" + (words.value.trim() ? words.value : " ")));

  // --- settings ---

  const held = new Set();  // sliders under a finger keep what it says
  for (const slider of root.querySelectorAll("[data-amount]")) {
    const say = () => text(slider.parentElement.querySelector("output"), slider.value + "%");
    slider.say = say;
    slider.addEventListener("input", () => {
      say();
      act(`vol:${slider.dataset.amount}:${slider.value}`);
    });
    slider.addEventListener("pointerdown", () => held.add(slider));
    for (const end of ["pointerup", "pointercancel"]) slider.addEventListener(end, () => held.delete(slider));
  }
  for (const box of root.querySelectorAll("[data-switch]"))
    box.addEventListener("change", () => act(`tog:${box.dataset.switch}:${box.checked ? 1 : 0}`));
  for (const choice of root.querySelectorAll("[data-choice]"))
    choice.addEventListener("change", () => act(`${choice.dataset.choice}:${choice.value}`));

  function choices(name, rows, chosen) {
    const box = pick(`[data-choice=${name}]`);
    list(box, rows, ({id}) => {
      const option = make("option");
      option.value = id;
      return option;
    }, (option, row) => text(option, row.label));
    if (document.activeElement !== box && box.value !== String(chosen)) box.value = chosen;
  }

  function fillSettings(set, copy) {
    for (const slider of root.querySelectorAll("[data-amount]")) {
      if (held.has(slider)) continue;
      slider.value = set[slider.dataset.amount];
      slider.say();
    }
    for (const box of root.querySelectorAll("[data-switch]")) box.checked = set[box.dataset.switch];
    choices("lang", ["es", "en", "pt"].map((id) => ({id, label: copy["lang_" + id]})), set.lang);
    choices("res", set.res_labels.map((label, id) => ({id, label})), set.res_idx);
    choices("fpscap", set.fps_caps.map((id, i) => ({id, label: set.fps_labels[i]})), set.fps_cap);
    choices("micdev", set.mic_devs.map((id, i) => ({id, label: i ? id : copy.mic_default})), set.mic_dev);
    choices("sprint", ["auto", "toggle", "hold"].map((id) => ({id, label: copy["sprint_" + id]})), set.sprint);
    choices("layout", ["right", "left", "compact"].map((id) => ({id, label: copy["layout_" + id]})), set.layout);
    pick(".thumbs").hidden = !set.thumbs;
    text(pick(".res-title"), set.res_title);
    text(pick(".res-hint"), set.res_hint);
    text(pick(".mic-said"), set.mic_said || copy.mic_level);
    pick(".mic-level i").style.width = (set.mic_level || 0) + "%";
    pick(".touch").hidden = !set.touch;
    pick(".keys-title").hidden = set.touch;
  }

  return {
    back: () => !letter.hidden && (write(false), true),  // the close key means the letter
    fill({user, online, event, hints, binds, settings, copy, community, bug_waits, bug_arrived}) {
      pick(".user").hidden = pick(".dot").hidden = user === online;  // both say that there is no line
      pick(".here").hidden = !hints;
      pick(".event").classList.toggle("bad", !event.good);
      picture(pick(".event img"), event.icon);
      text(pick(".badge-text"), event.badge);
      text(pick(".event h3"), event.title);
      text(pick(".about"), event.desc);
      text(pick(".clock"), event.meta);
      text(pick(".left"), event.timer);
      list(pick(".keys"), binds, () => make("", {}, make("b"), make("span")), (element, row) => {
        text(element.firstChild, row.k);
        text(element.lastChild, row.d);
      }, (row) => row.d);
      fillSettings(settings, copy);
      pick("[data-act=discord]").hidden = !community;
      pick(".send").disabled = bug_waits;
      if (bug_arrived > arrived) {
        words.value = "";
        write(false);
      }
      arrived = bug_arrived;
    },
  };
});
