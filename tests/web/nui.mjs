// The windows' pages by themselves, under a real keyboard and pointer, with a game that only listens:
// node tests/web/nui.mjs FOLDER_OF_THE_PAGE
import assert from "node:assert";
import {readFileSync} from "node:fs";
import {createServer} from "node:http";
import {extname, join} from "node:path";
import test from "node:test";
import {openBrowser} from "../../tools/web/browser.mjs";

const [folder] = process.argv.slice(2);
const TYPES = {".html": "text/html", ".js": "text/javascript", ".css": "text/css"};
const missing = new Set();
const server = createServer((request, answer) => {
  const name = new URL(request.url, "http://here").pathname;
  if (name === "/") return answer.writeHead(200, {"content-type": "text/html"}).end("<canvas id=canvas tabindex=0></canvas><script src=ui/nui/nui_overlay.js></script>");
  try {
    if (missing.has(name)) throw new Error("away");
    const body = readFileSync(join(folder, name));
    answer.writeHead(200, {"content-type": TYPES[extname(name)] || "image/png"}).end(body);
  } catch {
    answer.writeHead(404, {"content-type": "text/html"}).end("<body>Not found</body>");
  }
});
await new Promise((ready) => server.listen(0, "127.0.0.1", ready));
const browser = await openBrowser();
test.after(async () => {
  await browser.close();
  server.close();
});

const ITEM = {name: "Wheat", qty: 3, icon: "", rarity: "common", rarity_lbl: "", desc: "", sell: 4, stats: [], use: {id: "eat", label: "Eat", main: true}};
const SNAPS = {
  friends: {reqs: [], friends: [{id: 5, name: "<b>ben</b>", on: true}], sent: 0, copy: {title: "Friends", remove: "Remove"}},
  inv: {tab: "all", sel: "wheat", cap: 30, gold: 1234, items: [{...ITEM, id: "wheat"}, {...ITEM, id: "corn"}], copy: {discard_confirm: "%s × %d?"}},
};
const PATH = (name) => `ui/nui/${name}/index.html`;

async function open(name) {
  const page = await browser.newPage({viewport: {width: 1280, height: 720}});
  await page.goto(`http://127.0.0.1:${server.address().port}/`);
  await page.evaluate(() => {
    globalThis.asked = [];
    globalThis.__tbNuiAct = (id) => asked.push(id);
    return __tbNui.fetchAll();
  });
  const show = (snap) => page.evaluate(([path, json]) => {
    globalThis.__tbNuiJson = json;
    return __tbNui.open(path, "close", 1);
  }, [PATH(name), JSON.stringify(snap)]);
  assert(await show(SNAPS[name]));
  const asked = () => page.evaluate(() => asked.splice(0).filter((id) => !id.startsWith("type:")));
  return {page, show, asked};
}

test("letters go into a field, and close the page beside it", async () => {
  const {page, asked} = await open("friends");
  await page.keyboard.down("p");  // still held from the press that opened the page
  await page.keyboard.down("p");
  await page.click("[data-name=FriendName]");
  await page.keyboard.type("pixel x");
  assert.equal(await page.inputValue("[data-name=FriendName]"), "pixel x");
  await page.keyboard.press("Enter");
  assert.deepEqual((await asked()).slice(-1), ["add:pixel x"]);
  await page.click(".friends h1");
  for (const key of ["x", "P", "i"]) await page.keyboard.press(key);
  assert.deepEqual(await asked(), ["close", "close"]);
  assert.equal(await page.textContent(".person .name"), "<b>ben</b>");
  await page.click(".person .name");
  await page.click(".person button");
  assert.deepEqual(await asked(), ["whisper:5", "rm:5"]);
  // Whoever writes in the game by then goes on writing.
  assert.equal(await page.evaluate(() => {
    const field = Object.assign(document.createElement("input"), {id: "typing"});
    document.body.append(field);
    field.focus();
    __tbNui.hide();
    return document.activeElement.id;
  }), "typing");
  await page.close();
});

test("news change what they are about and nothing else", async () => {
  const {page, show, asked} = await open("inv");
  await page.evaluate(() => { document.querySelector("[data-name=corn]").mine = true; });
  await page.dispatchEvent("[data-name=corn]", "pointerdown", {pointerType: "touch"});
  await page.dispatchEvent("[data-name=corn]", "pointercancel", {pointerType: "touch"});
  assert.deepEqual(await asked(), [], "a finger that scrolls chooses nothing");
  await page.click("[data-name=corn]");
  const snap = structuredClone(SNAPS.inv);
  snap.items[0].qty = 4;
  snap.sel = "corn";
  await show(snap);
  assert.equal(await page.textContent("[data-name=wheat] .qty"), "4");
  assert(await page.evaluate(() => document.querySelector("[data-name=corn]").mine), "the slot under the pointer stays the same");
  assert.equal(await page.getAttribute("[data-name=corn]", "aria-selected"), "true");

  // Thrown away only after the question, and the close key means the question.
  await page.click("[data-name=DropAll]");
  await page.keyboard.press("x");
  await page.click("[data-name=DropAll]");
  await page.click(".yes");
  await page.dragAndDrop("[data-name=wheat]", "[data-name=corn]");
  assert.deepEqual(await asked(), ["sel:corn", "drop:corn:3", "sel:wheat", "swap:wheat:corn"]);
  await page.close();
});

test("pictures are laid where the page names places", async () => {
  const {page, show} = await open("inv");
  const snap = structuredClone(SNAPS.inv);
  snap.items[0].icon = "data:image/png;base64,AAAA";
  await show(snap);
  const lay = (places) => page.evaluate((json) => {
    gameLink.lay(json);
    const stage = document.querySelector(".stage");
    return [stage.hidden, stage.children.length];
  }, typeof places === "string" ? places : JSON.stringify(places));
  const at = {id: "wheat", x: 10, y: 20, w: 40, h: 40};
  assert.deepEqual(await lay({hide: 0, slots: [at, {...at, id: "corn"}], face: at}), [false, 2]);
  assert.deepEqual(await lay({hide: 1}), [true, 2]);
  assert.deepEqual(await lay("no places"), [true, 2]);
  assert.deepEqual(await lay({hide: 0, slots: [{...at, w: 3}]}), [false, 0]);
  assert.equal(await page.evaluate(() => gameLink.ico("wheat") + gameLink.ico("nothing")), snap.items[0].icon);
  await page.close();
});

test("a page that did not come is tried again", async () => {
  missing.add("/" + PATH("inv"));
  const page = await browser.newPage();
  await page.goto(`http://127.0.0.1:${server.address().port}/`);
  const stands = () => page.evaluate((path) => __tbNui.open(path, "close", 1), PATH("inv"));
  await page.evaluate(() => __tbNui.fetchAll());
  assert.equal(await stands(), false);
  assert.equal(await page.evaluate(() => getComputedStyle(document.getElementById("tb-nui")).display), "none");
  missing.clear();
  await page.waitForTimeout(100);
  await stands();
  await page.waitForFunction((path) => __tbNui.stands(path), PATH("inv"));
  assert.equal(await stands(), true);
  await page.close();
});
