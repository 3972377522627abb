let moment = 1;

/**
 * The moment that changes made now are stamped with. It only moves on when somebody looks, so of many changes in a row
 * the first marks the way up to the root and the others stop at once.
 */
export function currentMoment(): number {
  return moment;
}

/**
 * Ends the current moment and answers it. Whoever has looked at a node keeps the answer: from then on
 * `node.changedAt > seen` tells whether the node, or anything in it, has changed.
 */
export function lookNow(): number {
  return moment++;
}
