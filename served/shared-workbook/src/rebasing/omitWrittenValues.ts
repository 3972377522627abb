/*
 * Takes from one instruction what another one has written, and returns what remains: nothing, the
 * target itself, or several pieces. Cells lose the overlap, rows and columns lose the properties
 * that both set, and an element update goes as a whole. Other kinds, sorting and side effects
 * leave the target as it is.
 */
import {
  copyInstructionCells,
  type EditInstruction,
  expandSharedFormulas,
  isPathWithin,
  SheetOp,
  type UpdateCells,
} from "@zorvy/instructions";
import { intersectRanges, limitRangeToGrid, type Range, rangeOf, subtractRanges } from "@zorvy/ranges";
import { targetPathOf } from "./rebaseOnListChange.ts";
import { isMergesOnly } from "./rebaseOnShift.ts";
import { isSorting } from "./rebaseOnSorting.ts";

/** Returns the parts of an instruction that don't overwrite the values of another one. */
export function omitWrittenValues(target: EditInstruction, other: EditInstruction): readonly EditInstruction[] {
  if (other.sideEffect) return [target];
  if (target.t === SheetOp.UpdateCells && other.t === SheetOp.UpdateCells)
    return isSorting(target) || isSorting(other) ? [target] : besideCells(target, other);
  if (target.t === SheetOp.UpdateElement && other.t === target.t) {
    const [place, written] = [targetPathOf(target), targetPathOf(other)];
    // Either path may contain the other: a write to a whole element also covers its properties,
    // and the reverse counts as well.
    return isPathWithin(place, written) || isPathWithin(written, place) ? [] : [target];
  }
  if ((target.t === SheetOp.UpdateRows || target.t === SheetOp.UpdateColumns) && other.t === target.t) {
    const isMet = target.path[0] === other.path[0] && intersectRanges(rangeOf(target.path), rangeOf(other.path));
    const names = new Set(isMet ? other.props.map(([name]) => name) : []);
    const props = target.props.filter(([name]) => !names.has(name));
    return props.length ? [{ ...target, props }] : [];
  }
  return [target];
}

function besideCells(target: UpdateCells, other: UpdateCells): UpdateCells[] {
  const common = target.path[0] === other.path[0] && intersectRanges(rangeOf(target.path), rangeOf(other.path));
  if (!common || isMergesOnly(target)) return [target];
  const written: Range[] = [];
  // A sparse update has written just the cells that it holds, while another one has written its
  // whole range, blanks included.
  if (other.sparse)
    copyInstructionCells(other.rows).walk(
      limitRangeToGrid(common),
      (row, col) => void written.push([row, col, row, col]),
    );
  else written.push(common);
  if (!written.length) return [target];
  // Formulas are spelled out before cells go, as a shared one may depend on a cell that is cut
  // away.
  const cells = expandSharedFormulas(copyInstructionCells(target.rows));
  if (target.sparse) {
    for (const range of written) cells.clear(limitRangeToGrid(range));
    return [{ ...target, rows: cells }];
  }
  // A cell cleared here would still be emptied by the target, so its range is split around the
  // written ones.
  return subtractRanges([rangeOf(target.path)], written).map((range) => ({
    ...target,
    path: [target.path[0], ...range],
    rows: cells.slice(range),
  }));
}
