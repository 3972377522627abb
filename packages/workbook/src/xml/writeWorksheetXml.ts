/*
 * Streams a worksheet part in which the rows are written straight from the cell store and the rest
 * comes from the root's tree. A first pass over rows and cells gathers row trees, sample trees and
 * prefixes to ignore, because the root element needs them before its rows are written. A second
 * pass writes the rows in ascending order, simple cells directly and the others as trees. Both
 * passes share one writer object, and the second relies on the row trees that the first has stored
 * there. Both yield regularly, so that a large sheet doesn't block the caller.
 */
import type { OOJSON, OoxmlTransformer, XmlWriter } from "@zorvy/ooxml-transformer";
import { MAX_ROWS, toA1Text } from "@zorvy/ranges";
import { stopCounter, type Task } from "@zorvy/utils";
import { CellStore } from "../cells/CellStore.ts";
import { isPlainText } from "../cells/cellEntry.ts";
import type { Cells, RowProperties } from "../model/Cells.ts";
import type { CellNode, FormulaNode } from "../model/PartNode.ts";
import { toRaw } from "../nodes/rawNodes.ts";
import { escapeAttribute, escapeText, hasOuterSpace } from "../nodes/xstring.ts";
import { BOLD_BY_FILTER, hasProgramCellFields, PROGRAM_CELL_FIELDS } from "./ownCellFields.ts";
import { toFileError, toFileFormula } from "./wrappedFormula.ts";
import { writePlainText } from "./writeSharedStringsXml.ts";

/**
 * Cells that are written between two pauses. That takes a millisecond, or twenty before the engine has optimised the
 * code. A row, and a cell that is converted to a tree, cost as much as several cells.
 */
const CELLS_PER_STEP = 500;
const COST_OF_TREE = 10;

/** The children of a worksheet that come before its cells. */
const HEAD = ["s:sheetPr", "s:dimension", "s:sheetViews", "s:sheetFormatPr", "s:cols"];

/** Generates a worksheet's part with these cells and the correct `dimension`, in steps of a few milliseconds. */
export function* writeWorksheetXml(
  root: OOJSON,
  cells: Cells,
  transformer: OoxmlTransformer,
): Generator<Uint8Array, void> {
  const writer = new SheetDataWriter(cells);
  // This must run to its end before `samples` and `ignorable` are used below. The empty chunks add
  // no bytes; they only hand control back to the caller.
  for (const _ of writer.collectSamples()) yield new Uint8Array();
  const ref = toA1Text(cells.usedArea ?? [0, 0, 0, 0]);
  // The list is a new array and the dimension a copy, so the caller's `root` stays unchanged here
  // and when `sheetData` is inserted. A root without a dimension doesn't get one.
  const children = (root.c_ ?? []).map((child) => (child.t_ === "s:dimension" ? { ...child, ref } : child));
  let parent = children.find(({ t_ }) => t_ === "s:sheetData");
  // The new element goes directly after the last child that belongs before the cells. With
  // `sheetPr`, `cols` and `pageMargins` that is index 1 + 1 = 2; without any such child, -1 + 1 =
  // 0 puts it first.
  if (!parent)
    children.splice(children.findLastIndex(({ t_ }) => HEAD.includes(t_)) + 1, 0, (parent = { t_: "s:sheetData" }));
  const whole: OOJSON = { ...root, c_: children };
  // Splitting an empty attribute gives one empty string, which the filter removes. The set keeps a
  // prefix from being listed twice if the root already names it.
  const ignorable = new Set([...String(root["mc:Ignorable"] ?? "").split(" "), ...writer.ignorable].filter(Boolean));
  if (ignorable.size > 0) whole["mc:Ignorable"] = [...ignorable].join(" ");
  // `parent` is the same object as the one in `children`, not a copy of it.
  yield* transformer.parseOOJSONDeferred(whole, { parent, samples: writer.samples, write: (xml) => writer.write(xml) });
}

/**
 * Holds what the two passes over one sheet share. `collectSamples` has to finish before `write`
 * starts, since a row whose properties aren't in `#rows` is written without them.
 */
class SheetDataWriter {
  /** Trees with all names that aren't in the schema's default namespace. */
  readonly samples: OOJSON[] = [];
  /** The namespace prefixes that other programs must ignore. */
  readonly ignorable = new Set<string>();
  /** By their properties, which many rows share. */
  readonly #rows = new Map<RowProperties, OOJSON>();

  constructor(private readonly cells: Cells) {}

  *collectSamples(): Task<void> {
    const { columns, rows } = CellStore.partsOf(this.cells);
    const counter = stopCounter(CELLS_PER_STEP / COST_OF_TREE);
    // Counting blocks as well as trees lets the loop pause even in long stretches where all
    // properties are already known. The limit is 500 / 10 = 50 counts.
    for (const { rests } of rows?.blocks ?? []) {
      for (const properties of rests!) {
        if (!properties || this.#rows.has(properties)) continue;
        // `c: []` comes after the spread and replaces any cells in the properties, so the tree
        // holds only the row's attributes and its other children.
        this.#rows.set(properties, toRaw("s:CT_Row", { ...properties, c: [] }, "s:row"));
        this.samples.push(this.#rows.get(properties)!);
        if (counter.incStopCounter()) yield;
      }
      if (counter.incStopCounter()) yield;
    }
    for (const { rests, formulas } of columns.flatMap((column) => column?.blocks ?? [])) {
      // Unsupported formulas are stored apart from the rest of their cells. Each is wrapped in a
      // minimal cell, so that the same checks and conversion work for it.
      const odd: CellNode[] = formulas?.filter((f) => f?.unsupported_).map((f) => ({ f })) ?? [];
      for (const cell of odd.concat(rests?.filter((rest) => rest !== undefined) ?? [])) {
        if (needsTree(cell)) this.samples.push(toTree(cell));
        if (hasProgramCellFields(cell)) this.ignorable.add("qix");
        if (counter.incStopCounter()) yield;
      }
      if (counter.incStopCounter()) yield;
    }
  }

  *write(xml: XmlWriter): Task<void> {
    const { cells } = this;
    // Each turn picks a range of whole rows from `first` to `last`, writes it and goes on behind
    // it. `last` starts at the end of the sheet and is only lowered when a step becomes too
    // expensive.
    for (let first = 0; first < MAX_ROWS; ) {
      // The rows of one step, each with the columns of its cells.
      const rows = new Map<number, number[]>();
      let last = MAX_ROWS - 1;
      let cost = 0;
      let current = -1;
      let cols: number[] = [];
      cells.walk([first, -1, last, -1], (row, col) => {
        if (row !== current) {
          // The limit is checked only at the start of a row, so a row is never divided. Rows of
          // eight cells cost 10 each: 50 of them reach 500, which isn't over the limit, so the
          // step ends after the 51st.
          if (cost > CELLS_PER_STEP) last = current;
          if (row > last) return true;
          rows.set((current = row), (cols = []));
          cost += 2;
        }
        cost++;
        // `push` returns a length, and a truthy result would end the walk; `void` turns it into
        // undefined.
        return void cols.push(col);
      });
      const bare: number[] = [];
      CellStore.partsOf(cells).rows?.walk(first, last, (row) => {
        // Rows with properties but no cells are limited too. With cells in rows 10 and 2000 and
        // bare rows between them, the 500th bare row is 510, so `last` becomes 510 and row 2000
        // waits for a later step.
        if (!rows.has(row) && bare.push(row) >= CELLS_PER_STEP) last = row;
        return row === last;
      });
      let trees = 0;
      // A typed array sorts by number, whereas a plain array would sort as text and put 10 before
      // 9.
      for (const row of Int32Array.from([...rows.keys(), ...bare]).sort()) {
        // Rows behind a lowered `last` are found again by the next step, so writing them now would
        // duplicate them.
        if (row > last) break;
        trees += this.#writeRow(xml, row, rows.get(row) ?? []);
        if (trees * COST_OF_TREE < CELLS_PER_STEP) continue;
        trees = 0;
        yield;
      }
      first = last + 1;
      yield;
    }
  }

  /** Returns how many cells were converted to trees. */
  #writeRow(xml: XmlWriter, row: number, cols: readonly number[]): number {
    const properties = this.cells.rowProperties(row);
    const tree = properties && this.#rows.get(properties);
    xml.open("s:row");
    xml.attribute("r", `${row + 1}`);
    // Rows with equal properties share the tree, so outdated spans are blanked in a copy.
    if (tree) xml.attributesOf(areWithin(cols, properties.spans) ? tree : { ...tree, spans: undefined });
    let trees = 0;
    for (const col of cols) {
      let cell = this.cells.cell(row, col)!;
      // Errors are converted first, so that the choice between tree and direct writing is made for
      // the cell as it will be written.
      if (cell.t === "e") cell = toFileError(cell);
      if (needsTree(cell)) {
        xml.tree(toTree(cell));
        trees++;
      } else writeCell(xml, cell);
    }
    for (const child of tree?.c_ ?? []) xml.tree(child);
    xml.close();
    return trees;
  }
}

/** Whether `spans`, which tells readers where the cells of a row are, is still correct. */
function areWithin(cols: readonly number[], spans: readonly string[] | undefined): boolean {
  // Spans count columns from one, `cols` from zero. For "1:3" and "5:8", columns 0 to 7 fit, since
  // 1 <= 0 + 1 and 7 < 8, but column 8 doesn't. Only the outer limits are compared.
  if (!spans?.length || cols.length === 0) return true;
  const last = spans.at(-1)!;
  return Number.parseInt(spans[0]!, 10) <= cols[0]! + 1 && cols.at(-1)! < Number(last.slice(last.indexOf(":") + 1));
}

/**
 * Decides in both passes which cells go through a tree, namely those with parts that `writeCell`
 * has no code for.
 */
function needsTree(cell: CellNode): boolean {
  const { f, v, is, extLst, unsupported_ } = cell;
  return (
    !!(f?.unsupported_ || v?.unsupported_ || extLst || unsupported_ || (is && !isPlainText(is))) ||
    hasProgramCellFields(cell)
  );
}

function toTree(cell: CellNode): OOJSON {
  const tree = toRaw("s:CT_Cell", { ...cell, f: cell.f && toFileFormula(cell, cell.f) }, "s:c");
  for (const field of PROGRAM_CELL_FIELDS) if (cell[field]) tree[`qix:${field}`] = escapeAttribute(cell[field]);
  if (cell.isBoldByFilter) tree[BOLD_BY_FILTER] = "1";
  return tree;
}

/**
 * Writes a cell without building a tree. Callers must have ruled out `needsTree`, which is why
 * `is.t` can be read unchecked below. Comparing with undefined keeps zeros, such as style 0.
 */
function writeCell(xml: XmlWriter, cell: CellNode): void {
  const { r, s, t, cm, vm, ph, f, v, is } = cell;
  xml.open("s:c");
  xml.attribute("r", r!);
  if (s !== undefined) xml.attribute("s", `${s}`);
  if (t !== undefined) xml.attribute("t", t);
  if (cm !== undefined) xml.attribute("cm", `${cm}`);
  if (vm !== undefined) xml.attribute("vm", `${vm}`);
  if (ph !== undefined) xml.attribute("ph", ph ? "1" : "0");
  if (f) writeFormula(xml, toFileFormula(cell, f));
  if (v) {
    // Without a type, or with "n" or "s", the value is a number or the index of a shared string
    // and needs no escaping. Other types, such as "str", are handled as text.
    const isText = t !== undefined && t !== "s" && t !== "n";
    xml.open("s:v");
    if (isText && hasOuterSpace(v.v_)) xml.attribute("xml:space", "preserve");
    xml.text(isText ? escapeText(v.v_) : v.v_);
    xml.close();
  }
  if (is) writePlainText(xml, "s:is", is.t!.v_);
  xml.close();
}

const FORMULA_ATTRIBUTES = ["t", "ref", "si", "aca", "ca", "bx", "dt2D", "dtr", "del1", "del2", "r1", "r2"] as const;

function writeFormula(xml: XmlWriter, formula: FormulaNode): void {
  xml.open("s:f");
  for (const name of FORMULA_ATTRIBUTES) {
    const value = formula[name];
    if (value !== undefined) xml.attribute(name, `${typeof value === "boolean" ? Number(value) : value}`);
  }
  xml.text(escapeText(formula.v_));
  xml.close();
}
