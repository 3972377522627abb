/*
 * Builds the instructions that paste a copied, cut or dragged range. The entry function refuses
 * unsuitable ranges, then lets a `PasteLayout` map source cells to target cells, and one of three
 * routes uses it: a copy, a move of the whole block, or a move around filtered-out rows. The
 * routes read the source into a store of cells in target positions and hand it to a shared writer,
 * which adds the update of the target. Instructions build on each other through the context, so
 * the order of steps matters. A refusal is passed up as soon as it occurs.
 */
import { adjustCutFormulas, referenceTransformOf, SheetNames, SheetOp } from "@zorvy/instructions";
import {
  containsRange,
  isSingleCell,
  limitRangeToGrid,
  type Move,
  type Range,
  type RangePath,
  rangeOf,
  toA1Text,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { CellStore, type WorksheetNode } from "@zorvy/workbook";
import { findArrayFormulas } from "../areas/findArrayFormulas.ts";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { intersectsTable, requireNoPivotTable } from "../areas/tablesAndPivotTablesOf.ts";
import { moveComments, pasteComment, readComments, removeCommentsInPath } from "../comments/commentsInRange.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { adjustAfterCut } from "../following/adjustAfterCut.ts";
import { adjustReferences } from "../following/adjustReferences.ts";
import { subtractSpans } from "../lines/spans.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { copyWorksheet } from "../styles/copyStyles.ts";
import { styleWholeLines } from "../styles/styleWholeLines.ts";
import { trackTableExtensions } from "../tables/extendTables.ts";
import { clearOverwrittenArrays } from "../values/emptyCells.ts";
import { requireFittingFormulas } from "../values/requireFittingContent.ts";
import { updateTableTexts } from "../values/updateTableTexts.ts";
import { copiedCells, type FormulaAdjuster, withMergedContents } from "./copiedCells.ts";
import { addStyledEmptyCells, copyLineProperties, resetLineProperties } from "./copyLineFormats.ts";
import { copyComments, copyLinks } from "./copyLinksAndComments.ts";
import { copyRules } from "./copyRules.ts";
import { copyWholeTables } from "./copyWholeTables.ts";
import { PasteLayout, type RangeCopyOptions } from "./PasteLayout.ts";
import {
  applyPastedTableBorders,
  collectMergedCellsToCopy,
  findReceivingMerge,
  outerBordersAt,
} from "./pastedMerges.ts";
import { readCopiedRows } from "./readCopiedRows.ts";

/**
 * "paste-too-large" can arise twice in a copy: from the estimate before the cells are built, and
 * later when styled empty cells are added.
 */
export type PasteRefusal =
  | "formula-too-long"
  | "paste-leaves-sheet"
  | "paste-too-large"
  | "too-many-comments"
  | "part-of-array"
  | "tables-overlap"
  | "tears-merge"
  | "in-pivot-table";

/**
 * Maximum number of pasted cells, because they have to fit into memory next to the workbook. One cell pasted on a whole
 * sheet would be billions.
 */
export const MAX_PASTED_CELLS = 5_000_000;

/**
 * Copies or moves a range with everything that belongs to its cells, and returns the range where it was pasted. A copy
 * is repeated as often as it fits into the destination.
 */
export function buildClipboardRange(
  context: InstructionContext,
  srcPath: RangePath,
  dstPath: RangePath,
  options: RangeCopyOptions = {},
  adjustFormula?: FormulaAdjuster,
): Result<RangePath, PasteRefusal> {
  if (options.drag && [srcPath, dstPath].some((path) => cutsMerge(context, path))) return refuse("tears-merge");
  // A cut doesn't look for a receiving merge. It goes through the layout instead, and merges at
  // its target are replaced by those it brings along.
  const merge = options.cut ? undefined : findReceivingMerge(context.model, srcPath, dstPath);
  if (merge) return pasteIntoMerge(context, srcPath, [dstPath[0], ...merge], adjustFormula);
  const planned = PasteLayout.of(context.model, srcPath, dstPath, options);
  if (!planned.ok) return planned;
  const layout = planned.payload;
  // Without a layout there is nothing to paste, which counts as success and leaves the sheet as it
  // is.
  if (!layout) return ok(dstPath);
  if (options.drag && splitsMerges(context, layout)) return refuse("tears-merge");
  const moved = options.cut ? layout.srcPath : undefined;
  // A cut also empties its source, so both ends have to pass the check. A copy changes its target
  // alone.
  for (const path of moved ? [moved, layout.dstPath] : [layout.dstPath]) {
    const allowed = requireNoPivotTable(context, path, moved);
    if (!allowed.ok) return allowed;
  }
  // Has to be called before the paste. The function it returns runs after a successful paste, so a
  // refused one doesn't extend a table.
  const growTables = trackTableExtensions(context, layout.dstPath);
  const pasted = options.cut
    ? (layout.hasGaps ? moveVisibleCells : moveRange)(context, layout)
    : copyRange(context, layout, { isDragged: options.drag, adjustFormula });
  if (!pasted.ok) return pasted;
  growTables();
  readCopiedRows(context, layout);
  return ok(layout.dstPath);
}

/** Whether a merged range is partly inside a range. A fill would change its other cells, too. */
function cutsMerge(context: InstructionContext, path: RangePath): boolean {
  const range = limitRangeToGrid(rangeOf(path));
  const merges = mergeIndexOf(context.worksheet(path[0])).search(range);
  // For example, a fill over A1:B2 finds the merge B2:C3, which isn't contained in it, so the fill
  // would tear it.
  return merges.some((merge) => !containsRange(range, merge.range));
}

/** Whether a fill would change merged ranges at its target, other than those that are copied. */
function splitsMerges(context: InstructionContext, layout: PasteLayout): boolean {
  const merges = layout.targets.flatMap((range) => mergeIndexOf(context.worksheet(layout.dstSheet)).search(range));
  if (!merges.length) return false;
  const copied = collectMergedCellsToCopy(context.worksheet(layout.srcSheet), layout, false);
  // Ranges are arrays, which a set compares by identity, so they are compared as text. If the
  // source merge A1:B1 is repeated to A3:B3, an existing merge A3:B3 is accepted, but A3:C3 is
  // not.
  const added = new Set(copied.flatMap((range) => layout.repeatRefRanges(range)).map(String));
  return merges.some(({ range }) => !added.has(String(range)));
}

interface CopyOptions {
  readonly keepsMerges?: boolean;
  readonly isDragged?: boolean | undefined;
  readonly adjustFormula?: FormulaAdjuster | undefined;
}

function copyRange(
  context: InstructionContext,
  layout: PasteLayout,
  { keepsMerges = false, isDragged = false, adjustFormula }: CopyOptions,
): Result<undefined, PasteRefusal> {
  const worksheet = context.worksheet(layout.srcSheet);
  const merges = keepsMerges ? [] : collectMergedCellsToCopy(worksheet, layout, false);
  const source = { ...copyWorksheet(worksheet), sheetData: withMergedContents(worksheet, layout, merges) };
  let count = 0;
  const countCell = (row: number, col: number) => void (source.sheetData.isFormatOnlyAt(row, col) || count++);
  // Counting is skipped for a single copy, where `count` stays 0 and just the merges and the
  // minimum below matter.
  if (layout.repeats > 1) source.sheetData.walk(rangeOf(layout.srcPath), countCell, { byColumns: true });
  // Each copy of several cells needs its own range for their links and rules.
  const pieces = Math.max(count, merges.length, isSingleCell(rangeOf(layout.srcPath)) ? 0 : 1);
  // With 3 filled cells and 2,000,000 repeats this is 6,000,000 pieces, which is refused before
  // any cell is built. An empty single cell gives 0 pieces and passes here.
  if (pieces * layout.repeats > MAX_PASTED_CELLS) return refuse("paste-too-large");
  const cells = copiedCells(context, layout, source.sheetData, false, adjustFormula);
  const written = writePasted(context, layout, { source, cells, merges: keepsMerges ? undefined : merges });
  if (!written.ok) return written;
  if (!keepsMerges && !isDragged) copyWholeTables(context, layout);
  copyRules(context, layout);
  const commented = copyComments(context, layout);
  if (!commented.ok) return commented;
  return copyLinks(context, layout, false);
}

function moveRange(context: InstructionContext, layout: PasteLayout): Result<undefined, PasteRefusal> {
  const { srcPath, dstPath, srcSheet } = layout;
  // A move onto itself ends here, because the steps below would empty the source first.
  if (srcPath.join() === dstPath.join()) return ok();
  const released = clearOverwrittenArrays(context, srcPath);
  if (!released.ok) return released;
  const cutOptions = { srcPath, dstPath };
  const followed = adjustAfterCut(context, cutOptions);
  if (!followed.ok) return followed;

  // Taken after the formulas have followed the move and before the source is emptied, so the
  // pasted cells have adjusted formulas and still have their content.
  const source = copyWorksheet(context.worksheet(srcSheet));
  const merges = collectMergedCellsToCopy(source, layout, true);
  const cells = copiedCells(context, layout, source.sheetData, true);
  const mergedCellsToDelete = merges.map((range) => ({ ref: mergeIndexOf(source).at(range[0], range[1])!.ref }));
  // The source is emptied before the target is written because both may overlap. When A1:B2 moves
  // to B2:C3, emptying it afterwards would wipe the new content of B2.
  context.add({ t: SheetOp.UpdateCells, path: srcPath, rows: [], mergedCellsToDelete });
  resetLineProperties(context, layout);
  const written = writePasted(context, layout, { source, cells, merges, cutOptions });
  if (!written.ok) return written;
  updateTableTexts(context, srcPath);
  moveComments(context, cutOptions);
  return copyLinks(context, layout, true);
}

/**
 * Moves cells if there are filtered-out rows among them or at the target. Formulas follow each cell, and a range if all
 * of it is moved. The rules of the cells stay, and also apply to the target.
 */
function moveVisibleCells(context: InstructionContext, layout: PasteLayout): Result<undefined, PasteRefusal> {
  const { srcPath, srcSheet, dstSheet, sources } = layout;
  for (const range of sources) {
    const released = clearOverwrittenArrays(context, [srcSheet, ...range]);
    if (!released.ok) return released;
  }
  // References to the cells that are overwritten stay as they are.
  const place = (path: RangePath) => layout.place(path) ?? path;
  const source = copyWorksheet(context.worksheet(srcSheet));
  const merges = collectMergedCellsToCopy(source, layout, true);
  const cells = copiedCells(context, layout, source.sheetData, true);
  // The copied cells are no longer part of the sheet, so their formulas are adjusted separately
  // from those in the workbook, with the same `place`.
  adjustCutFormulas(cells, layout, SheetNames.of(context.model), place);
  adjustReferences(context, referenceTransformOf(context.model, place));

  const mergedCellsToDelete = merges.map((range) => ({ ref: mergeIndexOf(source).at(range[0], range[1])!.ref }));
  // The update replaces the whole source range, so it must bring back the cells that stay. If rows
  // 2 to 6 are cut and row 4 is filtered out, rows 2, 3, 5 and 6 are cleared in this fork and row
  // 4 is written back.
  const hidden = CellStore.fork(context.worksheet(srcSheet).sheetData.slice(limitRangeToGrid(rangeOf(srcPath))));
  for (const range of sources) hidden.clear(limitRangeToGrid(range));
  context.add({ t: SheetOp.UpdateCells, path: srcPath, rows: hidden, mergedCellsToDelete });
  // Read and removed before the write, then pasted after it, so a comment whose target overlaps
  // the source isn't removed again.
  const comments = readComments(context, srcPath).filter(({ cell }) => layout.holds(rangeOf(cell)));
  for (const { cell } of comments) removeCommentsInPath(context, [...cell, cell[1], cell[2]]);
  const written = writePasted(context, layout, { source, cells, merges });
  if (!written.ok) return written;
  updateTableTexts(context, srcPath);
  copyRules(context, layout);
  for (const comment of comments) {
    const [, row, col] = layout.place([...comment.cell, comment.cell[1], comment.cell[2]])!;
    pasteComment(context, comment, [dstSheet, row, col]);
  }
  return copyLinks(context, layout, true);
}

interface Pasted {
  /** The sheet of the source before the paste. */
  readonly source: WorksheetNode;
  /**
   * Cells are stored under their target rows and columns, not those of the source.
   */
  readonly cells: CellStore;
  /** The merged ranges of the source, which replace those of the target. If `undefined`, the target keeps its own. */
  readonly merges: readonly Range[] | undefined;
  readonly cutOptions?: Move;
}

function writePasted(
  context: InstructionContext,
  layout: PasteLayout,
  { source, cells, merges, cutOptions }: Pasted,
): Result<undefined, PasteRefusal> {
  const { dstSheet, dstPath, targets } = layout;
  // Checked before this function changes anything. Adjusted references can make a formula longer,
  // for example when A9 becomes A10.
  const fitting = requireFittingFormulas(cells);
  if (!fitting.ok) return fitting;
  // One search over the whole target avoids a call for each target range if there are no array
  // formulas.
  const hasArrays = findArrayFormulas(context.model, dstPath).length > 0;
  for (const range of hasArrays ? targets : []) {
    const released = clearOverwrittenArrays(context, [dstSheet, ...range]);
    if (!released.ok) return released;
  }
  copyLineProperties(context, layout, source);
  // The callback receives target positions and maps them back to the source, whose styles are read
  // from the state before the paste.
  styleWholeLines(context, dstPath, layout.rows.target.spans, (row, col) =>
    styleAt(source, layout.rows.sourceOf(row), layout.cols.sourceOf(col)),
  );
  const target = context.worksheet(dstSheet);
  if (!addStyledEmptyCells(cells, layout, source, target, MAX_PASTED_CELLS)) return refuse("paste-too-large");
  // Filtered-out rows inside the target would be emptied by the update below, so their present
  // cells are added to it. With a span of 4 to 9 and visible rows 4 to 5 and 8 to 9, rows 6 to 7
  // are kept this way.
  for (const [first, last] of subtractSpans(layout.rows.target.span, layout.rows.target.spans)) {
    const [left, right] = layout.cols.target.span;
    target.sheetData.walk([first, left, last, right], (row, col) => cells.copyCell(row, col, target.sheetData), {
      byColumns: true,
    });
  }

  // An empty `merges` still dissolves the merges at the target, while `undefined` gives an empty
  // set and leaves them alone.
  const covered = new Set(merges && targets.flatMap((range) => mergeIndexOf(target).search(range)));
  // A table can't have merged cells.
  const isMerged = (range: Range) => !isSingleCell(range) && !intersectsTable(context, [dstSheet, ...range]);
  const added = merges?.flatMap((range) => layout.repeatRefRanges(range)).filter(isMerged) ?? [];
  context.add({
    t: SheetOp.UpdateCells,
    path: dstPath,
    rows: cells,
    ...(cutOptions && { cutOptions }),
    ...(covered.size > 0 && { mergedCellsToDelete: [...covered].map(({ ref }) => ({ ref })) }),
    ...(added.length > 0 && { mergedCellsToInsert: added.map((range) => ({ ref: toA1Text(range) })) }),
  });
  updateTableTexts(context, dstPath);
  return ok();
}

/**
 * Pastes a cell into a merged range, which stays merged and gets the content, the style and the outline of the source.
 */
function pasteIntoMerge(
  context: InstructionContext,
  srcPath: RangePath,
  merge: RangePath,
  adjustFormula: FormulaAdjuster | undefined,
): Result<RangePath, PasteRefusal> {
  const [srcSheet, row, col] = srcPath;
  // A cell inside a merge stands for its top left cell, which holds the content. For C3 in the
  // merge B2:D4, B2 is copied.
  const [top, left] = mergeIndexOf(context.worksheet(srcSheet)).at(row, col)?.range ?? [row, col];
  // Read before the copy, which could change cells next to the source.
  const borderStyle = outerBordersAt(context, srcSheet, top, left);
  // The content goes to the top left cell of the merge. `keepsMerges` stops the writer from
  // dissolving the merge and leaves out whole tables.
  const pasted = copyRange(context, PasteLayout.ofCell([srcSheet, top, left], [merge[0], merge[1], merge[2]]), {
    keepsMerges: true,
    adjustFormula,
  });
  if (!pasted.ok) return pasted;
  // The copy covered one cell, so the outline is put around the whole merge separately.
  applyPastedTableBorders(context, merge[0], [{ range: rangeOf(merge), borderStyle }]);
  return ok(merge);
}
