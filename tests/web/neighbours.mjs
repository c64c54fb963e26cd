// Two pages and a desktop client talk in one town, and each hears the other two:
// node tests/web/neighbours.mjs SERVER FOLDER_OF_THE_PAGE DRIVE OUT
import assert from "node:assert";
import {execFileSync, spawn} from "node:child_process";
import {copyFileSync, mkdirSync, writeFileSync} from "node:fs";
import {join} from "node:path";
import test from "node:test";
import {openBrowser} from "../../tools/web/browser.mjs";
import {fields, giveEars, openTown, shown, until} from "./town.mjs";

const [program, folder, driver, out] = process.argv.slice(2);
const LONG_MS = 180000, WORDS = join(out, "words.ogg"), SPOKEN = join(out, "words.wav");
mkdirSync(out, {recursive: true});
copyFileSync(new URL("../play/words.ogg", import.meta.url), WORDS);
execFileSync("oggdec", ["-Q", "-o", SPOKEN, WORDS]);

const town = await openTown(program, folder);
const browser = await openBrowser(["--use-fake-device-for-media-stream", "--use-fake-ui-for-media-stream",
  "--use-file-for-fake-audio-capture=" + SPOKEN, "--autoplay-policy=no-user-gesture-required"]);

test.after(async () => {
  await browser.close();
  await town.close();
});

// Plays a script on a desktop client. At each of its "state" the next of `meanwhile` begins.
async function drive(name, script, meanwhile = []) {
  const path = join(out, name + ".txt"), going = [];
  writeFileSync(path, script);
  const run = spawn(driver, [path, "--server", town.line, "--out", out]);
  const ended = new Promise((over) => run.once("close", over));
  let said = "", line = "";
  run.stderr.on("data", (text) => { said += text; });
  for await (const text of run.stdout) {
    const lines = (line + text).split("\n");
    line = lines.pop();
    for (const told of lines) {
      if (told.startsWith("{")) going.push(meanwhile.shift()());
      else if (!told.startsWith("[")) console.log("# " + told);
    }
  }
  assert.equal(await ended, 0, said);
  await Promise.all(going);
}

async function enter(name) {
  const page = await browser.newPage({viewport: {width: 960, height: 540}, locale: "es-ES"});
  await page.addInitScript(giveEars);
  // What the browser makes of voices against noise and echo cannot be compared with what was said.
  await page.addInitScript(() => {
    const devices = navigator.mediaDevices, ask = devices.getUserMedia.bind(devices);
    devices.getUserMedia = () => ask({audio: {echoCancellation: false, noiseSuppression: false, autoGainControl: false}});
  });
  let asked = false, there = false;
  page.on("websocket", (line) => line.on("framesent", ({payload}) => {
    asked ||= String(payload).includes(`"${name}"`);
    there ||= String(payload).includes('"presence"');
  }));
  await page.goto(town.address);
  await page.waitForFunction(shown);
  await until(name + " does not sign in", async () => {
    const [field] = await fields(page, 0.5);
    if (field) {
      await page.mouse.click(field.x, field.y);
      for (const [text, next] of [[name, "Tab"], ["secret-" + name, "Enter"]]) {
        await page.keyboard.press("Control+A");
        await page.keyboard.type(text, {delay: 50});
        await page.keyboard.press(next);
      }
      await page.waitForTimeout(2000);
    } else {
      await page.keyboard.press("Escape");  // the welcome lies over it, and may come just then
    }
    return asked;
  }, LONG_MS);
  try {
    await until(name + " does not get in", async () => there && (await fields(page, 0.9)).length, LONG_MS);  // the chat
  } finally {
    await page.screenshot({path: join(out, name + ".png")});
  }
  return page;
}

test("two pages and a desktop", {timeout: 3 * LONG_MS}, async () => {
  await drive("characters", "join pia\nstand 0 14 5 14\nwait 1\nsecond zoe\nstand 0 17 5 14\nwait 1\n");
  const [pia, zoe] = await Promise.all(["pia", "zoe"].map(enter));
  const heard = (page) => page.evaluate(() => globalThis.heard());
  const speaks = (one, other, seconds) => async () => {
    await heard(other);
    await one.keyboard.down("v");
    const began = Date.now();
    const voices = await until("one page does not hear the other", async () => {
      const {voices} = await heard(other);
      return Math.max(...voices) > 0.02 && voices;
    }, LONG_MS);
    console.log(`# the other page, after ${(Date.now() - began) / 1000} s: left ${voices[0].toFixed(3)}, right ${voices[1].toFixed(3)}`);
    await one.waitForTimeout(Math.max(0, began + seconds * 1000 - Date.now()));
    await one.keyboard.up("v");
  };
  // Real words, not noise. How many arrive in time depends on how often a page draws, which in software is seldom.
  const listen = `listen\nstate\nwait talking == 1 200\nwait talking == 0 200\nwait 0.5\nheard words.ogg 5\n`;
  await drive("desktop", `join ana\nstand 5 14 0 14\nwait remote_players == 2 200\n${listen}${listen}wait 1\nspeak words.ogg\nstate\nkey V 5\nwait 5\n`, [
    speaks(pia, zoe, 11), speaks(zoe, pia, 5),
    () => Promise.all([pia, zoe].map(async (page) => {
      const loudest = async () => Math.max(...(await heard(page)).game), usual = await loudest();
      const now = await until("a page does not hear the desktop", async () => {
        const now = await loudest();
        return now > 2 * usual && now;
      });
      console.log(`# the desktop in a page: ${now.toFixed(3)}, before ${usual.toFixed(3)}`);
    })),
  ]);
});
