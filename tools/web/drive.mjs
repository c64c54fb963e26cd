// Plays scripts on the game in headless Chromium: node tools/web/drive.mjs FOLDER_OF_THE_PAGE OUT [./drive's options] SCRIPT...
// Client and town run in the page as ./drive runs them in one process; pictures come back to OUT/NAME_OF_THE_SCRIPT.
import {createServer} from "node:http";
import {mkdirSync, readFileSync, writeFileSync} from "node:fs";
import {cpus} from "node:os";
import {basename, dirname, extname, join} from "node:path";
import {fileURLToPath} from "node:url";
import {openBrowser} from "./browser.mjs";

const [folder, out, ...rest] = process.argv.slice(2);
const options = rest.filter((word) => word.startsWith("--"));
const scripts = rest.filter((word) => !word.startsWith("--"));
const [, width, height] = /(\d+)x(\d+)/.exec(process.env.TILLBROOK_PAGE_SIZE || "1280x720");
const SIZE = {width: +width, height: +height};
const LONGEST_MS = 15 * 60 * 1000;
const TYPES = {".wasm": "application/wasm", ".js": "text/javascript", ".css": "text/css", ".html": "text/html"};
const AT_ONCE = Math.max(1, Math.min(4, cpus().length >> 1));

const files = createServer((request, answer) => {
  const name = new URL(request.url, "http://here").pathname;
  try {
    // The driven program lies beside the page: it is none of it.
    const body = readFileSync(join(folder, name.startsWith("/tillbrook_drive.") ? ".." : "", name));
    answer.writeHead(200, {"access-control-allow-origin": "*", "content-type": TYPES[extname(name)] || "application/octet-stream"});
    answer.end(body);
  } catch {
    answer.writeHead(404).end();
  }
});
await new Promise((ready) => files.listen(0, "127.0.0.1", ready));
const address = `http://127.0.0.1:${files.address().port}/`;

// In the page. It finds its files through a base address, but has none of its own, so the game looks for its packs beside
// the program. While that plays nothing else goes on, so the windows' pages stand before it begins.
async function play({address, script, packs, options}) {
  const run = {code: -1, pictures: {}, pages: {}};
  const bytes = {};
  for (const name of ["first.data", ...packs.map((pack) => "packs/" + pack)]) bytes[name] = await fetchBytes(address + name, () => {});
  await __tbNui.fetchAll();
  // What each page showed last, for a picture of it.
  const {open, paint} = __tbNui;
  let last = null;
  __tbNui.open = (...given) => {
    last = run.pages[given[0]] = {given, json: __tbNuiJson};
    return open.apply(__tbNui, given);
  };
  __tbNui.paint = () => {
    last.json = __tbNuiJson;
    paint();
  };
  await new Promise((over) => {
    globalThis.Module = {
      canvas: document.getElementById("canvas"),
      arguments: ["/script.txt", "--verbose", "--out", "/out", "--size", innerWidth + "x" + innerHeight, ...options],
      locateFile: (name) => address + name,
      preRun: [() => {
        unpackFirst(bytes["first.data"]);
        FS.mkdir("/packs");
        for (const pack of packs) FS.writeFile("/packs/" + pack, bytes["packs/" + pack], {canOwn: true});
        FS.writeFile("/script.txt", script);
      }],
      quit: (code) => { run.code = code; over(); },
      onAbort: () => over(),
    };
    addEventListener("error", over);
    const program = document.createElement("script");
    program.src = address + "tillbrook_drive.js";
    document.body.append(program);
  });
  if (FS.analyzePath("/out").exists)
    for (const name of FS.readdir("/out").filter((n) => n.endsWith(".png"))) {
      const picture = FS.readFile("/out/" + name);
      let text = "";
      for (let i = 0; i < picture.length; i += 32768) text += String.fromCharCode(...picture.subarray(i, i + 32768));
      run.pictures[name] = btoa(text);
    }
  return run;
}

const packs = JSON.parse(readFileSync(join(folder, "packs/manifest.json"))).packs.map((pack) => pack.file);
const waiting = [...scripts];
let failed = 0;

async function playScript(browser, script) {
  const name = basename(script, ".txt");
  const began = Date.now();
  // One that is played on a phone says so in its first line.
  const phone = readFileSync(script, "utf8").match(/^(?:#.*\n|\s*\n)*phone (\d+)x(\d+)/);
  const device = phone ? {viewport: {width: +phone[1], height: +phone[2]}, hasTouch: true, isMobile: true} : {viewport: SIZE};
  const page = await browser.newPage({...device, locale: "es-ES"});
  const said = [];
  page.on("console", (message) => said.push(message.text()));
  page.on("pageerror", (error) => said.push(String(error.stack)));
  await page.setContent(`<!doctype html><base href="${address}"><meta name="viewport" content="width=device-width, initial-scale=1">
    <style>body { margin: 0 } #canvas { display: block; width: 100vw; height: 100vh }</style>
    <canvas id=canvas tabindex=0></canvas>`);
  await page.addScriptTag({url: address + "ui/nui/nui_overlay.js"});
  await page.addScriptTag({path: join(dirname(fileURLToPath(import.meta.url)), "nui_hand.js")});
  await page.evaluate(() => { globalThis.tbDriven = true; });
  await page.addScriptTag({path: join(folder, "page.js")});
  const late = new Promise((over) => setTimeout(over, LONGEST_MS, {code: -1, pictures: {}, pages: {}}).unref());
  const run = await Promise.race([page.evaluate(play, {address, packs, options, script: readFileSync(script, "utf8")}), late]);
  mkdirSync(join(out, name), {recursive: true});
  for (const [file, text] of Object.entries(run.pictures)) writeFileSync(join(out, name, file), Buffer.from(text, "base64"));
  // The game's own pictures lack what lies over the canvas, and a picture of the browser needs a game that rests.
  for (const [path, {given, json}] of Object.entries(run.pages)) {
    await page.evaluate(([given, json]) => {
      globalThis.__tbNuiJson = json;
      __tbNui.open(...given);
    }, [given, json]);
    await page.waitForTimeout(300);
    await page.screenshot({path: join(out, name, `page_${basename(dirname(path))}.png`)});
  }
  const good = run.code === 0;
  writeFileSync(join(out, name, "log.txt"), said.join("\n") + "\n");
  if (!good) {
    failed++;
    console.log(said.slice(-60).join("\n"));
  }
  console.log(`${good ? "played" : "FAILED"}  ${name}  (${((Date.now() - began) / 1000).toFixed(1)} s)`);
  await page.close();
}

// The game keeps its page's thread busy, and pages of one browser may share theirs: a browser for each run at a time.
await Promise.all(Array.from({length: Math.min(AT_ONCE, scripts.length)}, async () => {
  const browser = await openBrowser();
  while (waiting.length) await playScript(browser, waiting.shift());
  await browser.close();
}));
files.close();
console.log(`${scripts.length - failed} passed, ${failed} failed`);
process.exit(failed ? 1 : 0);
