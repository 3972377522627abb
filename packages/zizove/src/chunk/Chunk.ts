import type { Snapshot } from "../common/SnapshotOptions.ts";

/** Opens the group of what belongs to the record before it; at the very start, the bodies of shared nodes. */
export const OPEN = 0;
/** Closes the innermost group. */
export const CLOSE = 1;

/**
 * A whole document on its way from one process to another: the records of its nodes in the order of the document, each
 * followed by the group of its children, or of its text.
 */
export type Chunk = (Snapshot | string | typeof OPEN | typeof CLOSE)[];
