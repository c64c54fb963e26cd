"use strict";

tbPage.make("inv", ({root, link, act, pick, list, make, text, attribute, picture, grouped}) => {
  const above = pick(".above"), ground = pick(".ground"), grid = pick(".grid");
  let items = [], chosen = null, copy = {}, asked = null;

  // --- one item ---

  function select(id) {
    if (chosen && chosen.id === id) return;
    act("sel:" + id);
    show(items.find((item) => item.id === id));
    mark();
  }
  function mark() {
    for (const slot of grid.children) slot.setAttribute("aria-selected", !!chosen && slot.dataset.name === chosen.id);
  }
  function show(item) {
    chosen = item || null;
    pick(".none").hidden = !!item;
    for (const part of root.querySelectorAll(".some")) part.hidden = !item;
    if (!item) return;
    const {use} = item;
    pick(".inspector .slot").dataset.rarity = item.rarity;
    picture(pick(".inspector img"), item.icon);
    text(pick(".rarity"), item.rarity_lbl);
    pick(".rarity").dataset.rarity = item.rarity;
    text(pick(".inspector .name"), item.name);
    text(pick(".about"), item.desc);
    text(pick(".worth"), grouped(item.sell));
    pick(".worth").parentNode.hidden = !item.sell;
    const cells = item.stats.flatMap(({k, v}) => [{id: k, words: k}, {id: k + "=", words: v}]);
    list(pick(".stats"), cells, () => make("span"), (element, {words}) => text(element, words));
    const button = pick(".use");
    button.hidden = !use.id;
    attribute(button, "class", "use some " + (use.main ? "pill gold" : "btn main"));
    text(button, use.id === "eat" && !matchMedia("(pointer: coarse)").matches ? use.label + "  [R]" : use.label);
    pick(".tip").hidden = !use.tip;
    text(pick(".tip"), use.tip);
    pick("[data-drop=half]").hidden = item.qty < 2;
  }
  const use = () => { if (chosen && chosen.use.id) act("use:" + chosen.id); };
  pick(".use").addEventListener("click", use);

  // --- throwing away: asked here, since the game does it at once ---

  function ask(item, qty) {
    asked = {id: item.id, qty};
    const words = [item.name, grouped(qty)];
    text(pick(".question"), copy.discard_confirm.replace(/%[sd]/g, () => words.shift()));
    above.hidden = false;
  }
  function answer(yes) {
    if (yes && asked) act(`drop:${asked.id}:${asked.qty}`);
    asked = null;
    above.hidden = true;
  }
  const AMOUNTS = {one: () => 1, half: (qty) => Math.max(1, Math.floor(qty / 2)), all: (qty) => qty};
  for (const button of root.querySelectorAll("[data-drop]"))
    button.addEventListener("click", () => { if (chosen) ask(chosen, AMOUNTS[button.dataset.drop](chosen.qty)); });
  for (const button of root.querySelectorAll(".no")) button.addEventListener("click", () => answer(false));
  pick(".yes").addEventListener("click", () => answer(true));

  // --- carried from slot to slot, or to the ground; with a finger after a moment's hold, since it also scrolls ---

  function carry(slot, id) {
    let from = null, shadow = null, timer = 0;
    const follow = (event) => {
      const zoom = parseFloat(getComputedStyle(root).zoom) || 1;
      shadow.style.left = event.clientX / zoom - 32 + "px";
      shadow.style.top = event.clientY / zoom - 32 + "px";
      const below = document.elementFromPoint(event.clientX, event.clientY);
      ground.classList.toggle("over", !!below && ground.contains(below));
      return below;
    };
    const lift = (event) => {
      shadow = make("img.carried");
      shadow.src = slot.querySelector("img").src;
      root.append(shadow);
      follow(event);
    };
    const end = () => {
      clearTimeout(timer);
      if (shadow) shadow.remove();
      ground.classList.remove("over");
      from = shadow = null;
      document.removeEventListener("pointermove", move);
      document.removeEventListener("pointerup", drop);
      document.removeEventListener("pointercancel", end);
    };
    const move = (event) => {
      const away = Math.hypot(event.clientX - from.x, event.clientY - from.y) > 6;
      if (shadow) follow(event);
      else if (away && event.pointerType === "mouse") lift(event);
      else if (away) end();
    };
    const drop = (event) => {
      const below = shadow && follow(event);
      end();
      if (!below) return;
      const onto = below.closest(".grid .slot");
      const item = items.find((one) => one.id === id);
      if (onto && onto !== slot && onto.dataset.name) act(`swap:${id}:${onto.dataset.name}`);
      else if (ground.contains(below) && item) ask(item, item.qty);
    };
    slot.addEventListener("click", () => select(id));  // a finger may have come to scroll
    slot.addEventListener("pointerdown", (event) => {
      if (event.pointerType === "mouse") select(id);
      from = {x: event.clientX, y: event.clientY};
      if (event.pointerType !== "mouse") timer = setTimeout(() => lift(event), 350);
      document.addEventListener("pointermove", move);
      document.addEventListener("pointerup", drop);
      document.addEventListener("pointercancel", end);
    });
    slot.addEventListener("touchmove", (event) => { if (shadow) event.preventDefault(); }, {passive: false});
  }
  function create({id}) {
    const slot = make("div.slot", {name: id}, make("img"), make("span.qty"), make("span.mark", {}, "E"));
    slot.setAttribute("role", "option");
    carry(slot, id);
    return slot;
  }

  // --- pictures by themselves: by item, and laid over the page at places in its pixels ---

  const stage = make("div.stage");
  root.append(stage);
  link.ico = (id) => (items.find((item) => item.id === id) || {icon: ""}).icon;
  link.lay = (json) => {
    let places = null;
    try { places = JSON.parse(json); } catch { /* as if nothing was said */ }
    if (!places || typeof places !== "object") return;
    stage.hidden = !!places.hide;
    if (places.hide) return;
    const pinned = [...(places.slots || []), ...(places.face ? [{...places.face, name: "_face"}] : [])];
    list(stage, pinned.filter(({id, w, h}) => w >= 4 && h >= 4 && link.ico(id)), () => make("img"), (element, {id, x, y, w, h}) => {
      picture(element, link.ico(id));
      Object.assign(element.style, {left: x + "px", top: y + "px", width: w + "px", height: h + "px"});
    }, ({id, name}) => name || id);
  };

  // --- keys ---

  const STEPS = {ArrowLeft: () => -1, ArrowRight: () => 1, ArrowUp: (columns) => -columns, ArrowDown: (columns) => columns};
  function step(key) {
    const columns = getComputedStyle(grid).gridTemplateColumns.split(" ").length;
    const to = grid.children[items.indexOf(chosen) + STEPS[key](columns)];
    if (!to || !to.dataset.name || !items.some((item) => item.id === to.dataset.name)) return;
    select(to.dataset.name);
    to.scrollIntoView({block: "nearest"});
  }

  let tab = "";
  return {
    keys: "i",
    back: () => !above.hidden && (answer(false), true),  // the close key means the question
    hidden: () => answer(false),
    key(event) {
      if (!above.hidden) return false;
      if (STEPS[event.key]) return step(event.key), true;
      if (event.key === "Tab" && !event.shiftKey && chosen && chosen.use.built) return act("build"), true;
      const eats = event.key.toLowerCase() === "r" && chosen && chosen.use.id === "eat";
      if (!eats && (event.key !== "Enter" || event.target.closest("button"))) return false;
      use();
      return true;
    },
    fill(snap) {
      ({items, copy} = snap);
      text(pick(".coins"), grouped(snap.gold));
      pick(".slots").classList.toggle("gold-text", snap.full);
      for (const one of root.querySelectorAll(".tabs button")) one.setAttribute("aria-pressed", one.dataset.act === "tab:" + snap.tab);
      const slots = [...items];
      for (let i = items.length; i < snap.cap; i++) slots.push({id: "", key: "empty" + i});
      list(grid, slots, (row) => (row.id ? create(row) : make("div.slot")), (slot, row) => {
        if (!row.id) return;
        slot.dataset.rarity = row.rarity;
        attribute(slot, "title", row.name);
        picture(slot.children[0], row.icon);
        text(slot.children[1], row.qty > 1 ? grouped(row.qty) : "");
        slot.children[2].hidden = !row.seed_e;
      }, (row) => row.id || row.key);
      show(items.find((item) => item.id === snap.sel) || items[0]);
      mark();
      if (snap.tab !== tab) pick(".scroll").scrollTop = 0;
      tab = snap.tab;
      if (asked && !items.some((item) => item.id === asked.id)) answer(false);
    },
  };
});
