// A town of the real server, which also serves the page; and what tests need to play in pages.
import assert from "node:assert";
import {spawn} from "node:child_process";
import {mkdtempSync, rmSync} from "node:fs";
import {createServer} from "node:net";
import {tmpdir} from "node:os";
import {join} from "node:path";

export async function openTown(program, page) {
  const port = await new Promise((found) => {
    const probe = createServer().listen(0, "127.0.0.1", () => {
      const {port} = probe.address();
      probe.close(() => found(port));
    });
  });
  const folder = mkdtempSync(join(tmpdir(), "tillbrook-page-"));
  const server = spawn(program, ["--folder", folder, "--port", port, "--web", page, "--settled"], {stdio: ["ignore", "pipe", "inherit"]});
  await new Promise((ready) => server.stdout.once("data", ready));
  return {
    address: `http://localhost:${port}/`,
    line: `ws://localhost:${port}/ws`,
    async close() {  // the server keeps its town on the way out
      const gone = new Promise((gone) => server.once("exit", gone));
      server.kill();
      await gone;
      rmSync(folder, {recursive: true, force: true});
    },
  };
}

// In the page: whether the loading is over.
export const shown = () => document.getElementById("cover").classList.contains("gone");

// The fields one can type into, from above, along a line at `x` of the page's width; asked without touching anything.
export const fields = (page, x) => page.evaluate((x) => {
  const found = [];
  for (let y = 4, before = 0; y < innerHeight; y += 4) {
    const kind = Module._tillbrook_typing_at(innerWidth * x, y);
    if (kind && kind !== before) found.push({kind, x: innerWidth * x, y: y + 12});
    before = kind;
  }
  return found;
}, x);

// What `holds` answers as soon as that is something. Counts how often it asked, since a computer may stand still.
export async function until(what, holds, longest_ms = 60000) {
  for (let asked = 0; asked < longest_ms / 100; asked++) {
    const answer = await holds();
    if (answer) return answer;
    await new Promise((later) => setTimeout(later, 100));
  }
  assert.fail(what);
}

// In the page, before all else: `loudest` is what came out of it since it was last asked, left and right: of the game
// itself, and of other pages' voices.
export function giveEars() {
  const connect = AudioNode.prototype.connect;
  const taken = () => ({GainNode: [0, 0], ScriptProcessorNode: [0, 0]});
  let loudest = taken();
  globalThis.heard = () => {
    const {GainNode: voices, ScriptProcessorNode: game} = loudest;
    loudest = taken();
    return {voices, game};
  };
  AudioNode.prototype.connect = function (to, ...rest) {
    const kind = this.constructor.name;
    if (to === this.context.destination && kind in loudest) {
      const ear = this.context.createScriptProcessor(1024, 2, 2);
      ear.onaudioprocess = ({inputBuffer}) => {
        for (const side of [0, 1])
          for (const v of inputBuffer.getChannelData(side)) loudest[kind][side] = Math.max(loudest[kind][side], Math.abs(v));
      };
      connect.call(this, ear);
      connect.call(ear, to);
    }
    return connect.call(this, to, ...rest);
  };
}
