import type { OOJSON } from "@zorvy/ooxml-transformer";
import { stopCounter, type Task } from "@zorvy/utils";

/** Returns the elements of a tree that pass the test, in document order, but descendants before their ancestors. */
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
