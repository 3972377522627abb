/** Suffix for the ids of events that repair the document after concurrent edits. */
const REPAIR = "-fit";

export function repairIdOf(id: string): string {
  return `${id}${REPAIR}`;
}

/** Whether an event or op is a repair, which only adds missing cells or last paragraphs. */
export function isRepair(id: string): boolean {
  return id.includes(REPAIR);
}
