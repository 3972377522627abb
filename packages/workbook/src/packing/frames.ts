import type { Task } from "@zorvy/utils";

const HEADER = 4;

/** Joins byte arrays to one buffer, each preceded by its length. Pauses between the arrays. */
export function* joinFrames(source: Iterable<Uint8Array>): Task<Uint8Array> {
  const frames: Uint8Array[] = [];
  for (const frame of source) {
    frames.push(frame);
    yield;
  }
  const bytes = new Uint8Array(frames.reduce((size, { length }) => size + HEADER + length, 0));
  const view = new DataView(bytes.buffer);
  let at = 0;
  for (const frame of frames) {
    view.setUint32(at, frame.length);
    bytes.set(frame, at + HEADER);
    at += HEADER + frame.length;
    yield;
  }
  return bytes;
}

/** Returns the byte arrays that `joinFrames` has joined, as views of its buffer. */
export function* splitFrames(bytes: Uint8Array): Generator<Uint8Array, void> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  for (let at = 0; at < bytes.length; ) {
    const start = at + HEADER;
    at = start + view.getUint32(at);
    yield bytes.subarray(start, at);
  }
}

const encoder = new TextEncoder();
const decoder = new TextDecoder();

export function toJsonFrame(value: unknown): Uint8Array {
  return encoder.encode(JSON.stringify(value));
}

export function fromJsonFrame(frame: Uint8Array): any {
  return JSON.parse(decoder.decode(frame));
}
