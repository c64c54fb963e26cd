// A script's hand and eye in the pages over the game: what GuiScript is for the game's own controls. Elements bear the
// names of those controls in data-name, so a script need not know which face a window shows.
"use strict";

globalThis.__tbNuiHand = (() => {
  const root = () => {
    const page = globalThis.__tbNui && __tbNui.page();
    return page ? page.root : null;
  };
  const seen = (element) => element.getClientRects().length > 0;
  const middle = (element) => {
    const box = element.getBoundingClientRect();
    return {x: box.left + box.width / 2, y: box.top + box.height / 2};
  };
  const words = (element) => {
    if (element.matches("input, textarea")) return element.value || element.placeholder;
    if (element.matches("select")) return element.selectedOptions.length ? element.selectedOptions[0].textContent : "";
    const said = [...element.childNodes].filter((node) => node.nodeType === Node.TEXT_NODE).map((node) => node.textContent).join("").trim();
    return said && getComputedStyle(element).textTransform === "uppercase" ? said.toUpperCase() : said;
  };
  const all = () => (root() ? [...root().querySelectorAll("*")].filter(seen) : []);
  const reached = (element) => {
    element.scrollIntoView({block: "nearest", behavior: "instant"});
    const {x, y} = middle(element);
    const hit = document.elementFromPoint(x, y);
    return !!hit && (element.contains(hit) || hit.contains(element));
  };

  // By its name, else by what it says; the last one lies on top.
  function find(wanted) {
    const there = all(), named = there.filter((element) => element.dataset.name === wanted);
    const found = named.length ? named : there.filter((element) => words(element) === wanted);
    return found.filter(reached).pop() || found.pop() || null;
  }

  function point(element, kind, at = middle(element)) {
    const given = {bubbles: true, cancelable: true, clientX: at.x, clientY: at.y, pointerType: "mouse", pointerId: 1, view: window};
    return element.dispatchEvent(kind.startsWith("pointer") ? new PointerEvent(kind, given) : new MouseEvent(kind, given));
  }
  function press(element) {
    point(element, "pointerdown");
    const free = point(element, "mousedown"), focusable = element.closest("button, input, textarea, select, [tabindex]");
    if (free && focusable) focusable.focus({preventScroll: true});
    for (const kind of ["pointerup", "mouseup", "click"]) point(element, kind);
  }

  const KEYS = {Right: "ArrowRight", Left: "ArrowLeft", Up: "ArrowUp", Down: "ArrowDown", Space: " "};

  // Each answers "" when it is done, what stood in its way, or null when no page shows what is meant.
  const deeds = {
    press(wanted) {
      const element = find(wanted);
      if (!element) return null;
      if (element.closest("button:disabled")) return `"${wanted}" is disabled`;
      if (!reached(element)) return `"${wanted}" is covered or off the screen`;
      press(element);
      return "";
    },
    type(wanted, text) {
      const element = find(wanted);
      if (!element) return null;
      if (!element.matches("input, textarea")) return `"${wanted}" is no text field`;
      if (!reached(element)) return `"${wanted}" is covered or off the screen`;
      press(element);
      element.value = text;
      element.dispatchEvent(new Event("input", {bubbles: true}));
      return "";
    },
    choose(wanted, text) {
      const element = find(wanted);
      if (!element) return null;
      const row = element.matches("select") ? [...element.options].find((option) => option.textContent === text) : null;
      if (!row) return `"${wanted}" has no row "${text}"`;
      element.value = row.value;
      element.dispatchEvent(new Event("change", {bubbles: true}));
      return "";
    },
    drag(wanted, onto) {
      const from = find(wanted), to = find(onto);
      if (!from || !to) return null;
      const begin = middle(from), end = middle(to);
      point(from, "pointerdown", begin);
      for (let i = 1; i <= 8; i++)
        point(from, "pointermove", {x: begin.x + (end.x - begin.x) * i / 8, y: begin.y + (end.y - begin.y) * i / 8});
      point(from, "pointerup", end);
      return "";
    },
    // Whether the page had the key: it has the focus, so the game has not.
    key(name, down) {
      if (!root() || !__tbNui.focused()) return null;
      const key = name.length === 1 ? name.toLowerCase() : KEYS[name] || name;
      const code = name.length === 1 ? "Key" + name : key;
      const element = document.activeElement;
      const event = new KeyboardEvent(down ? "keydown" : "keyup", {key, code, bubbles: true, cancelable: true});
      const free = element.dispatchEvent(event);
      if (!down || !free) return "";
      // What the browser does by itself when a hand presses the key.
      if (key === "Enter" && element.matches("button")) element.click();
      else if (key === "Enter" && element.matches("input") && element.form) element.form.requestSubmit();
      else if (key.length === 1 && element.matches("input, textarea")) {
        element.setRangeText(key, element.selectionStart, element.selectionEnd, "end");
        element.dispatchEvent(new Event("input", {bubbles: true}));
      }
      return "";
    },
    place(wanted) {
      const element = find(wanted);
      if (!element) return null;
      const {x, y} = middle(element);
      return [x / innerWidth, y / innerHeight];
    },
    typing: () => document.activeElement.matches("input, textarea"),
    texts: () => all().map(words).filter(Boolean),
    windows: () => all().map((element) => element.dataset.window).filter(Boolean),
  };
  return (call) => {
    const [name, ...given] = JSON.parse(call);
    return JSON.stringify(deeds[name](...given));
  };
})();
