// The page as a visitor meets it, in headless Chromium, served by the real server:
// node tests/web/page.mjs SERVER FOLDER_OF_THE_PAGE OUT
import assert from "node:assert";
import {mkdirSync} from "node:fs";
import {join} from "node:path";
import test from "node:test";
import {openBrowser} from "../../tools/web/browser.mjs";
import {fields, openTown, shown, until} from "./town.mjs";

const [program, folder, out] = process.argv.slice(2);
const MB = 1e6;
mkdirSync(out, {recursive: true});

const town = await openTown(program, folder);
const browser = await openBrowser();
const address = town.address;

test.after(async () => {
  await browser.close();
  await town.close();
});

test("the lobby shows soon, speaks with the town, and files last", async () => {
  const page = await browser.newPage({viewport: {width: 1280, height: 720}});
  const errors = [], loaded = {};
  let heard = 0;
  page.on("pageerror", (error) => errors.push(error.stack));
  page.on("websocket", (socket) => socket.on("framereceived", () => { heard++; }));
  const network = await page.context().newCDPSession(page);
  await network.send("Network.enable");
  const names = {};
  network.on("Network.responseReceived", ({requestId, response}) => { names[requestId] = new URL(response.url).pathname; });
  network.on("Network.loadingFinished", ({requestId, encodedDataLength}) => { loaded[names[requestId]] = encodedDataLength; });

  await page.goto(address);
  await page.waitForFunction(shown);
  const first = Object.entries(loaded).filter(([name]) => !name.startsWith("/packs/"));
  const bytes = (list) => list.reduce((sum, [, size]) => sum + size, 0);
  const own = bytes(first.filter(([name]) => name.startsWith("/tillbrook.")));
  console.log(`# until the first picture: ${(bytes(first) / MB).toFixed(2)} MB, the program alone ${(own / MB).toFixed(2)} MB`);
  assert(own > 0 && own <= 4 * MB);
  assert(bytes(first) <= 10 * MB);

  await until("nothing came from the server", () => heard > 0);
  await page.screenshot({path: join(out, "lobby.png")});

  await page.evaluate(() => { FS.writeFile("/user/mark", "mine"); tbKeepFiles(); });
  await page.waitForFunction(() => JSON.parse(__tbSyncStatusJson()).done);
  await page.reload();
  await page.waitForFunction(shown);
  assert.equal(await page.evaluate(() => FS.readFile("/user/mark", {encoding: "utf8"})), "mine");
  assert.deepEqual(errors, []);
  await page.close();
});

test("the browser leaves the game what one plays with", async () => {
  const page = await browser.newPage();
  await page.goto(address);
  await page.waitForFunction(shown);
  const taken = (kind, name, of) => page.evaluate(([kind, name, of]) => {
    const event = new globalThis[kind](name, {...of, bubbles: true, cancelable: true});
    document.getElementById("canvas").dispatchEvent(event);
    return event.defaultPrevented;
  }, [kind, name, of]);
  const ctrl = (sign) => taken("KeyboardEvent", "keydown", {key: sign, code: "Key" + sign.toUpperCase(), ctrlKey: true});
  assert(await ctrl("s"), "a page saved while walking");
  assert(await ctrl("a"), "text chosen in the windows' pages");
  assert(!await ctrl("v"), "nothing can be pasted");
  assert(await taken("MouseEvent", "mouseup", {button: 3}), "a mouse's key for back leaves the game");
  await page.close();
});

test("a phone opens the right keyboard for each field, and what it writes arrives", async () => {
  const context = await browser.newContext({viewport: {width: 390, height: 844}, deviceScaleFactor: 3, hasTouch: true, isMobile: true, locale: "es-ES"});
  const page = await context.newPage();
  const sent = [];
  page.on("websocket", (socket) => socket.on("framesent", ({payload}) => sent.push(String(payload))));
  await page.goto(address);
  await page.waitForFunction(shown);

  await until("the welcome does not go", async () => {  // it lies over the fields at first
    if ((await fields(page, 0.5)).length >= 2) return true;
    await page.keyboard.press("Escape");
    return false;
  });
  const [user] = await fields(page, 0.5);
  const typing = () => page.evaluate(() => document.activeElement.id === "typing" ? document.activeElement.type : "");
  await page.touchscreen.tap(195, user.y);
  assert.equal(await typing(), "text", "within the finger's own event");
  await page.keyboard.insertText("paquita");  // as phones write: without a key
  await page.keyboard.insertText("x");
  await until("the game forgot the field", async () => await typing() === "text");
  await page.evaluate(() => { const f = document.activeElement; f.value = f.value.slice(0, -1); f.dispatchEvent(new Event("input")); });

  // Its keyboard covers the lower half: the game is as high as the rest, and the next field in it.
  await page.setViewportSize({width: 390, height: 480});
  await until("the password's field lies below the keyboard", async () => {
    const above = (await fields(page, 0.5)).find((field) => field.kind !== user.kind);
    if (above) await page.touchscreen.tap(195, above.y);
    return await typing() === "password";
  });
  await page.keyboard.insertText("a-long-secret");
  await page.keyboard.press("Enter");
  await until("nobody signs in", async () => sent.some((frame) => frame.includes('"paquita"')));
  await page.screenshot({path: join(out, "phone.png")});
  await context.close();
});

test("at a keyboard one writes signs of two keys and what was copied elsewhere", async () => {
  const page = await browser.newPage({viewport: {width: 1280, height: 720}, locale: "pt-BR"});
  const sent = [];
  page.on("websocket", (socket) => socket.on("framesent", ({payload}) => sent.push(String(payload))));
  await page.goto(address);
  await page.waitForFunction(shown);
  const typing = () => page.evaluate(() => document.activeElement.id === "typing");
  const name = await until("the welcome does not go", async () => {  // it lies over the fields at first
    const [first] = await fields(page, 0.7);
    if (!first) await page.keyboard.press("Escape");
    return first;
  });
  await page.mouse.click(name.x, name.y);
  await until("no field takes the name", typing);
  await page.keyboard.type("Jo");
  const composer = await page.context().newCDPSession(page);
  await composer.send("Input.imeSetComposition", {text: "~", selectionStart: 1, selectionEnd: 1});
  await composer.send("Input.insertText", {text: "ã"});
  await page.keyboard.type("os");
  await page.keyboard.press("Backspace");
  await page.keyboard.press("Tab");
  await page.keyboard.insertText("a copied secret");  // as the browser does when something is pasted
  await page.keyboard.press("Enter");
  await until("nobody signs in", async () => sent.some((frame) => frame.includes('"João"') && frame.includes("a copied secret")));
  await page.close();
});

test("whoever quits reads how to come back", async () => {
  const page = await browser.newPage({viewport: {width: 1280, height: 720}, locale: "en-GB"});
  await page.goto(address);
  await page.waitForFunction(shown);
  await until("the game goes on", async () => {
    await page.keyboard.press("Escape");  // the welcome may lie over the button
    await page.mouse.click(138, 391);
    return /again to play on/.test(await page.textContent("#says"));
  });
  assert.equal(page.url(), address);
  await page.close();
});

test("a browser that cannot draw the game says so", async () => {
  const page = await browser.newPage();
  await page.addInitScript(() => { HTMLCanvasElement.prototype.getContext = () => null; });
  await page.goto(address);
  assert.match(await page.textContent("#says"), /WebGL 2/);
  await page.close();
});
