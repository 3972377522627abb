import { getLocale } from "@zorvy/i18n";
import type { CellPath, RangePath } from "@zorvy/ranges";
import { cellFormatOf, localFormatCode, rangesOfReference, styleAt } from "@zorvy/sheet-operations";
import { isEqual, stopCounter, type Task } from "@zorvy/utils";
import { type ModelPath, type PartNode, type SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import { areCellsUnchanged, areHiddenLinesUnchanged } from "./areCellsUnchanged.ts";
import { joinCellTexts, seriesValueAt, visibleCells } from "./readSeriesValues.ts";

/** The kinds of references, and the field in which each caches the values of its cells. */
const CACHES = { numRef: "numCache", strRef: "strCache", multiLvlStrRef: "multiLvlStrCache" } as const;
const KINDS = Object.keys(CACHES) as Kind[];

type Kind = keyof typeof CACHES;
type AnyNode = Readonly<Record<string, any>>;
type Point = PartNode<"c:CT_NumVal">;

/** A reference to cells in a chart. */
interface Reference {
  /** The path of the parent node, whose name tells the purpose of the reference. */
  readonly path: ModelPath;
  readonly kind: Kind;
  readonly formula: string;
  readonly cache?: object;
  /** The sheet of the chart. */
  readonly sheet: number;
  /** Whether the chart shows the values of hidden cells. */
  readonly includeHidden: boolean;
  /** For categories: the reference of their values. */
  readonly values?: string;
}

/** The new cache of a reference. The values of the cells decide about its kind. */
interface ChartCache {
  readonly kind: Kind;
  readonly cache: object;
  /** Only for numbers. */
  readonly formatCode?: string;
}

/** Number of cells that are read in a few milliseconds. */
const LONG_RANGE = 1000;

/**
 * Updates the cached values in all charts, for programs that read the file without calculating it. References whose
 * cells have the same values as in the `opened` workbook keep their caches, and so do references to other files.
 */
export function* refreshChartCaches(model: SpreadsheetModel, opened: SpreadsheetModel): Task<SpreadsheetModel> {
  const draft = new WorkbookDraft(model);
  const references = findReferences(model);
  const origins = references.length ? findReferences(opened).filter(({ cache }) => cache) : [];
  const byCache = new Map(origins.map((origin) => [origin.cache, origin]));
  for (const reference of references) {
    const { cache, formula, path } = reference;
    // Undoing a deletion restores an equal cache, but not the same object.
    const isBackAs = (other: Reference) => other.formula === formula && isEqual(other.cache, cache);
    const origin = cache && (byCache.get(cache) ?? origins.find(isBackAs));
    if (origin && readsSame(opened, origin, model, reference)) continue;
    const memory = yield* buildCache(model, reference);
    if (!memory || (origin && isEqual(memory, yield* buildCache(opened, origin)))) continue;
    const holder = draft.writable(path)!;
    const { [CACHES[reference.kind]]: _, ...rest } = holder[reference.kind];
    delete holder[reference.kind];
    holder[memory.kind] = { ...rest, [CACHES[memory.kind]]: memory.cache };
    if (memory.formatCode) writeAxisFormat(draft, path, memory.formatCode);
  }
  return draft.finish();
}

/**
 * An axis can use the number format of the cells of its first series. The format is also stored in the axis, for
 * programs that don't read it from the cells.
 */
function writeAxisFormat(draft: WorkbookDraft, path: ModelPath, formatCode: string): void {
  const [group, series, purpose] = [path.slice(0, -3), Number(path.at(-2)), path.at(-1)];
  const axis = { xVal: 0, val: 1, yVal: 1 }[`${purpose}`];
  if (series !== 0 || axis === undefined) return;
  const id = draft.writable(group)?.axId?.[axis]?.val;
  const plotArea = group.slice(0, -2);
  const at = (draft.writable(plotArea)?.valAx ?? []).findIndex((own: AnyNode) => own.axId?.val === id);
  const format = at < 0 ? undefined : draft.writable([...plotArea, "valAx", at, "numFmt"]);
  if (format?.sourceLinked) format.formatCode = formatCode;
}

function findReferences({ worksheet, workbook }: SpreadsheetModel): Reference[] {
  return [
    ...worksheet.flatMap((own, sheet) =>
      referencesOfDrawing(own?.drawing.wsDr, ["worksheet", sheet, "drawing", "wsDr"], sheet),
    ),
    ...workbook.sheets.sheet.flatMap(({ chartsheet }, sheet) => {
      const path = ["workbook", "sheets", "sheet", sheet, "chartsheet", "drawing", "wsDr"];
      return referencesOfDrawing(chartsheet?.drawing?.wsDr, path, sheet);
    }),
  ];
}

/** Charts are in graphic frames, which can be in groups. */
function referencesOfDrawing(node: AnyNode | undefined, path: ModelPath, sheet: number): Reference[] {
  if (!node) return [];
  const { chartSpace } = node.graphic?.graphicData ?? {};
  if (chartSpace) {
    const includeHidden = chartSpace.chart?.plotVisOnly?.val === false;
    return referencesIn(chartSpace, [...path, "graphic", "graphicData", "chartSpace"], { sheet, includeHidden });
  }
  return [
    ...["graphicFrame", "grpSp"].flatMap((field) => referencesOfDrawing(node[field], [...path, field], sheet)),
    ...["anchors", "objects"].flatMap((field) =>
      (node[field] ?? []).flatMap((held: AnyNode, at: number) =>
        referencesOfDrawing(held, [...path, field, at], sheet),
      ),
    ),
  ];
}

function referencesIn(
  node: AnyNode,
  path: ModelPath,
  chart: Pick<Reference, "sheet" | "includeHidden" | "values">,
): Reference[] {
  const kind = KINDS.find((name) => node[name]);
  if (kind) {
    return [{ ...chart, path, kind, formula: node[kind].f?.v_ ?? "", cache: node[kind][CACHES[kind]] }];
  }
  const values = (node.val ?? node.yVal)?.numRef?.f?.v_;
  return Object.entries(node).flatMap(([field, held]) => {
    if (typeof held !== "object" || !held || field.endsWith("_")) return [];
    return referencesIn(held, [...path, field], isLabelField(field) ? { ...chart, values } : chart);
  });
}

function isLabelField(field: string | number | undefined): boolean {
  return field === "cat" || field === "xVal";
}

/**
 * A cheap check that a reference reads the same, unchanged cells as in the opened workbook. `false` is inconclusive:
 * cells that have moved may hold the same values.
 */
function readsSame(
  opened: SpreadsheetModel,
  origin: Reference,
  model: SpreadsheetModel,
  reference: Reference,
): boolean {
  const [before, after] = [pathsOf(opened, origin), pathsOf(model, reference)];
  const valuePaths = pathsOf(model, reference, reference.values) ?? [];
  return (
    origin.includeHidden === reference.includeHidden &&
    isEqual(before, after) &&
    isEqual(pathsOf(opened, origin, origin.values) ?? [], valuePaths) &&
    areCellsUnchanged(opened, model, after ?? []) &&
    valuePaths.every(([sheet]) => areHiddenLinesUnchanged(opened.worksheet[sheet], model.worksheet[sheet]))
  );
}

/** Returns `undefined` if the cells can't be found, and an empty array if they are deleted. */
function pathsOf(model: SpreadsheetModel, { formula, sheet }: Reference, text = formula): RangePath[] | undefined {
  return text.includes("#REF!") ? [] : rangesOfReference(model, text, sheet)?.slice();
}

function* buildCache(model: SpreadsheetModel, reference: Reference): Task<ChartCache | undefined> {
  const paths = pathsOf(model, reference);
  if (!paths) return undefined;
  const { path, values, includeHidden } = reference;
  const purpose = path.at(-1);
  // Names and categories are also read from hidden cells, but not the categories of hidden values.
  const isForValues = purpose !== "tx" && !isLabelField(purpose);
  const valuePaths = values && !includeHidden ? (pathsOf(model, reference, values) ?? []) : [];
  const shown = yield* linesOf(model, valuePaths, false);
  const all = yield* linesOf(model, paths, !isForValues || includeHidden);
  const lines = all.filter((line, place) => line.length && shown[place]?.length !== 0);
  const kind = kindFor(model, reference, lines);
  const ptCount = { val: lines.length };
  if (kind === "numRef") {
    const codes = new Map<number, string>();
    const codeOf = ([cell]: readonly CellPath[]) => {
      const [sheet, row, col] = cell!;
      const style = styleAt(model.worksheet[sheet]!, row, col);
      if (!codes.has(style)) codes.set(style, localFormatCode(cellFormatOf(model.styleSheet, style), getLocale()));
      return codes.get(style)!;
    };
    const formatCode = lines[0] ? codeOf(lines[0]) : "General";
    const pt = yield* pointsOf(lines, (line) => {
      const value = seriesValueAt(model, line[0]!, null);
      const code = codeOf(line);
      return value !== null && { v: { v_: `${value ?? 0}` }, ...(code !== formatCode && { formatCode: code }) };
    });
    return { kind, cache: { formatCode: { v_: formatCode }, ptCount, pt }, formatCode };
  }
  const textsOf = (cellsOf: (line: readonly CellPath[]) => readonly CellPath[]) =>
    pointsOf(lines, (line) => {
      const text = joinCellTexts(model, cellsOf(line));
      return !!text && { v: { v_: text } };
    });
  if (kind === "strRef") return { kind, cache: { ptCount, pt: yield* textsOf((line) => line) } };
  // The level next to the values comes first.
  const lvl: object[] = [];
  for (let level = (lines[0]?.length ?? 0) - 1; level >= 0; level--) {
    lvl.push({ pt: yield* textsOf((line) => line.slice(level, level + 1)) });
  }
  return { kind, cache: { ptCount, lvl } };
}

/** Returns the cells of each point of the ranges. */
function* linesOf(
  model: SpreadsheetModel,
  paths: readonly RangePath[],
  includeHidden: boolean,
): Task<(readonly CellPath[])[]> {
  const counter = stopCounter(LONG_RANGE);
  const lines: (readonly CellPath[])[] = [];
  for (const path of paths) {
    for (const line of visibleCells(model, path, includeHidden)) {
      lines.push(line);
      if (counter.incStopCounter()) yield;
    }
  }
  return lines;
}

/** Categories are cached as numbers or strings, depending on their cells. Other references keep their kind. */
function kindFor(model: SpreadsheetModel, { kind, path }: Reference, lines: readonly (readonly CellPath[])[]): Kind {
  const purpose = path.at(-1);
  if (kind === "multiLvlStrRef" || !isLabelField(purpose) || (kind === "strRef" && purpose === "cat")) return kind;
  return lines.every(([cell]) => seriesValueAt(model, cell!, null) !== undefined) ? "numRef" : "strRef";
}

/** Returns the cached points. Empty cells have none. */
function* pointsOf(
  lines: readonly (readonly CellPath[])[],
  read: (line: readonly CellPath[]) => Point | false,
): Task<Point[]> {
  const counter = stopCounter(LONG_RANGE);
  const points: Point[] = [];
  for (const [idx, line] of lines.entries()) {
    const point = read(line);
    if (point) points.push({ idx, ...point });
    if (counter.incStopCounter()) yield;
  }
  return points;
}
