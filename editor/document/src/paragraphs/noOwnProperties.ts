import type { ParagraphNode, Snapshot } from "@zorvy/zizove";
import { removalOf, toData } from "../instructions/snapshots.ts";

/** What takes away all of a paragraph's own formatting. */
export function noOwnProperties({ styles }: ParagraphNode): Snapshot {
  return removalOf(Object.keys(toData(styles.ownStyles.getPPr()) ?? {}));
}
