/*
 * Converts frames to lines of JSON and back. Bytes don't return as bytes: they stay base64 strings
 * until `decodeBytes` reads them.
 */
import { toBase64 } from "@zorvy/utils";

import { parseFrame } from "./parseFrame.ts";

export type Frame = readonly unknown[];

/** Writes each frame as a line of JSON, with bytes as base64 strings. */
export const jsonLinesCodec = {
  // JSON would turn a `Uint8Array` into an object with a key per byte, so such tokens are replaced
  // in a copy of the frame.
  encode: (frame: Frame): string => JSON.stringify(frame.some(isBytes) ? frame.map(writeBytes) : frame),
  decode: (line: string): Frame => parseFrame(line),
  joinValues: (lines: string[]): string => lines.join("\n"),
  decodeValues: (text: string): Frame[] => text.split("\n").filter(Boolean).map(jsonLinesCodec.decode),
};

function isBytes(token: unknown): token is Uint8Array {
  return token instanceof Uint8Array;
}

function writeBytes(token: unknown): unknown {
  return isBytes(token) ? toBase64(token) : token;
}
