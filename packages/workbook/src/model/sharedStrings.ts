import type { RichTextNode } from "./PartNode.ts";
import type { StringList } from "./StringList.ts";

/** A shared string: plain text, or a node if it has formatting or phonetics. */
export type SharedString = string | RichTextNode;

/** Returns the text of a shared string, an inline string or a note without formatting. */
export function textOfRichText(item: SharedString | undefined): string {
  if (typeof item === "string") return item;
  return item?.t?.v_ || (item?.r?.map((run) => run.t.v_).join("") ?? "");
}

/** Characters that are written or read within a few milliseconds. Each item and each of its runs adds a fixed cost. */
const PORTION = 100_000;
const COST_OF_ITEM = 50;
const COST_OF_RUN = 250;

/** Splits the shared strings into portions that are processed between two pauses. */
export function* splitIntoPortions(items: StringList): Generator<SharedString[], void> {
  for (let [first, at, cost] = [0, 0, 0]; at < items.length; ) {
    const item = items.at(at++)!;
    cost += COST_OF_ITEM + (typeof item === "string" ? item.length : COST_OF_RUN * (item.r.length + item.rPh.length));
    if (cost < PORTION && at < items.length) continue;
    yield items.slice(first, at);
    [first, cost] = [at, 0];
  }
}
