import {
  collectRelationshipIds,
  FileStructure,
  isPackageStub,
  type PackageSnapshot,
  RelationshipsFile,
} from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { fromA1Text, type Range, RangeIndex, toA1Text } from "@zorvy/ranges";
import { unescapeCharacters } from "./changesBetween.ts";

/** The tree of a part, with the targets of its relationships by id. */
interface Part {
  root: OOJSON;
  targets: Map<string, Part>;
}

/**
 * Returns problems that make other programs repair a workbook although it matches the schemas, each kind once. Reads
 * the element trees, so that errors in the model can't hide a problem.
 */
export function findPackageFaults(snapshot: PackageSnapshot): Set<string> {
  const structure = new FileStructure();
  structure.init(snapshot);
  const faults = new Set<string>();
  const parts = new Map<string, Part>();
  const partAt = (path: string) =>
    parts.get(path) ?? parts.set(path, { root: snapshot[path] as OOJSON, targets: new Map() }).get(path)!;
  for (const file of structure.iterate()) {
    if (file instanceof RelationshipsFile) {
      const isLost = file.children.some((link) => file.pathOf(link) && !file.targets.has(link.Id!));
      if (isLost) faults.add("a relationship leads nowhere");
      if (hasTwins(file.children.map(({ Id }) => Id))) faults.add("two relationships share an id");
    } else if (file.isReferencable() && !isPackageStub(snapshot[file.path]!)) {
      const { root, targets } = partAt(file.path);
      for (const [id, { path }] of file.relationships?.targets ?? []) targets.set(id, partAt(path));
      const named = new Set<string>();
      collectRelationshipIds(root, named);
      for (const { Id } of [{ Id: "" }, ...(file.relationships?.children ?? [])]) named.delete(Id!);
      if (named.size) faults.add(`${root.t_} names a relationship that it hasn't got`);
    }
  }
  for (const [fault, isFound] of workbookFaults(partAt(structure.mainFile.path))) if (isFound) faults.add(fault);
  return faults;
}

type Finding = [fault: string, isFound: boolean];

function* workbookFaults(workbook: Part): Generator<Finding> {
  const entries = within(workbook.root, "sheets/sheet");
  const sheets = entries.map((entry) => workbook.targets.get(String(entry["r:id"])));
  const names = within(workbook.root, "definedNames/definedName");
  yield ["two sheets share a name", hasTwins(entries.map(({ name }) => name))];
  yield ["two sheets share an id or a part", hasTwins(entries.map(({ sheetId }) => sheetId)) || hasTwins(sheets)];
  yield ["no sheet is visible", entries.every(({ state }) => state && state !== "visible")];
  yield ["a name occurs twice", hasTwins(names.map(({ name, localSheetId }) => `${name} ${localSheetId}`))];
  yield ["a name is of no sheet", isPast(names, "localSheetId", entries)];
  yield ["the active sheet is none", isPast(within(workbook.root, "bookViews/workbookView"), "activeTab", entries)];

  const [styles] = behind(workbook, "styleSheet");
  const formats = within(styles, "cellXfs/xf");
  for (const list of ["font", "fill", "border"]) {
    yield [`a ${list} is past its list`, isPast(formats, `${list}Id`, within(styles, `${list}s/${list}`))];
  }
  const tables = sheets.flatMap((sheet) => behind(sheet, "table"));
  yield ["two tables share an id", hasTwins(tables.map(({ id }) => id))];
  yield ["a table's name isn't its own", hasTwins([...tables.map((it) => it.displayName), ...namesOf(names)])];
  const caches = new Set(within(workbook.root, "pivotCaches/pivotCache").map(({ cacheId }) => cacheId));
  const pivots = sheets.flatMap((sheet) => behind(sheet, "pivotTableDefinition"));
  yield ["a pivot table has no cache", pivots.some(({ cacheId }) => !caches.has(cacheId))];

  const strings = within(behind(workbook, "sst")[0], "si");
  const formulas = new Set<string>();
  for (const [at, sheet] of sheets.entries()) {
    if (sheet?.root.t_ !== "s:worksheet") continue;
    const cells = within(sheet.root, "sheetData/row/c");
    for (const cell of cells) if (within(cell, "f").length) formulas.add(`${entries[at]!.sheetId} ${cell.r}`);
    yield* sheetFaults(sheet, cells, styles, strings);
    yield* tableFaults(sheet, cells, strings);
  }
  let sheetId: unknown;
  const chain = within(behind(workbook, "calcChain")[0], "c").map(({ i, r }) => `${(sheetId = i ?? sheetId)} ${r}`);
  yield ["the calculation chain names a cell without a formula", chain.some((cell) => !formulas.has(cell))];
  yield ["the calculation chain lacks a formula", chain.length > 0 && chain.length < formulas.size];
}

function* sheetFaults(sheet: Part, cells: OOJSON[], styles: OOJSON | undefined, strings: OOJSON[]): Generator<Finding> {
  const { root } = sheet;
  const formats = within(styles, "cellXfs/xf");
  const columns = within(root, "cols/col");
  const indexes = cells.flatMap((cell) => (cell.t === "s" ? within(cell, "v") : []));
  yield ["merged ranges overlap", overlap(rangesOf(within(root, "mergeCells/mergeCell")))];
  yield ["columns overlap", overlap(columns.map(({ min, max }) => [0, Number(min) - 1, 0, Number(max) - 1]))];
  yield ["a string is past its list", isPast(indexes, "v_", strings)];
  yield ["a cell's format is past its list", isPast([...cells, ...within(root, "sheetData/row")], "s", formats)];
  yield ["a column's format is past its list", isPast(columns, "style", formats)];
  const rules = within(root, "conditionalFormatting/cfRule");
  yield ["a rule's format is past its list", isPast(rules, "dxfId", within(styles, "dxfs/dxf"))];

  const formulas = cells.flatMap((cell) => within(cell, "f").map((f) => ({ ...f, cell: cell.r }) as OOJSON));
  const shared = formulas.filter(({ t }) => t === "shared");
  const firsts = new Set(shared.filter(({ v_ }) => v_).map(({ si }) => si));
  const arrays = formulas.filter(({ t }) => t === "array");
  yield ["a shared formula has no text", shared.some(({ si }) => !firsts.has(si))];
  yield ["an array begins elsewhere", arrays.some(({ ref, cell }) => String(ref).split(":")[0] !== cell)];
  yield ["arrays overlap", overlap(rangesOf(arrays))];

  const [comments] = behind(sheet, "comments");
  const notes = within(comments, "commentList/comment");
  yield ["a cell has two notes", hasTwins(notes.map(({ ref }) => ref))];
  yield ["a note's author is past its list", isPast(notes, "authorId", within(comments, "authors/author"))];
  yield ["notes have no drawing", notes.length > 0 && !within(root, "legacyDrawing").length];
}

function* tableFaults(sheet: Part, cells: OOJSON[], strings: OOJSON[]): Generator<Finding> {
  const tables = behind(sheet, "table");
  if (!tables.length) return;
  const areas = rangesOf(tables);
  const merges = new RangeIndex(rangesOf(within(sheet.root, "mergeCells/mergeCell")).map((range) => [range, range]));
  yield ["tables overlap", overlap(areas)];
  yield ["a table has merged cells", areas.some((area) => merges.intersects(area))];
  const byAddress = new Map(cells.map((cell) => [cell.r, cell]));
  for (const table of tables) {
    const [top, left, bottom, right] = rangesOf([table])[0]!;
    const names = within(table, "tableColumns/tableColumn").map(({ name }) => unescapeCharacters(String(name)));
    const headers = names.map((_, at) => textOf(byAddress.get(toA1Text([top, left + at, top, left + at])), strings));
    const hasHeader = table.headerRowCount !== "0";
    yield ["a table is not as wide as its columns", names.length !== right - left + 1];
    yield ["a table has no rows", bottom - top + 1 <= Number(hasHeader) + Number(table.totalsRowCount ?? 0)];
    yield ["two columns of a table share a name", hasTwins(names)];
    yield ["a table's columns differ from its header cells", hasHeader && names.some((it, at) => it !== headers[at])];
  }
}

/** Returns the text of a cell, or `undefined` if it contains none. */
function textOf(cell: OOJSON | undefined, strings: OOJSON[]): string | undefined {
  const value = within(cell, "v")[0]?.v_;
  const item = cell?.t === "s" ? strings[Number(value)] : within(cell, "is")[0];
  if (!item) return cell?.t === "str" ? value : undefined;
  return unescapeCharacters([...within(item, "t"), ...within(item, "r/t")].map(({ v_ }) => v_ ?? "").join(""));
}

/** Returns the elements at a path of names. */
function within(element: OOJSON | undefined, path: string): OOJSON[] {
  const step = (parents: OOJSON[], name: string) =>
    parents.flatMap(({ c_: children = [] }) => children.filter(({ t_ }) => t_ === name));
  return path.split("/").reduce((found, name) => step(found, `s:${name}`), element ? [element] : []);
}

/** Returns the root elements of a kind among the targets of a part. */
function behind(part: Part | undefined, name: string): OOJSON[] {
  return Array.from(part?.targets.values() ?? [], ({ root }) => root).filter(({ t_ }) => t_ === `s:${name}`);
}

function namesOf(definedNames: OOJSON[]): string[] {
  return [...new Set(definedNames.map(({ name }) => String(name).toLowerCase()))];
}

function rangesOf(elements: OOJSON[]): Range[] {
  return elements.map(({ ref }) => fromA1Text(String(ref))).filter((range) => !!range);
}

function overlap(ranges: Range[]): boolean {
  const index = new RangeIndex(ranges.map((range) => [range, range]));
  return ranges.some((range) => index.search(range).length > 1);
}

/** Whether an element refers to an item after the end of a list. Index 0 is always valid, even for an empty list. */
function isPast(elements: OOJSON[], attribute: string, list: unknown[]): boolean {
  return elements.some((element) => Number(element[attribute] ?? 0) >= Math.max(list.length, 1));
}

/** Whether a list contains duplicates. Ignores case. */
function hasTwins(values: unknown[]): boolean {
  return new Set(values.map((value) => (typeof value === "string" ? value.toLowerCase() : value))).size < values.length;
}
