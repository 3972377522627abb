import {
  type AttributeChanges,
  cellsAfterStep,
  copyInstructionCells,
  type EditInstruction,
  movesCells,
  SheetOp,
} from "@zorvy/instructions";
import {
  fromA1Text,
  isWholeColumns,
  isWholeRows,
  markWholeRowsAndColumns,
  type RangePath,
  rangeOf,
  shiftedRange,
  WHOLE_SHEET,
} from "@zorvy/ranges";

/** Returns the cells whose rows may need another height after these steps, at their final position. */
export function findCellsToFit(steps: readonly EditInstruction[]): RangePath[] {
  let areas: RangePath[] = [];
  for (const step of steps) {
    if (movesCells(step)) areas = areas.map((area) => cellsAfterStep(area, step)).filter((area) => area !== null);
    for (const area of areasOf(step)) areas.push(area);
  }
  return areas;
}

/**
 * Returns the sheets whose row heights or column widths these steps have changed. Empty if steps move cells, because
 * these also move drawings.
 */
export function findResizedSheets(steps: readonly EditInstruction[]): readonly number[] {
  if (steps.some(movesCells)) return [];
  const sheets = steps.flatMap((step) => {
    if (step.t === SheetOp.UpdateColumns || step.t === SheetOp.UpdateRows) return [step.path[0]];
    return step.t === SheetOp.UpdateElement && step.prop === "sheetFormatPr" ? [Number(step.path[1])] : [];
  });
  return [...new Set(sheets)];
}

function areasOf(step: EditInstruction): RangePath[] {
  switch (step.t) {
    case SheetOp.UpdateCells: {
      const { path, sparse, rows, mergedCellsToInsert = [], mergedCellsToDelete = [] } = step;
      const merges = [...mergedCellsToInsert, ...mergedCellsToDelete].flatMap(({ ref }) => areaOf(path[0], ref));
      return [...(sparse ? listedCells(path[0], copyInstructionCells(rows)) : [path]), ...merges];
    }
    case SheetOp.InsertCells:
    case SheetOp.DeleteCells: {
      const range = markWholeRowsAndColumns(rangeOf(step.path));
      if (!isWholeRows(range) && !isWholeColumns(range)) return [shiftedRange(step)];
      // Rows that move completely keep their needed height. Deleted columns can have determined the height of any row.
      if (step.t === SheetOp.InsertCells) return step.rows ? [step.path] : [];
      return isWholeRows(range) ? [] : [[step.path[0], -1, range[1], -1, range[1]]];
    }
    case SheetOp.UpdateColumns:
      return names(step.props, "width", "hidden") ? [step.path] : [];
    case SheetOp.UpdateRows:
      return names(step.props, "ht", "customHeight") ? [step.path] : [];
    case SheetOp.InsertElement:
    case SheetOp.DeleteElement: {
      const [part, sheet, list] = step.path;
      const isMerge = part === "worksheet" && list === "mergeCells";
      return isMerge ? areaOf(Number(sheet), (step.content as { readonly ref?: string } | undefined)?.ref) : [];
    }
    default:
      return [];
  }
}

function names(props: AttributeChanges, ...wanted: readonly string[]): boolean {
  return props.some(([name]) => wanted.includes(name));
}

function areaOf(sheet: number, ref = ""): RangePath[] {
  const range = fromA1Text(ref);
  return range ? [[sheet, ...range]] : [];
}

/** Returns the cells as few ranges, each within a column. */
function listedCells(sheet: number, cells: ReturnType<typeof copyInstructionCells>): RangePath[] {
  const areas: RangePath[] = [];
  const add = (row: number, col: number) => {
    const last = areas.at(-1);
    if (last?.[4] === col && last[3] === row - 1) areas[areas.length - 1] = [sheet, last[1], col, row, col];
    else areas.push([sheet, row, col, row, col]);
  };
  cells.walk(WHOLE_SHEET, add, { byColumns: true });
  return areas;
}
