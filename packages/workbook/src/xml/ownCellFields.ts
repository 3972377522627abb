import type { CellNode } from "../model/PartNode.ts";

/**
 * The fields of our own that a file keeps, each as an attribute of the program's namespace. The others belong to one
 * session, or follow from the formulas.
 */
export const OWN_CELL_FIELDS = ["zorvyVm", "ai", "errorType"] as const;
/** It says that the bold type of a header goes with its filter, and is there or not. */
export const BOLD_BY_FILTER = "qix:isBoldByFilter";

/** Asked of every cell that is saved, so it names the fields outright. */
export function hasOwnFields({ zorvyVm, ai, errorType, isBoldByFilter }: CellNode): boolean {
  return !!(zorvyVm || ai || errorType || isBoldByFilter);
}
