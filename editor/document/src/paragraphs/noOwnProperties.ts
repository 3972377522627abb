import type { ParagraphNode, Snapshot } from "@zorvy/zizove";
import { removalOf, toData } from "../instructions/snapshots.ts";

/** Returns the data that removes the direct formatting of a paragraph. */
export function noOwnProperties({ styles }: ParagraphNode): Snapshot {
  return removalOf(Object.keys(toData(styles.ownStyles.getPPr()) ?? {}));
}
