/*
 * Encodes an array of shared strings as one buffer with a JSON frame per portion, and decodes it
 * in the same order.
 */
import type { Task } from "@zorvy/utils";
import { fromJsonFrame, joinFrames, splitFrames, toJsonFrame } from "../frames.ts";
import { inPortions, type SharedString } from "./sharedStrings.ts";

/** The shared strings as one buffer for another process. */
export function* packStrings(items: readonly SharedString[]): Task<Uint8Array> {
  function* frames() {
    for (const portion of inPortions(items)) yield toJsonFrame(portion);
  }
  return yield* joinFrames(frames());
}

/** The reverse of `packStrings`. */
export function* unpackStrings(bytes: Uint8Array): Task<SharedString[]> {
  const items: SharedString[] = [];
  for (const frame of splitFrames(bytes)) {
    // Each string becomes an argument of `push`, so a portion must stay within the engine's
    // argument limit.
    items.push(...fromJsonFrame(frame));
    yield;
  }
  return items;
}
