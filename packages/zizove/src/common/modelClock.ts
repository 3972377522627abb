let timestamp = 1;
/** Starts at 1, so that `isUnchangedSince(0)` is false for a caller without a timestamp yet. */
let lastChange = 1;

/**
 * Returns the timestamp for changes made now. It only increases when `takeTimestamp` is called. So of several
 * consecutive changes, the first one marks all owners up to the root, and the others stop at the changed node.
 */
export function currentTimestamp(): number {
  return timestamp;
}

/**
 * Returns the current timestamp, and gives later changes a higher one: `node.changedAt > timestamp` then tells whether
 * the node, or anything in it, has changed since this call.
 */
export function takeTimestamp(): number {
  return timestamp++;
}

/** Records a change in any document, and returns its timestamp. */
export function recordChange(): number {
  lastChange = timestamp;
  return timestamp;
}

/**
 * Whether no document has changed since the timestamp `seen`. Results that depend on many nodes, such as resolved
 * formatting, are cached until then: computing them again is cheaper than checking whether a change affects them.
 */
export function isUnchangedSince(seen: number): boolean {
  return lastChange <= seen;
}

/** Runs `make`, which must only create new nodes and change these. Such changes don't invalidate cached results. */
export function runWithoutInvalidation<T>(make: () => T): T {
  const before = lastChange;
  try {
    return make();
  } finally {
    lastChange = before;
  }
}
