/** Ends the ids of events by which a page keeps the document sound where edits have met. Nobody has made them. */
const REPAIR = "-fit";

export function nameRepair(id: string): string {
  return `${id}${REPAIR}`;
}

/**
 * Whether an event only gives rows their cells, or texts their last paragraph. Ids of its instructions say that, too.
 */
export function isRepair(id: string): boolean {
  return id.includes(REPAIR);
}
