/*
 * Turns a string list into one buffer with a JSON frame per portion, and rebuilds it frame by
 * frame, pausing after each.
 */
import type { Task } from "@zorvy/utils";
import { StringList } from "../model/StringList.ts";
import { splitIntoPortions } from "../model/sharedStrings.ts";
import { fromJsonFrame, joinFrames, splitFrames, toJsonFrame } from "./frames.ts";

/** Encodes the shared strings as a buffer for another process. */
export function* packStrings(items: StringList): Task<Uint8Array> {
  function* frames() {
    for (const portion of splitIntoPortions(items)) yield toJsonFrame(portion);
  }
  return yield* joinFrames(frames());
}

/** The reverse of `packStrings`. */
export function* unpackStrings(bytes: Uint8Array): Task<StringList> {
  const items = new StringList();
  for (const frame of splitFrames(bytes)) {
    // Appending at the end keeps each string's index, by which cells refer to it.
    items.splice(items.length, 0, ...fromJsonFrame(frame));
    yield;
  }
  return items;
}
