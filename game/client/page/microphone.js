// Cuts what the microphone hears into frames of 20 ms, one byte a sample (mu-law), and none while nobody speaks. The browser
// runs it beside the page: the page itself would miss whatever is said while it draws a picture.
"use strict";

const RATE = 32000, FRAME = 640, SPOKEN = 0.012, AFTER_WORDS = 15;

function ulaw(value) {
  const sample = Math.trunc(Math.max(-1, Math.min(1, value)) * 32767), sign = sample < 0 ? 128 : 0;
  const size = Math.min(Math.abs(sample), 32635) + 132;
  let exponent = 7;
  while (exponent > 0 && !(size >> (exponent + 7))) exponent--;
  return ~(sign | exponent << 4 | (size >> (exponent + 3) & 15)) & 255;
}

registerProcessor("microphone", class extends AudioWorkletProcessor {
  constructor() {
    super();
    Object.assign(this, {frame: new Uint8Array(FRAME), filled: 0, peak: 0, left: 0, sum: 0, count: 0, at: 0, value: 0});
  }

  process([[samples]]) {
    const step = sampleRate / RATE;
    for (const sample of samples || []) {  // there are none while the microphone is closed
      this.sum += sample;
      this.count++;
      for (this.at++; this.at >= step; this.at -= step) {
        if (this.count) this.value = this.sum / this.count;
        this.sum = this.count = 0;
        this.add(this.value);
      }
    }
    return true;
  }

  add(value) {
    this.peak = Math.max(this.peak, Math.abs(value));
    this.frame[this.filled++] = ulaw(value);
    if (this.filled < FRAME) return;
    if (this.peak >= SPOKEN) this.left = AFTER_WORDS + 1;
    if (this.left > 0 && this.left--) this.port.postMessage(this.frame);
    this.filled = this.peak = 0;
  }
});
