/*
 * Gives cells a style whose protection has the wanted lock flag, and keeps the other protection
 * settings of their format.
 */
import type { RangePath } from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { findOrAddCellXf } from "../styles/cellFormat.ts";
import { updateStyles } from "../styles/updateStyles.ts";

/** Sets whether cells are locked while their sheet is protected. */
export function setCellsLocked(context: InstructionContext, paths: readonly RangePath[], locked: boolean): void {
  updateStyles(context, paths, (style) => {
    const { protection } = context.model.styleSheet.cellXfs.xf[style] ?? {};
    // Without a stored flag a cell counts as locked, so locking it keeps its style.
    return (protection?.locked ?? true) === locked
      ? style
      : findOrAddCellXf(context, style, { protection: { ...protection, locked } });
  });
}
