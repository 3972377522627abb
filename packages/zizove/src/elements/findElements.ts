import type { OOJSON } from "@zorvy/ooxml-transformer";
import { stopCounter, type Task } from "@zorvy/utils";

/** The elements of some kind in a tree, in their order. One that holds another comes after it. */
export function* findElements(root: OOJSON, isWanted: (element: OOJSON) => boolean): Task<OOJSON[]> {
  const counter = stopCounter(20_000);
  const found: OOJSON[] = [];
  const waiting = [root];
  for (let element = waiting.pop(); element; element = waiting.pop()) {
    if (counter.incStopCounter()) yield;
    if (isWanted(element)) found.push(element);
    for (const child of element.c_ ?? []) waiting.push(child);
  }
  return found.reverse();
}
