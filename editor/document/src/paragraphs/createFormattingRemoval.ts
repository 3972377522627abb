import type { ParagraphNode, Snapshot } from "@zorvy/zizove";
import { createRemoval, toData } from "../instructions/snapshots.ts";

/** Returns the data that removes the direct formatting of a paragraph. */
export function createFormattingRemoval({ styles }: ParagraphNode): Snapshot {
  return createRemoval(Object.keys(toData(styles.ownStyles.getPPr()) ?? {}));
}
