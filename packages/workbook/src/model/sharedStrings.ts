import type { RichTextNode } from "./PartNode.ts";
import type { StringList } from "./StringList.ts";

/** An item of the shared strings: its plain text, unless it has runs or phonetics. */
export type SharedString = string | RichTextNode;

/** A shared string, an inline string or the text of a note, without its formatting. */
export function textOfRichText(item: SharedString | undefined): string {
  if (typeof item === "string") return item;
  return item?.t?.v_ || (item?.r?.map((run) => run.t.v_).join("") ?? "");
}

/** So many characters are written or read in a few milliseconds. An item, and each of its runs, counts as some more. */
const PORTION = 100_000;
const COST_OF_ITEM = 50;
const COST_OF_RUN = 250;

/** Cuts the shared strings into the lists that are worked through between two pauses. */
export function* inPortions(items: StringList): Generator<SharedString[], void> {
  for (let [first, at, cost] = [0, 0, 0]; at < items.length; ) {
    const item = items.at(at++)!;
    cost += COST_OF_ITEM + (typeof item === "string" ? item.length : COST_OF_RUN * (item.r.length + item.rPh.length));
    if (cost < PORTION && at < items.length) continue;
    yield items.slice(first, at);
    [first, cost] = [at, 0];
  }
}
