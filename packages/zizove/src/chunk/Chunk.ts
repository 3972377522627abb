import type { Snapshot } from "../common/SnapshotOptions.ts";

/**
 * Opens the group of children or text of the preceding record. At the start of a chunk, opens the list of shared nodes.
 */
export const OPEN_GROUP = 0;
/** Closes the innermost group. */
export const CLOSE_GROUP = 1;

/**
 * A whole document as it is sent between processes: the records of its nodes in document order, each followed by the
 * group of its children or of its text.
 */
export type Chunk = (Snapshot | string | typeof OPEN_GROUP | typeof CLOSE_GROUP)[];
