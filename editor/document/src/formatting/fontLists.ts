import { findUsedStyles } from "@zorvy/mapper";
import { runToEnd } from "@zorvy/utils";
import { type DocumentNode, lookNow } from "@zorvy/zizove";

let known: { document: DocumentNode; seen: number; names: string[] } | undefined;

/** The families that occur in a document. */
export function usedFontsOf(document: DocumentNode): readonly string[] {
  // A list that is open asks at each letter that is typed into it.
  if (known?.document !== document || document.changedAt > known.seen) {
    const names = new Set(Array.from(runToEnd(findUsedStyles(document)), ({ fontFamily }) => fontFamily));
    known = { document, seen: lookNow(), names: [...names].sort() };
  }
  return known.names;
}
