import {
  cellsOf,
  type EditInstruction,
  looseCellsOf,
  mapContent,
  moveCutFormulas,
  movesWholeLines,
  type Rows,
  returning,
  SheetNames,
  SheetOp,
  type UpdateCells,
} from "@zorvy/instructions";
import {
  boundingRange,
  type CellShift,
  containsRange,
  fromA1Text,
  intersectRanges,
  limitRangeToGrid,
  type Move,
  openRange,
  type Range,
  RangeIndex,
  type RangePath,
  rangeOf,
  type Span,
  spanOf,
  subtractRanges,
  toA1Text,
  toSqref,
  transformRangeForCellShift,
  transformRangeForCut,
  uniteRanges,
  withSpan,
} from "@zorvy/ranges";
import { isEqual, isPlainObject } from "@zorvy/utils";
import { CellStore, type Cells, type SpreadsheetModel, type WorkbookDraft } from "@zorvy/workbook";
import { crossLines, inMovedLines, isOfLines, movedCells, type OfLines } from "./acrossLines.ts";
import { ALL_PARTS } from "./CellFormats.ts";
import { isNoteData, noteDataAt, rangesIn } from "./followedFields.ts";
import { hasSameValue, type NewerCells } from "./newerCells.ts";
import type { ElementInstruction } from "./overElements.ts";

/** Cells that have been cut, on their way to their new place. What other users have written into them meanwhile goes along. */
export type Cutting = UpdateCells & { readonly taken: Taken };

export interface Taken {
  /** From where to where the cells go. It is one range, unless other users have inserted something in it, or deleted. */
  readonly moves: readonly Move[];
  /** The cells at their old place, as the user has seen them. */
  readonly seen: Cells;
  /** Whether they go back to where they were. Then their formulas are those of that time. */
  readonly isBack?: boolean;
  /** Whether other users have sorted rows to which they go back. These don't take the formulas along that read them, which become what they were. */
  readonly isSorted?: boolean;
  /** What formulas among the cells follow, where another piece of these has the `cutOptions`. */
  readonly followed?: Move | undefined;
}

export function isCutting(step: EditInstruction): step is Cutting {
  return "taken" in step;
}

function isShift(step: EditInstruction): step is EditInstruction & CellShift {
  return step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells;
}

/** The cuts of a bundle that also deletes the rows or columns in which the cells were, and where these have gone. */
export function lineMovesIn(bundle: readonly EditInstruction[]): ReadonlyMap<EditInstruction, Move> {
  const moves = new Map<EditInstruction, Move>();
  for (const [at, step] of bundle.entries()) {
    const cut = step.t === SheetOp.UpdateCells ? (step.cutOptions ?? step.cutBack) : undefined;
    const shift = cut && bundle.slice(at + 1).find(isShift);
    if (cut && shift?.t === SheetOp.DeleteCells && movesWholeLines(shift) && isEqual(shift.path, cut.srcPath))
      moves.set(step, cut);
  }
  return moves;
}

/** A cut of whole rows or columns that is followed by their deletion. Nobody can write into their old place any more. */
export function asLineMove(cutOptions: Move): UpdateCells {
  const move = { t: SheetOp.UpdateCells, path: cutOptions.dstPath, rows: new CellStore(), cutOptions };
  return { ...move, movesLines: true } as OfLines;
}

/** A piece of cut cells that takes along only what other users write into these, and not what goes to the other pieces. */
export function landingThere(piece: Cutting): Cutting {
  const { path, taken } = piece;
  const moves = taken.moves.flatMap((move) => {
    const common = move.dstPath[0] === path[0] && intersectRanges(rangeOf(move.dstPath), rangeOf(path));
    if (!common) return [];
    const dstPath: RangePath = [path[0], ...common];
    return { srcPath: carried(dstPath, reversed(move)), dstPath };
  });
  return { ...piece, taken: { ...taken, moves } };
}

/** What other users see of a cut that is taken back. */
export function reverseCut(step: UpdateCells): UpdateCells {
  if (isOfLines(step) && step.cutOptions) return asLineMove(reversed(step.cutOptions));
  if (!isCutting(step)) return step;
  return { ...step, taken: { ...step.taken, moves: step.taken.moves.map(reversed) } } as Cutting;
}

export function reversed({ srcPath, dstPath }: Move): Move {
  return { srcPath: dstPath, dstPath: srcPath };
}

/** From where to where an instruction takes all that other users have put on its cells. */
export function movesOf(step: UpdateCells): readonly Move[] {
  if (isCutting(step)) return step.taken.moves;
  const cut = isOfLines(step) && step.cutOptions;
  return cut ? [limitedMove(cut)] : [];
}

/** Adds to the second half of a cut what is known of the cells. The rollback of its bundle tells what they were. */
export function asCutting(step: UpdateCells, rollback: readonly EditInstruction[]): UpdateCells {
  const cut = step.cutOptions;
  if (!cut) return step;
  const [srcPath, dstPath] = [cut.srcPath, cut.dstPath].map(limited) as [RangePath, RangePath];
  const emptied = new EmptiedCells();
  for (const restored of rollback)
    if (restored.t === SheetOp.UpdateCells && !restored.sparse) emptied.add(restored.path, cellsOf(restored.rows));
  return { ...step, taken: { moves: [{ srcPath, dstPath }], seen: emptied.on(srcPath[0]) } } as Cutting;
}

/**
 * Lets the way back of rows or columns that have been moved take along what other users have written into them since. `bundle` is what it
 * takes back, and so has what the user has left there.
 */
export function withLinesBack(
  wayBack: readonly EditInstruction[],
  bundle: readonly EditInstruction[],
): readonly EditInstruction[] {
  const moves = [...lineMovesIn(wayBack).values()];
  return wayBack.map((step) => {
    if (step.t !== SheetOp.UpdateCells || step.sparse) return step;
    const move = moves.find(({ srcPath, dstPath }) => isEqual(step.path, srcPath) || isEqual(step.path, dstPath));
    if (!move) return step;
    // The place that they leave is deleted.
    if (isEqual(step.path, move.srcPath)) return { ...step, rows: new CellStore(), changes: ALL_PARTS } as NewerCells;
    const left = bundle.findLast((made) => made.t === SheetOp.UpdateCells && isEqual(made.path, move.srcPath));
    const seen = cellsOf((left as UpdateCells | undefined)?.rows ?? []);
    return { ...step, taken: { moves: [limitedMove(move)], seen, isBack: true } } as Cutting;
  });
}

/** Whether the cells of a cut still fit their new place. */
export function isWholeMove(move: Move | undefined): move is Move {
  if (!move) return false;
  const [srcPath, dstPath] = [limited(move.srcPath), limited(move.dstPath)];
  return isEqual(carried(srcPath, { srcPath, dstPath }), dstPath);
}

/**
 * The deletion of rows or columns that another user has moved. The last ones go first. `isOfLines` says that he is going to delete the
 * place that they leave, too.
 */
export function deletionOverCut<Deletion extends EditInstruction & CellShift>(
  deletion: Deletion,
  moves: readonly Move[],
  isOfLines: boolean,
): Deletion[] {
  const { path, md } = deletion;
  const met = moves.flatMap((move) => {
    const common = move.srcPath[0] === path[0] && intersectRanges(rangeOf(path), rangeOf(move.srcPath));
    return common ? { common, path: carried([path[0], ...common], move) } : [];
  });
  // Cells that have gone to another place in the same lines are deleted with these.
  const isLeft = met.some((moved) => !containsRange(rangeOf(path), rangeOf(moved.path)));
  if (!isLeft || !movesWholeLines(deletion)) return [deletion];
  const staying = isOfLines
    ? [rangeOf(path)]
    : subtractRanges(
        [rangeOf(path)],
        met.map(({ common }) => common),
      );
  return [...staying, ...met.map((moved) => openRange(rangeOf(moved.path)))]
    .map((range): RangePath => [path[0], ...range])
    .sort((a, b) => spanOf(b, md)[0] - spanOf(a, md)[0])
    .map((piece) => ({ ...deletion, path: piece }));
}

/**
 * What another user's move of rows or columns is once some of these are deleted: nothing is left of the room that was made for them.
 * Nothing for those that are still there.
 */
export function lineMoveOverDeletion({ srcPath, dstPath }: Move, deletion: CellShift): EditInstruction[] | undefined {
  const { path, md } = deletion;
  const [lines, [start], gone] = [srcPath, dstPath, path].map((range) => spanOf(range, md)) as [Span, Span, Span];
  const [first, last] = [Math.max(lines[0], gone[0]), Math.min(lines[1], gone[1])];
  if (path[0] !== srcPath[0] || first > last || crossLines(path, srcPath)) return undefined;
  const room = withSpan(dstPath, md, [start + first - lines[0], start + last - lines[0]]);
  const surplus = { t: SheetOp.DeleteCells, path: transformRangeForCellShift(room, deletion)!, md };
  const [source, target] = [srcPath, dstPath].map((range) => {
    const next = transformRangeForCellShift(range, deletion);
    return next && transformRangeForCellShift(next, surplus);
  });
  return [surplus, ...(source && target ? [asLineMove({ srcPath: source, dstPath: target })] : [])];
}

/** The same with its cells in other places of their range, and so with those that its user has seen. */
export function withCellsPlaced<Step extends EditInstruction>(step: Step, place: (rows: Rows) => Cells): Step {
  const { rows } = step as { readonly rows?: Rows };
  const taken = isCutting(step) && { taken: { ...step.taken, seen: place(step.taken.seen) } };
  return { ...step, ...(rows && { rows: place(rows) }), ...taken };
}

/**
 * Rows behind another user's move of columns, or the other way round: they stay where they are, and have their cells in another
 * order. Nothing for anything else.
 */
export function linesAcross(target: EditInstruction, moves: readonly Move[]): EditInstruction | undefined {
  if (!isShift(target) && !isOfLines(target)) return undefined;
  const isAcross = moves.every(({ srcPath }) => crossLines(target.path, srcPath));
  return isAcross ? withCellsPlaced(target, (rows) => inMovedLines(rows, moves)) : undefined;
}

/** Marks what a bundle does to whole rows or columns that it moves. */
export function withLinesMarked<Step extends EditInstruction>(bundle: readonly Step[]): readonly Step[] {
  const ends = [...lineMovesIn(bundle).values()].flatMap(({ srcPath, dstPath }) => [srcPath, dstPath]);
  if (!ends.length) return bundle;
  return bundle.map((step) => {
    const isMarked = step.t === SheetOp.UpdateCells && !step.sparse && ends.some((path) => isEqual(path, step.path));
    return isMarked ? { ...step, movesLines: true } : step;
  });
}

/** For a range, what has moved as a piece: where it was and where it is. What is gone isn't among that. */
export type PiecesOf = (path: RangePath) => readonly (readonly [old: RangePath, next: RangePath])[];

/** From where to where cut cells go once other users have moved cells or sheets. */
export function movesBehind(moves: readonly Move[], piecesOf: PiecesOf): readonly Move[] {
  const shiftsOf = (path: RangePath) => piecesOf(path).map(withinSheet);
  return moves.flatMap((move) =>
    shiftsOf(move.srcPath).flatMap((shift) =>
      shiftsOf(carried(shift.srcPath, move)).map(({ srcPath, dstPath }) => {
        const old = carried(srcPath, reversed(move));
        return { srcPath: carried(old, shift), dstPath };
      }),
    ),
  );
}

/** How a piece has moved, without the cells of it that are gone, since other users have pushed them over the end of the sheet. */
function withinSheet([old, next]: readonly [old: RangePath, next: RangePath]): Move {
  const [height, width] = [1, 2].map((axis) => Math.min(...[old, next].map((path) => path[axis + 2]! - path[axis]!)));
  const cropped = ([sheet, top, left]: RangePath): RangePath => [sheet, top, left, top + height!, left + width!];
  return { srcPath: cropped(old), dstPath: cropped(next) };
}

/** Puts what another user has written into cut cells where these go. */
export function cellsOverCut(target: UpdateCells, moves: readonly Move[]): UpdateCells[] {
  const path = limited(target.path);
  const met = moves.flatMap((move) => {
    const common = move.srcPath[0] === path[0] && intersectRanges(rangeOf(path), rangeOf(move.srcPath));
    return common ? { srcPath: [path[0], ...common] as const, dstPath: carried([path[0], ...common], move) } : [];
  });
  if (!met.length) return [target];
  const cells = looseCellsOf(cellsOf(target.rows));
  const staying = subtractRanges(
    [rangeOf(path)],
    met.map(({ srcPath }) => rangeOf(srcPath)),
  );
  return [
    ...staying.map((range): UpdateCells => ({ ...target, path: [path[0], ...range], rows: cells.slice(range) })),
    ...met.map((move): UpdateCells => ({ ...target, path: move.dstPath, rows: movedCells(cells, move) })),
  ];
}

/** What lies on cells, and is in a list that each sheet has. */
const ON_CELLS =
  /^worksheet\.\d+\.(comments\.commentList\.comment|threadedComments\.threadedComment|legacyDrawing\.vml\.shapes|hyperlinks\.hyperlink|dataValidations\.dataValidation|conditionalFormatting)\.\d+$/;

/** The sheet on which an element is behind a cut. A new one goes with its cells if all of them go to one sheet. */
export function sheetOverCut({ path, ...target }: EditInstruction, moves: readonly Move[]): number {
  const sheet = path[0] === "worksheet" ? Number(path[1]) : -1;
  if (target.t !== SheetOp.InsertElement || !isPlainObject(target.content) || !ON_CELLS.test(path.join(".")))
    return sheet;
  const { ref, sqref, clientData } = target.content;
  const [row, col] = isNoteData(clientData) ? [clientData.row.v_, clientData.column.v_] : [];
  const ranges: Range[] =
    row === undefined ? [...rangesIn("ref", ref), ...rangesIn("sqref", sqref)] : [[row, col!, row, col!]];
  const move = moves.find(
    ({ srcPath }) =>
      srcPath[0] === sheet && ranges.every((range) => containsRange(rangeOf(srcPath), limitRangeToGrid(range))),
  );
  return move && ranges.length ? move.dstPath[0] : sheet;
}

/** The cells under a new picture or chart. It goes with them, but not to another sheet. */
function anchorOf({ path, ...target }: ElementInstruction): Range | undefined {
  const isNew = target.t === SheetOp.InsertElement && isPlainObject(target.content);
  if (!isNew || path[2] !== "drawing" || path.at(-2) !== "anchors") return undefined;
  const { from, to = from } = target.content as Readonly<
    Record<string, { row: { v_: number }; col: { v_: number } } | undefined>
  >;
  return from && to && [from.row.v_, from.col.v_, to.row.v_, to.col.v_];
}

/** Puts an element that another user has given cut cells where these go. */
export function elementOverCut(target: ElementInstruction, moves: readonly Move[]): EditInstruction {
  const sheet = target.path[0] === "worksheet" ? Number(target.path[1]) : -1;
  const newSheet = sheetOverCut(target, moves);
  const own = moves.filter(({ srcPath, dstPath }) => srcPath[0] === sheet && dstPath[0] === newSheet);
  const rangeAfter = (range: Range): Range => {
    const move = own.find(({ srcPath }) => containsRange(rangeOf(srcPath), limitRangeToGrid(range)));
    return move ? rangeOf(carried([sheet, ...limitRangeToGrid(range)], move)) : range;
  };
  /** Of a list of ranges, only some cells may have gone. Formulas that read from the first one need it where it is. */
  const partsAfter = (ranges: readonly Range[]): string[] | undefined => {
    const landed = own.flatMap((move) =>
      ranges.flatMap((range) => {
        const common = intersectRanges(limitRangeToGrid(range), rangeOf(move.srcPath));
        return common ? [rangeOf(carried([sheet, ...common], move))] : [];
      }),
    );
    const staying = subtractRanges(
      ranges,
      own.map(({ srcPath }) => rangeOf(srcPath)),
    );
    const [before, after] = [ranges, [...staying, ...landed]].map(boundingRange);
    const isInPlace = landed.length > 0 && before![0] === after![0] && before![1] === after![1];
    return isInPlace ? toSqref(uniteRanges([...staying, ...landed])) : undefined;
  };
  const placed = newSheet === sheet ? target : { ...target, path: target.path.with(1, newSheet).with(-1, 0) };
  const anchor = anchorOf(target);
  const [down, right] = anchor ? [0, 1].map((at) => rangeAfter(anchor)[at]! - anchor[at]!) : [0, 0];
  return mapContent(placed, (name, value, trail) => {
    if (anchor && typeof value === "number" && /\.(from|to)\.(row|col)$/.test(trail))
      return value + (trail.endsWith("row") ? down! : right!);
    if (isNoteData(value)) {
      const [row, col] = [value.row.v_, value.column.v_];
      const [nextRow, nextCol] = rangeAfter([row, col, row, col]);
      return nextRow === row && nextCol === col ? value : noteDataAt(value, nextRow, nextCol);
    }
    const ranges = rangesIn(name, value, trail);
    const next = ranges.map(rangeAfter);
    if (next.some((range, at) => range !== ranges[at]))
      return Array.isArray(value) ? toSqref(uniteRanges(next)) : toSqref(next).join(" ");
    return Array.isArray(value) ? (partsAfter(ranges) ?? value) : value;
  });
}

/** Puts the merged ranges of an instruction that says nothing else where cut cells take them. */
export function mergesOverCut(target: UpdateCells, moves: readonly Move[]): UpdateCells[] {
  const [sheet] = target.path;
  const lists = { mergedCellsToInsert: target.mergedCellsToInsert, mergedCellsToDelete: target.mergedCellsToDelete };
  const steps = new Map<number, Partial<Record<keyof typeof lists, { readonly ref: string }[]>>>();
  for (const [name, merges = []] of Object.entries(lists)) {
    for (const merge of merges) {
      const path: RangePath = [sheet, ...fromA1Text(merge.ref)!];
      const move = moves.find(({ srcPath }) => srcPath[0] === sheet && containsRange(rangeOf(srcPath), rangeOf(path)));
      const [to, ...range] = move ? carried(path, move) : path;
      const step = steps.get(to) ?? {};
      steps.set(to, step);
      (step[name as keyof typeof lists] ??= []).push(move ? { ref: toA1Text(range) } : merge);
    }
  }
  const { mergedCellsToInsert: _, mergedCellsToDelete: __, ...plain } = target;
  return [...steps].map(([to, step]) => ({ ...plain, path: [to, ...rangeOf(target.path)], ...step }));
}

/** Takes the merged ranges along that other users have made of cut cells. They stay where one would come to lie on others. */
export function* mergesAlong({ worksheet }: SpreadsheetModel, moves: readonly Move[]): Generator<EditInstruction> {
  const step = { t: SheetOp.UpdateCells, rows: [], sparse: true, sideEffect: true } as const;
  const mergesOn = (sheet: number) => worksheet[sheet]!.mergeCells.mergeCell.map(({ ref }) => ({ ref: ref! }));
  const isIn = ({ srcPath }: Move, { ref }: { ref: string }) => containsRange(rangeOf(srcPath), fromA1Text(ref)!);
  const found = moves.map((move) => ({ move, merges: mergesOn(move.srcPath[0]).filter((merge) => isIn(move, merge)) }));
  for (const { move, merges } of found) {
    const [sheet] = move.dstPath;
    const leaving = moves.filter(({ srcPath }) => srcPath[0] === sheet);
    const others = merges.length ? mergesOn(sheet).filter((merge) => !leaving.some((other) => isIn(other, merge))) : [];
    const taken = new RangeIndex(others.map((merge) => [fromA1Text(merge.ref)!, merge]));
    const landing = merges.map(({ ref }) => rangeOf(carried([move.srcPath[0], ...fromA1Text(ref)!], move)));
    if (landing.some((range) => taken.meets(range))) return;
  }
  for (const { move, merges } of found)
    if (merges.length) yield { ...step, path: move.srcPath, mergedCellsToDelete: merges };
  for (const { move, merges } of found)
    if (merges.length) yield* mergesOverCut({ ...step, path: move.srcPath, mergedCellsToInsert: merges }, [move]);
}

/** Whether a step only takes back what `mergesAlong` has done, which it does by itself on the way back. */
export function returnsMerges(step: EditInstruction): boolean {
  return (
    step.t === SheetOp.UpdateCells && !!step.sideEffect && !!(step.mergedCellsToInsert ?? step.mergedCellsToDelete)
  );
}

type Merges = readonly { readonly ref?: string }[];

/** The merged ranges of each sheet. */
export function mergesIn({ worksheet }: SpreadsheetModel): readonly Merges[] {
  return worksheet.map((sheet) => sheet?.mergeCells.mergeCell ?? []);
}

/** The merged ranges that a cut takes to their new place, without those that other users have taken apart `before` it. */
export function mergesLeft(step: UpdateCells, before: readonly Merges[], moves: readonly Move[]): UpdateCells {
  if (!step.mergedCellsToInsert || !moves.length) return step;
  const wayBack = moves.map(reversed);
  const isOn = new Map<number, ReadonlySet<string | undefined>>();
  const mergedCellsToInsert = step.mergedCellsToInsert.filter((merge) => {
    const [old] = mergesOverCut({ ...step, mergedCellsToInsert: [merge], mergedCellsToDelete: [] }, wayBack);
    const [[sheet], [{ ref }]] = [old!.path, old!.mergedCellsToInsert as [typeof merge]];
    if (!isOn.has(sheet)) isOn.set(sheet, new Set(before[sheet]?.map((known) => known.ref)));
    return ref === merge.ref || isOn.get(sheet)!.has(ref);
  });
  return { ...step, mergedCellsToInsert };
}

/** The cells that a bundle takes from their places, before it puts them elsewhere. */
export class EmptiedCells {
  readonly #sheets = new Map<number, CellStore>();
  readonly #paths: RangePath[] = [];

  /** `returned` are the cells that go back to where they were before other users' formulas followed them. */
  constructor(private readonly returned: readonly Move[] = []) {}

  on(sheet: number): CellStore {
    let cells = this.#sheets.get(sheet);
    if (!cells) this.#sheets.set(sheet, (cells = new CellStore()));
    return cells;
  }

  add(path: RangePath, cells: Cells): void {
    const [sheet, ...range] = limited(path);
    const emptied = this.on(sheet);
    this.#paths.push(path);
    emptied.clear(range);
    emptied.merge(looseCellsOf(cells.slice(range)));
  }

  /** Notes what an instruction that is about to run takes from its place. */
  note(draft: WorkbookDraft, step: EditInstruction): void {
    if (step.t !== SheetOp.UpdateCells || step.sparse || (cellsOf(step.rows).usedArea && !step.cutBack)) return;
    const cells = draft.model.worksheet[step.path[0]]?.sheetData;
    if (cells) this.add(step.path, cells);
  }

  /** The instruction that puts the cells in their new place, with all that other users have changed of them. */
  fit(draft: WorkbookDraft, cutting: Cutting, isRebased: boolean): UpdateCells {
    const { taken, movesLines: _, ...step } = cutting as Cutting & Partial<OfLines>;
    if (!isRebased) return step;
    const rows = looseCellsOf(cellsOf(step.rows));
    const follow = this.returned.length ? returning(this.returned) : undefined;
    for (const move of taken.moves) {
      const landing = intersectRanges(rangeOf(move.dstPath), rangeOf(limited(step.path)));
      if (!landing || !this.#has(move.srcPath)) continue;
      const [present, seen] = [this.on(move.srcPath[0]), cellsOf(taken.seen)].map((cells) =>
        movedCells(cells, move),
      ) as [CellStore, CellStore];
      const left = CellStore.fork(present);
      if (taken.isBack) moveCutFormulas(present, move, SheetNames.of(draft.model), follow);
      const take = (row: number, col: number) => {
        const own = rows.styleAt(row, col);
        const style = present.styleAt(row, col) === seen.styleAt(row, col) ? own : present.styleAt(row, col);
        if (!hasSameValue(present, seen, row, col) && !hasSameValue(left, seen, row, col))
          rows.copyCell(row, col, present);
        if (style !== rows.styleAt(row, col)) rows.setStyle(row, col, style);
      };
      for (const cells of [present, seen]) cells.walk(landing, take);
    }
    if (taken.followed && !step.cutOptions) moveCutFormulas(rows, taken.followed, SheetNames.of(draft.model));
    return { ...step, rows, ...(taken.isBack && { cameFrom: taken.moves }) };
  }

  #has([sheet, ...range]: RangePath): boolean {
    const emptied = this.#paths.filter((path) => path[0] === sheet).map(rangeOf);
    return subtractRanges([range], emptied).length === 0;
  }
}

export function carried(path: RangePath, move: Move): RangePath {
  return transformRangeForCut(path, move);
}

export function limited([sheet, ...range]: RangePath): RangePath {
  return [sheet, ...limitRangeToGrid(range)];
}

export function limitedMove({ srcPath, dstPath }: Move): Move {
  return { srcPath: limited(srcPath), dstPath: limited(dstPath) };
}
