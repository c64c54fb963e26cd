// The page around the game: fetches program and data, keeps the player's files, and says in plain words what is wrong.
"use strict";

// How large the files are, and of which version: tools/web/pack_data knows.
const sizes = JSON.parse(document.currentScript.dataset.sizes || "{}");

const TEXTS = {
  en: {
    loading: "Getting the farm ready…",
    no_picture: "This browser cannot draw the game (it lacks WebGL 2). A newer browser, or switching on hardware acceleration in its settings, helps.",
    no_program: "This browser is too old for the game. Please update it.",
    no_files: "The game could not be downloaded. Please check the connection and load the page again.",
    stopped: "The game has stopped. Loading the page again brings you back to your farm; what you did there is kept.",
    ended: "See you soon! Load the page again to play on.",
  },
  es: {
    loading: "Preparando la granja…",
    no_picture: "Este navegador no puede dibujar el juego (le falta WebGL 2). Ayuda un navegador más nuevo o activar la aceleración por hardware en sus ajustes.",
    no_program: "Este navegador es demasiado antiguo para el juego. Actualízalo, por favor.",
    no_files: "No se pudo descargar el juego. Comprueba la conexión y vuelve a cargar la página.",
    stopped: "El juego se ha detenido. Al cargar de nuevo la página vuelves a tu granja; lo que hiciste en ella se conserva.",
    ended: "¡Hasta pronto! Carga de nuevo la página para seguir jugando.",
  },
  pt: {
    loading: "Preparando a fazenda…",
    no_picture: "Este navegador não consegue desenhar o jogo (falta-lhe o WebGL 2). Ajuda um navegador mais novo ou ligar a aceleração de hardware nas configurações.",
    no_program: "Este navegador é antigo demais para o jogo. Atualize-o, por favor.",
    no_files: "Não foi possível baixar o jogo. Verifique a conexão e carregue a página de novo.",
    stopped: "O jogo parou. Ao carregar a página de novo você volta à sua fazenda; o que fez lá continua guardado.",
    ended: "Até logo! Carregue a página de novo para continuar jogando.",
  },
};
const texts = TEXTS[(navigator.language || "en").slice(0, 2)] || TEXTS.en;
const cover = document.getElementById("cover");
const says = document.getElementById("says");

function say(text, trouble) {
  cover.classList.remove("gone");
  says.textContent = text;
  says.classList.toggle("trouble", !!trouble);
  document.getElementById("bar").hidden = !!trouble;
}

let over = false;
function stop(text) {
  if (over) return;
  over = true;
  if (globalThis.__tbNui) __tbNui.hide();
  say(text, true);
}

// The game calls this when it ends: with a sentence when it could not go on.
globalThis.tbGameStopped = (trouble) => stop(trouble || texts.ended);
globalThis.tbGameShows = () => {
  cover.classList.add("gone");
  if (globalThis.__tbNui) __tbNui.fetchAll();  // while one reads the lobby
};

// --- keys that a browser would take: with Ctrl held, W closes the tab ---

let ctrl = false;
for (const kind of ["keydown", "keyup", "mousedown"]) addEventListener(kind, (event) => { ctrl = event.ctrlKey; }, true);
addEventListener("blur", () => { ctrl = false; });
addEventListener("beforeunload", (event) => { if (ctrl && !over) event.preventDefault(); });
document.addEventListener("fullscreenchange", () => {
  const keys = navigator.keyboard;
  if (!keys || !keys.lock) return;
  if (document.fullscreenElement) keys.lock(["KeyW"]).catch(() => {});
  else keys.unlock();
});

// --- a phone's keyboard: the game is as high as what it leaves, so that the field one types into stays in sight ---

const view = globalThis.visualViewport;
if (view) view.addEventListener("resize", () => {
  const covered = innerHeight - view.height * view.scale;
  document.getElementById("canvas").style.height = covered > 80 ? view.height + "px" : "";
  scrollTo(0, 0);
});

// --- the player's files: /user lies in the browser's storage ---

// Counted, since more may change while a save is under way.
let changed = 0, saved = 0, saving = false, saveTimer = 0;

function save() {
  clearTimeout(saveTimer);
  saveTimer = 0;
  if (saving || saved === changed) return;
  const upTo = changed;
  saving = true;
  FS.syncfs(false, (error) => {
    if (error) console.warn("files could not be kept:", error);
    saving = false;
    saved = upTo;
    save();
  });
}

// For whoever wonders why everything is fetched anew at each visit.
async function tellStorage(kept) {
  const {usage = 0, quota = 0} = navigator.storage && navigator.storage.estimate ? await navigator.storage.estimate() : {};
  const mb = (bytes) => Math.round(bytes / 1e6) + " MB";
  console.log(`files ${kept ? "are" : "are not"} kept between visits; the browser's storage holds ${mb(usage)} of ${mb(quota)}`);
}

globalThis.tbKeepFiles = () => {
  changed++;
  if (!saveTimer && !saving) saveTimer = setTimeout(save, 250);
};
globalThis.__tbSyncFs = () => { changed++; save(); };
globalThis.__tbSyncStatusJson = () => JSON.stringify({done: saved === changed});
document.addEventListener("visibilitychange", () => { if (document.hidden) save(); });
addEventListener("pagehide", save);

// --- downloads ---

// The whole body of an address, with its progress in bytes.
async function fetchBytes(url, progress) {
  const answer = await fetch(url);
  if (!answer.ok) throw new Error("status " + answer.status);
  const parts = [];
  let loaded = 0;
  for (const reader = answer.body.getReader();;) {
    const {done, value} = await reader.read();
    if (done) break;
    parts.push(value);
    progress(loaded += value.length);
  }
  const whole = new Uint8Array(loaded);
  let at = 0;
  for (const part of parts) { whole.set(part, at); at += part.length; }
  return whole;
}

let download = {loaded: 0, total: 0, done: true, ok: false, error: "", blobUrl: ""};
globalThis.__tbDlStatusJson = () => JSON.stringify(download);
globalThis.__tbStartPackDownload = (url, path) => {
  const mine = download = {loaded: 0, total: 0, done: false, ok: false, error: "", blobUrl: ""};
  fetchBytes(url, (loaded) => { mine.loaded = loaded; }).then((bytes) => {
    FS.writeFile(path, bytes, {canOwn: true});
    mine.total = bytes.length;
    mine.ok = true;
  }).catch((error) => { mine.error = String(error); }).finally(() => { mine.done = true; });
};

// --- sound: browsers ask for a press first ---

const sound = () => globalThis.Module && Module.tillbrookSound;
globalThis.__tbUnlockAudio = () => { if (sound()) sound().wake(); };
globalThis.__tbAudioAllRunning = () => !!sound() && sound().context.state === "running";

// --- start ---

// first.data: the length of a list, the list of [path, size], and the files one after the other.
function unpackFirst(bytes) {
  const length = new DataView(bytes.buffer).getUint32(0, true);
  let at = 4 + length;
  for (const [path, size] of JSON.parse(new TextDecoder().decode(bytes.subarray(4, at)))) {
    FS.mkdirTree("/data/" + path.slice(0, path.lastIndexOf("/") + 1));
    FS.writeFile("/data/" + path, bytes.subarray(at, at + size), {canOwn: true});
    at += size;
  }
}

function start() {
  if (typeof WebAssembly !== "object") return stop(texts.no_program);
  if (!document.createElement("canvas").getContext("webgl2")) return stop(texts.no_picture);
  say(texts.loading);
  const first = fetchBytes("first.data?v=" + (sizes.version || ""), (loaded) => {
    document.querySelector("#bar div").style.width = Math.min(100, 100 * loaded / (sizes.first || 1e7)) + "%";
  });
  first.catch(() => stop(texts.no_files));

  globalThis.Module = {
    canvas: document.getElementById("canvas"),
    locateFile: (name) => name + "?v=" + (sizes.version || ""),
    preRun: [() => {
      addRunDependency("data");
      first.then((bytes) => { unpackFirst(bytes); removeRunDependency("data"); });
      addRunDependency("files");
      FS.mkdir("/user");
      FS.mount(IDBFS, {}, "/user");
      FS.syncfs(true, (error) => {
        if (error) console.warn("no files from the last visit:", error);
        removeRunDependency("files");
        tellStorage(!error);
      });
    }],
    onAbort: () => stop(texts.stopped),
  };
  addEventListener("error", (event) => { if (event.error instanceof WebAssembly.RuntimeError) stop(texts.stopped); });
  const program = document.createElement("script");
  program.src = "tillbrook.js?v=" + (sizes.version || "");
  program.onerror = () => stop(texts.no_files);
  document.body.append(program);
}

// Driven runs use the functions above and start another program.
if (!globalThis.tbDriven) start();
