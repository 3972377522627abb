let moment = 1;
/** Whoever has never looked has seen 0, and must find that something has changed since. */
let lastChange = 1;

/**
 * The moment that changes made now are stamped with. It only moves on when it is read, so of many changes in a row the
 * first marks the way up to the root and the others stop at once.
 */
export function currentMoment(): number {
  return moment;
}

/**
 * Ends the current moment and returns it. Whoever has looked at a node keeps the moment: from then on
 * `node.changedAt > seen` tells whether the node, or anything in it, has changed.
 */
export function lookNow(): number {
  return moment++;
}

/** Records that something has changed, in whatever document, and returns the moment that it is stamped with. */
export function stampChange(): number {
  lastChange = moment;
  return moment;
}

/**
 * Whether nothing at all has changed since the moment `seen`. Results that depend on much, as all formatting does, are
 * kept until then: making them anew costs less than finding out whether the change concerns them.
 */
export function isQuietSince(seen: number): boolean {
  return lastChange <= seen;
}

/** Runs what only makes new nodes. Nothing that was looked up before depends on them, whatever is written into them. */
export function makeQuietly<T>(make: () => T): T {
  const before = lastChange;
  try {
    return make();
  } finally {
    lastChange = before;
  }
}
