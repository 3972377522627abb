import type { CellNode } from "../model/PartNode.ts";

/**
 * The fields of the calculation that a file keeps, each as an attribute of the program's namespace. The others belong to one
 * session, or follow from the formulas.
 */
export const OWN_CELL_FIELDS = ["zorvyVm", "ai", "errorType"] as const;

/** Asked of every cell that is saved, so it names the fields outright. */
export function hasOwnFields({ zorvyVm, ai, errorType }: CellNode): boolean {
  return !!(zorvyVm || ai || errorType);
}
