// What all pages share. A page registers itself, with a function that is called once for each time it is mounted:
//
//   tbPage.make("friends", ({root, act, pick, list, text}) => ({
//     keys: "p",                                    close it, beside the close key
//     fill(snap) { ... },                           what there is to see now: changes standing elements in place
//     key(event) { ... return true; },              keys of its own, unless one types
//   }));
//
// In the markup data-copy="title" shows a text of the snapshot's `copy`, data-text="online" a value of the snapshot,
// data-hint="ph" a field's placeholder, data-hud="star" a picture of the HUD, and data-act="close" asks the game for that. The game's names of controls stand
// in data-name: scripts that play the game find them in either face.
"use strict";

globalThis.tbPage = (() => {
  const makers = {};
  const NO_LETTERS = ["range", "checkbox"];
  const ASK_EVERY_MS = 250;

  const text = (element, value) => {
    const words = String(value ?? "");
    if (element.textContent !== words) element.textContent = words;
  };
  const attribute = (element, name, value) => {
    if (element.getAttribute(name) !== value) element.setAttribute(name, value);
  };

  // An element of one's own: make("button.gold", {act: "use"}, "Use", ...children).
  function make(kind, data = {}, ...children) {
    const [tag, ...classes] = kind.split(".");
    const element = document.createElement(tag || "div");
    element.className = classes.join(" ");
    if (tag === "button") element.type = "button";
    Object.assign(element.dataset, data);
    element.append(...children);
    return element;
  }

  // Rows by their keys: each keeps its element for as long as it is there, so nothing that is held or chosen is lost.
  function list(box, rows, create, fill, key = (row) => row.id) {
    const kept = box.rows || (box.rows = new Map());
    const keys = rows.map((row) => String(key(row)));
    const wanted = new Set(keys);
    for (const [name, element] of kept) {
      if (wanted.has(name)) continue;
      element.remove();
      kept.delete(name);
    }
    rows.forEach((row, i) => {
      let element = kept.get(keys[i]);
      if (!element) kept.set(keys[i], element = create(row));
      fill(element, row);
      if (box.children[i] !== element) box.insertBefore(element, box.children[i] || null);
    });
  }

  // Choices unfold in the page itself: the system's own list stands in its colours, and the desktop's view has no window
  // to hang it from. Fingers get the phone's. Gives what folds them again, and says whether any were open.
  function unfolding(root) {
    let select = null, rows = null;
    const fold = () => {
      const open = !!rows;
      if (open) rows.remove();
      select = rows = null;
      return open;
    };
    const choose = (box, index) => {
      if (index < 0 || index >= box.options.length || index === box.selectedIndex) return;
      box.selectedIndex = index;
      box.dispatchEvent(new Event("change", {bubbles: true}));
    };
    const unfold = (box) => {
      const again = select === box;
      fold();
      if (again) return;
      select = box;
      rows = make(".choices", {}, ...[...box.options].map((option, index) => {
        const row = make("button", {}, option.textContent);
        row.setAttribute("aria-pressed", option.selected);
        row.addEventListener("click", () => {
          fold();
          choose(box, index);
        });
        return row;
      }));
      box.after(rows);
      rows.scrollIntoView({block: "nearest"});
    };
    root.addEventListener("mousedown", (event) => {
      if (rows && rows.contains(event.target)) return;
      const box = event.target.closest("select");
      if (!box) return void fold();
      if (matchMedia("(pointer: coarse)").matches) return;
      event.preventDefault();
      unfold(box);
    });
    root.addEventListener("keydown", (event) => {
      if (!(event.target instanceof HTMLSelectElement)) return;
      if (event.key === "Enter" || event.key === " ") unfold(event.target);
      else if (event.key === "ArrowDown" || event.key === "ArrowUp")
        choose(event.target, event.target.selectedIndex + (event.key === "ArrowDown" ? 1 : -1));
      else return;
      event.preventDefault();
    });
    return fold;
  }

  function start(name, root, link) {
    let seen = null, thousands = ".";
    const grouped = (number) => String(number).replace(/\B(?=(\d{3})+$)/g, thousands);  // as the game writes large numbers
    // A whole number as somebody types it, its thousands apart or not; NaN when it is none.
    const number = (typed) => (/^\d*$|^\d{1,3}([., ])\d{3}(\1\d{3})*$/.test(typed.trim()) ? Number(typed.replace(/\D/g, "")) : NaN);
    const pick = (selector) => root.querySelector(selector);
    const act = (id) => link.act(id);
    const picture = (element, path) => {
      const address = link.picture ? link.picture(path) : path;
      element.hidden = !address;
      if (address) attribute(element, "src", address);
    };
    // The keyboard goes back to the page as a whole. What is about to be hidden must not keep it.
    const rest = () => {
      if (root.contains(document.activeElement)) document.activeElement.blur();
      const overlay = root.closest("#tb-nui");
      if (overlay) overlay.focus({preventScroll: true});
    };
    const page = makers[name]({root, link, act, pick, list, make, text, attribute, picture, grouped, number, rest});
    const closeId = () => (link.closeId ? link.closeId() : root.dataset.close || "close");

    root.addEventListener("click", (event) => {
      const pressed = event.target.closest("[data-act]");
      if (pressed && root.contains(pressed) && !pressed.disabled) act(pressed.dataset.act === "close" ? closeId() : pressed.dataset.act);
    });
    // A press leaves the keyboard where it was, as in the game's own windows: Enter means the page, not the last button.
    root.addEventListener("mousedown", (event) => {
      if (!event.target.closest("button")) return;
      event.preventDefault();
      if (!root.contains(document.activeElement)) rest();
    });
    const fold = unfolding(root);
    const types = (element) => element instanceof Element && element.matches("input, textarea") && !NO_LETTERS.includes(element.type);
    root.addEventListener("focusin", (event) => { if (types(event.target)) act("type:1"); });
    root.addEventListener("focusout", (event) => { if (types(event.target)) act("type:0"); });

    // Called with the keys that arrive while the page has them. True: it meant something here.
    function key(event) {
      const letter = event.key.length === 1 ? event.key.toLowerCase() : "";
      if (event.key === "Escape" && types(event.target)) return rest(), true;  // the way out of a field, as in the game's own
      // No number has letters: there they close the page, as everywhere in the game.
      const typed = types(event.target) && !(event.target.inputMode === "numeric" && /[a-z]/.test(letter));
      if (typed || event.repeat || event.ctrlKey || event.metaKey || event.altKey) return false;
      if (page.key && page.key(event)) return true;
      const closes = "x" + (page.keys || "");
      const place = event.code.replace("Key", "").toLowerCase();
      if (!(letter && closes.includes(letter)) && !(place.length === 1 && closes.includes(place))) return false;
      if (!fold() && !(page.back && page.back())) act(closeId());
      return true;
    }

    function look() {
      const json = link.snap();
      if (!json || json === seen) return;
      seen = json;
      const snap = JSON.parse(json);
      if (!snap.copy) return;
      thousands = snap.thousands || thousands;
      for (const element of root.querySelectorAll("[data-copy]")) text(element, snap.copy[element.dataset.copy]);
      for (const element of root.querySelectorAll("[data-text]")) text(element, snap[element.dataset.text]);
      for (const element of root.querySelectorAll("[data-hint]")) attribute(element, "placeholder", snap.copy[element.dataset.hint] || "");
      for (const element of root.querySelectorAll("[data-label]")) attribute(element, "aria-label", snap.copy[element.dataset.label] || "");
      for (const element of root.querySelectorAll("[data-icon]")) picture(element, snap[element.dataset.icon]);
      for (const element of root.querySelectorAll("[data-hud]")) picture(element, `assets/ui/icons/hud/${element.dataset.hud}.png`);
      page.fill(snap);
    }

    let asking = 0;
    return {
      key,
      look,
      shown() {
        clearInterval(asking);
        asking = setInterval(look, ASK_EVERY_MS);
        if (page.shown) page.shown();
      },
      hidden() {
        clearInterval(asking);
        if (page.hidden) page.hidden();
      },
    };
  }

  return {make: (name, maker) => { makers[name] = maker; }, start};
})();

// Keys belong to the page that has the focus.
document.addEventListener("keydown", (event) => {
  const sheet = globalThis.__tbNui ? (globalThis.__tbNui.focused() ? globalThis.__tbNui.page() : null) : globalThis.tbOnly;
  if (!sheet || !sheet.view.key(event)) return;
  event.preventDefault();
  event.stopPropagation();
});

// A page that is a document of its own waits until the game has handed it its link, however long that takes.
if (!globalThis.__tbNui) {
  const wait = () => {
    if (!globalThis.gameLink || document.readyState === "loading") return setTimeout(wait, 30);
    const root = document.body, files = "../../../";
    for (const [file, weight] of [["ui_regular", "400"], ["ui_bold", "700"]])
      document.fonts.add(new FontFace("Tillbrook", `url(${files}assets/fonts/${file}.ttf)`, {weight}));
    globalThis.gameLink.picture = (path) => (!path || path.startsWith("data:") ? path : files + path);
    globalThis.tbOnly = {view: globalThis.tbPage.start(root.dataset.page, root, globalThis.gameLink)};
    globalThis.tbOnly.view.look();
    globalThis.tbOnly.view.shown();
  };
  wait();
}
