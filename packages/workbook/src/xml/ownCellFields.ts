import type { CellNode } from "../model/PartNode.ts";

/**
 * This program's own cell fields that are saved, as attributes in its namespace. All others only apply to one session,
 * or follow from the formulas.
 */
export const PROGRAM_CELL_FIELDS = ["zorvyVm", "ai", "errorType"] as const;
/** An attribute without a value. It means that the bold font of a header belongs to its filter. */
export const BOLD_BY_FILTER = "qix:isBoldByFilter";

/** Called for every saved cell, so the fields are accessed directly for speed. */
export function hasProgramCellFields({ zorvyVm, ai, errorType, isBoldByFilter }: CellNode): boolean {
  return !!(zorvyVm || ai || errorType || isBoldByFilter);
}
