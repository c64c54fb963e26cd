// Three pages that talk, without the game: node tests/web/voice.mjs. A file speaks into every microphone.
import assert from "node:assert";
import {execFileSync} from "node:child_process";
import {mkdtempSync, readFileSync, rmSync} from "node:fs";
import {createServer} from "node:http";
import {tmpdir} from "node:os";
import {join} from "node:path";
import test from "node:test";
import {openBrowser} from "../../tools/web/browser.mjs";
import {giveEars, until} from "./town.mjs";

const folder = mkdtempSync(join(tmpdir(), "tillbrook-voice-")), words = join(folder, "words.wav");
execFileSync("oggdec", ["-Q", "-o", words, new URL("../play/words.ogg", import.meta.url).pathname]);
const script = (name) => readFileSync(new URL("../../game/client/page" + name, import.meta.url));
const server = createServer((request, answer) => {
  if (request.url.endsWith(".js")) answer.writeHead(200, {"content-type": "text/javascript"}).end(script(request.url));
  else if (request.url === "/ice") answer.writeHead(200, {"content-type": "application/json"}).end('{"iceServers":[]}');
  else answer.writeHead(200, {"content-type": "text/html"}).end("<!doctype html><script src=/voice.js></script>");
});
await new Promise((ready) => server.listen(0, "127.0.0.1", ready));
const browser = await openBrowser(["--use-fake-device-for-media-stream", "--use-fake-ui-for-media-stream",
  "--use-file-for-fake-audio-capture=" + words, "--autoplay-policy=no-user-gesture-required"]);

test.after(async () => {
  await browser.close();
  server.close();
  rmSync(folder, {recursive: true, force: true});
});

test("who stands near is heard while he talks, on his side, and nobody else", {timeout: 300000}, async () => {
  const places = {1: 0, 2: 5, 3: 40}, pages = {};
  const warned = [];
  let late = null;  // the first answer: it comes when its caller has called again, just before the next
  for (const user of [1, 2, 3]) {
    const page = pages[user] = await browser.newPage();
    page.on("console", (message) => { if (message.text().startsWith("voice:")) warned.push(message.text()); });
    await page.exposeFunction("send", async (to, kind, text) => {
      const give = (text) => pages[to].evaluate((all) => tbVoiceRtc.handleSignal(...all), [user, kind, text]);
      if (kind === "answer" && !late) return void (late = text);
      if (kind === "answer" && late !== "given") await give(late).then(() => { late = "given"; });
      return give(text);
    });
    await page.addInitScript(() => {
      globalThis.microphones = [];
      const devices = navigator.mediaDevices, ask = devices.getUserMedia.bind(devices);
      devices.getUserMedia = async (what) => {
        const stream = await ask(what);
        microphones.push(...stream.getTracks());
        return stream;
      };
    });
    await page.addInitScript(giveEars);
    await page.goto(`http://127.0.0.1:${server.address().port}/`);
  }
  const stand = () => Promise.all(Object.entries(pages).map(([user, page]) => page.evaluate(([me, places]) => {
    const others = Object.entries(places).filter(([user]) => user !== me).map(([user, x]) => ({user_id: +user, x, y: 0, z: 0}));
    tbVoiceRtc.setLocalPos(places[me], 0, 0, -1, 0);
    tbVoiceRtc.setRemotes(JSON.stringify(others));
  }, [user, places])));
  for (const [user, page] of Object.entries(pages))
    await page.evaluate((me) => {
      globalThis.frames = [];
      tbVoiceRtc.setup(+me, send, "/ice");
      tbVoiceRtc.setPcmCallback((frame) => frames.push(atob(frame).length));
      tbVoiceRtc.arm();
    }, user);
  await stand();
  const heard = (user) => pages[user].evaluate(() => globalThis.heard().voices);
  const hears = (user) => until(user + " hears nobody", async () => {
    await stand();  // as the game says again and again; whom nobody has answered calls anew
    const voices = await heard(user);
    return Math.max(...voices) > 0.02 && voices;
  }, 60000);
  const frames = () => pages[1].evaluate(() => frames);
  await pages[1].evaluate(() => tbVoiceRtc.setPtt(true));
  await hears(2);
  const early = (await frames()).length;
  await until("too few frames", async () => (await frames()).length > early + 100, 60000);  // two seconds of words
  const [left, right] = await heard(2);
  console.log(`# heard at 5 m: left ${left.toFixed(3)}, right ${right.toFixed(3)}`);
  assert(right > 1.3 * left);  // the speaker stands where x is smaller: on the right
  assert.deepEqual(await heard(3), [0, 0]);
  assert.deepEqual(await heard(1), [0, 0]);
  assert((await frames()).every((size) => size === 640));
  assert.deepEqual(warned, []);

  await pages[1].evaluate(() => tbVoiceRtc.setPtt(false));
  await heard(2);
  await until("words go on without the key", async () => {
    await pages[1].waitForTimeout(1000);
    return (await heard(2)).every((loudness) => loudness < 0.002);
  });

  places[3] = 12;  // the third comes along and talks, too
  await stand();
  await pages[3].evaluate(() => tbVoiceRtc.setPtt(true));
  for (const user of [1, 2]) assert((await hears(user))[0] > 0.02);

  // Ten seconds after the last word nothing listens any more, and the next word opens it again.
  await pages[1].waitForFunction(() => microphones.every((track) => track.readyState === "ended"));
  await pages[3].evaluate(() => tbVoiceRtc.setPtt(false));
  await pages[1].evaluate(() => tbVoiceRtc.setPtt(true));
  const before = (await frames()).length;
  assert((await hears(2))[1] > 0.02);
  await until("no frames come any more", async () => (await frames()).length > before);
});
