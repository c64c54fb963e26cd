// The pages over the game: fetches them while one reads the lobby, keeps them, and shows one at a time. The game's own
// page loads this, and so does the view of the desktop. Each page stays as it was left, also while another is seen.
"use strict";

(() => {
  if (globalThis.__tbNui) return;
  const PAGES = ["pause", "inv", "trade", "storage", "friends", "rank", "paper"].map((name) => `ui/nui/${name}/index.html`);
  const version = new URL(document.currentScript.src).search;  // of the game, so that no file of an older one is taken
  const sheets = new Map();   // address: the promise of a page that stands
  const standing = new Map(); // address: the page
  const sources = new Map();  // scripts and styles, each once
  const pictures = new Map();
  let onShow = null;
  let closeId = "close";

  const overlay = document.createElement("div");
  overlay.id = "tb-nui";
  overlay.tabIndex = -1;
  const edges = ["top", "right", "bottom", "left"].map((side) => `env(safe-area-inset-${side}, 0px)`).join(" ");
  overlay.style.cssText = `position:fixed; inset:${edges}; z-index:9999; display:none; outline:none; pointer-events:none`;
  document.body.append(overlay);

  const text = (value) => {
    if (value === null || value === undefined) return "";
    const plain = typeof value === "object" ? value.valueOf() : value;
    return typeof plain === "object" ? "" : String(plain);
  };
  const act = (id) => { if (globalThis.__tbNuiAct) globalThis.__tbNuiAct(text(id)); };

  // A page asks for packaged pictures by their path. The game hands them over without a request.
  function picture(path) {
    if (!path || path.startsWith("data:image/") || path.startsWith("blob:")) return path || "";
    if (!pictures.has(path)) {
      const bytes = globalThis.__tbNuiFile ? globalThis.__tbNuiFile(path) : null;
      if (!bytes && globalThis.__tbNuiFile) return "";
      pictures.set(path, bytes ? URL.createObjectURL(new Blob([bytes], {type: "image/png"})) : new URL(path, document.baseURI).href);
    }
    return pictures.get(path);
  }

  // The game's own letters.
  let dressed = false;
  function dress() {
    if (dressed || !globalThis.__tbNuiFile) return;
    dressed = true;
    for (const [file, weight] of [["ui_regular", "400"], ["ui_bold", "700"]]) {
      const bytes = globalThis.__tbNuiFile(`assets/fonts/${file}.ttf`);
      if (bytes) document.fonts.add(new FontFace("Tillbrook", bytes.buffer, {weight}));
    }
  }

  function source(url) {
    if (!sources.has(url)) {
      sources.set(url, new Promise((done, failed) => {
        const style = url.endsWith(".css");
        const element = document.createElement(style ? "link" : "script");
        if (style) element.rel = "stylesheet";
        element[style ? "href" : "src"] = url + version;
        element.onload = done;
        element.onerror = () => {
          sources.delete(url);
          element.remove();
          failed(new Error("no " + url));
        };
        document.head.append(element);
      }));
    }
    return sources.get(url);
  }

  async function stand(url) {
    const answer = await fetch(url + version);
    if (!answer.ok) throw new Error("status " + answer.status);
    const page = new DOMParser().parseFromString(await answer.text(), "text/html");
    const name = page.body.dataset.page;
    if (!name) throw new Error("this is no page of the game");
    const base = new URL(url, document.baseURI);
    for (const element of page.querySelectorAll("link[rel=stylesheet], script[src]")) {
      await source(new URL(element.getAttribute("href") || element.getAttribute("src"), base).href);
      element.remove();
    }
    const root = document.createElement("div");
    root.className = page.body.className;
    root.hidden = true;
    root.append(...page.body.childNodes);
    overlay.append(root);
    const link = {ok: 1, json: "{}", act, snap: () => link.json, picture, closeId: () => closeId};
    const sheet = {url, root, link, view: globalThis.tbPage.start(name, root, link)};
    standing.set(url, sheet);
    return sheet;
  }

  // Fetches a page unless it stands already. One that did not arrive is tried again the next time.
  function fetchPage(url) {
    if (!sheets.has(url)) {
      sheets.set(url, stand(url).catch((error) => {
        console.warn("tb-nui fetch", url, String(error));
        sheets.delete(url);
      }));
    }
    return sheets.get(url);
  }

  function leave() {
    if (!onShow) return;
    onShow.root.hidden = true;
    onShow.view.hidden();
    onShow = null;
    overlay.style.display = "none";
    if (overlay.contains(document.activeElement)) document.activeElement.blur();
    const canvas = document.getElementById("canvas");
    const active = document.activeElement;
    if (canvas && !(active && active.id === "typing")) canvas.focus();  // the game's own field may have the keyboard already
  }

  globalThis.__tbNui = {
    fetchAll: () => PAGES.reduce((before, url) => before.then(() => fetchPage(url)), Promise.resolve()),
    stands: (url) => standing.has(url),

    // False: the page is not there yet. It is on its way, and nothing else changes.
    open(url, close, zoom) {
      const sheet = standing.get(url);
      if (!sheet) {
        fetchPage(url);
        return false;
      }
      dress();
      if (onShow && onShow !== sheet) leave();
      const fresh = !onShow;
      onShow = sheet;
      closeId = close || "close";
      globalThis.gameLink = sheet.link;
      if (zoom) sheet.root.style.zoom = zoom;
      this.paint();
      sheet.root.hidden = false;
      overlay.style.display = "block";
      if (fresh) {
        overlay.focus({preventScroll: true});
        sheet.view.shown();
      }
      return true;
    },
    hide(url) {
      if (!url || (onShow && onShow.url === url)) leave();
    },
    // And the pointer goes back to the game, too.
    release() {
      leave();
      const canvas = document.getElementById("canvas");
      const asked = canvas && canvas.requestPointerLock && canvas.requestPointerLock();
      if (asked && asked.catch) asked.catch(() => {});
    },
    // What the game has just written into __tbNuiJson is seen in the next picture.
    paint() {
      if (!onShow) return;
      onShow.link.json = text(globalThis.__tbNuiJson) || "{}";
      onShow.view.look();
    },
    focused: () => !!onShow && overlay.contains(document.activeElement),
    page: () => onShow,
    diag() {
      const json = text(globalThis.__tbNuiJson);
      let keys = "PARSE_FAIL";
      try { keys = Object.keys(JSON.parse(json)).join(",") || "EMPTY_OBJ"; } catch { /* said by the word */ }
      return `nui=1 actCb=${globalThis.__tbNuiAct ? 1 : 0} len=${json.length} keys=${keys} url=${onShow ? onShow.url : "-"}`;
    },
  };
})();
