import { type ContentReader, type OOJSON, type OoxmlTransformer, XmlSyntaxError } from "@zorvy/ooxml-transformer";
import { MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { CellStore } from "../cells/CellStore.ts";
import { toInlineString } from "../cells/cellEntry.ts";
import type { CellNode, FormulaNode, NodeTypeName, PartNode } from "../model/PartNode.ts";
import { fromRaw } from "../nodes/rawNodes.ts";
import { unescapeText } from "../nodes/xstring.ts";
import { BOLD_BY_FILTER, PROGRAM_CELL_FIELDS } from "./ownCellFields.ts";
import { hasOnlySpaceAttribute, RichTextReader } from "./RichTextReader.ts";
import { fromFileFormula, showsTypedFormula } from "./wrappedFormula.ts";

/**
 * Parses a worksheet's part. `sheetData` is empty in its root. Throws for the same errors as `parseXML`, and for cells
 * outside the sheet.
 */
export function readWorksheetXml(text: string, transformer: OoxmlTransformer): { root: OOJSON; cells: CellStore } {
  const reader = new SheetDataReader();
  return { root: transformer.parseXMLWith(text, reader), cells: reader.finish() };
}

type Writable<Node> = { -readonly [Field in keyof Node]: Node[Field] };

enum Inside {
  SheetData,
  Row,
  Cell,
  Value,
  Formula,
  InlineString,
  InlineText,
}

class SheetDataReader implements ContentReader {
  readonly parent = "s:sheetData";
  readonly #cells = new CellStore();
  /** The highest position so far, counted row by row. Cells after it can't have the same address as an earlier one. */
  #furthest = -1;
  /** Cells with content whose address was used again by a later cell, by row. */
  readonly #displaced = new Map<number, CellNode[]>();
  #inside = Inside.SheetData;
  #row = -1;
  #col = -1;
  #hasRowNumber = false;
  /** The row in the cell's address, which differs from the containing row in some invalid files. */
  #rowOfCell = 0;
  #cell: Writable<CellNode> = {};
  #formula: Writable<FormulaNode> = { v_: "" };
  readonly #inlineString = new RichTextReader();
  readonly #restOfRow = new RestReader("s:CT_Row", "s:row");
  readonly #restOfCell = new RestReader("s:CT_Cell", "s:c");
  readonly #restOfFormula = new RestReader("s:CT_CellFormula", "s:f");

  start(name: string, keys: readonly string[], values: readonly string[], count: number): boolean {
    const inside = this.#inside;
    if (inside === Inside.Row && name === "s:c") this.#startCell(keys, values, count);
    else if (inside === Inside.Cell && name === "s:v" && hasOnlySpaceAttribute(keys, count))
      this.#inside = Inside.Value;
    else if (inside === Inside.Cell && name === "s:f") this.#startFormula(keys, values, count);
    else if (inside === Inside.Cell && name === "s:is") this.#inside = Inside.InlineString;
    else if (inside === Inside.InlineString && this.#inlineString.takes(name, keys, count))
      this.#inside = Inside.InlineText;
    else if (inside === Inside.SheetData && name === "s:row") this.#startRow(keys, values, count);
    return this.#inside !== inside;
  }

  tree(element: OOJSON): void {
    if (this.#inside >= Inside.InlineString) this.#inlineString.add(element);
    else (this.#inside === Inside.Row ? this.#restOfRow : this.#restOfCell).addChild(element);
  }

  end(text: string): void {
    const inside = this.#inside;
    this.#inside = Inside.Cell;
    if (inside === Inside.Value) this.#cell.v = { v_: unescapeText(text) };
    else if (inside === Inside.Cell) this.#endCell();
    else if (inside === Inside.Row) this.#endRow();
    else if (inside === Inside.Formula) {
      this.#formula.v_ = unescapeText(text);
      this.#cell.f = fromFileFormula(this.#formula);
    } else if (inside === Inside.InlineString) this.#cell.is = toInlineString(this.#inlineString.finish());
    else {
      this.#inlineString.setText(text);
      this.#inside = Inside.InlineString;
    }
  }

  /**
   * Moves displaced cells to the right of all others in their row, where they are visible and hardly affect any
   * formula.
   */
  finish(): CellStore {
    const firstFree = (this.#cells.usedArea?.[3] ?? -1) + 1;
    for (const [row, cells] of this.#displaced) {
      for (const [at, { f, ...cell }] of cells.entries()) {
        assertOnSheet(row, firstFree + at);
        // Without the range that the formula fills or shares.
        this.#cells.setCell(row, firstFree + at, f?.v_ && f.t !== "dataTable" ? { ...cell, f: { v_: f.v_ } } : cell);
      }
    }
    return this.#cells;
  }

  #startRow(keys: readonly string[], values: readonly string[], count: number): void {
    let number = 0;
    for (let at = 0; at < count; at++) {
      if (keys[at] === "r") number = Math.floor(Number(values[at]));
      else this.#restOfRow.addAttribute(keys[at]!, values[at]!);
    }
    this.#hasRowNumber = number > 0;
    this.#row = number > 0 ? number - 1 : this.#row + 1;
    this.#col = -1;
    this.#inside = Inside.Row;
  }

  #endRow(): void {
    const properties = this.#restOfRow.finish();
    // Empty rows are also written back.
    if (this.#row < MAX_ROWS && (properties || this.#col < 0))
      this.#cells.setRowProperties(this.#row, properties ?? {});
    this.#inside = Inside.SheetData;
  }

  #startCell(keys: readonly string[], values: readonly string[], count: number): void {
    const cell: Writable<CellNode> = { s: undefined, t: undefined, f: undefined, v: undefined, is: undefined };
    this.#rowOfCell = this.#row;
    this.#col++;
    for (let at = 0; at < count; at++) {
      const key = keys[at]!;
      const value = values[at]!;
      if (key === "r") this.#readAddress(value);
      else if (key === "s") cell.s = Number(value);
      else if (key === "t") cell.t = value;
      else if (key === BOLD_BY_FILTER) cell.isBoldByFilter = value === "1";
      else {
        const own = PROGRAM_CELL_FIELDS.find((field) => key === `qix:${field}`);
        if (own) cell[own] = unescapeText(value);
        else this.#restOfCell.addAttribute(key, value);
      }
    }
    this.#cell = cell;
    this.#inside = Inside.Cell;
  }

  /** Parses the address of a cell. An invalid one is ignored, and one with row 0 only sets the column. */
  #readAddress(address: string): void {
    let [row, col] = [0, 0];
    for (let at = 0; at < address.length; at++) {
      const code = address.charCodeAt(at);
      if (code >= 48 && code <= 57) row = row * 10 + code - 48;
      else if (row === 0 && (code | 32) >= 97 && (code | 32) <= 122) col = col * 26 + (code & 31);
      else if (code !== 36) return;
    }
    if (col === 0 || (row === 0 && !address.endsWith("0"))) return;
    this.#col = col - 1;
    if (row === 0) return;
    this.#rowOfCell = row - 1;
    if (!this.#hasRowNumber) this.#row = row - 1;
  }

  #endCell(): void {
    assertOnSheet(this.#rowOfCell, this.#col);
    if (this.#cell.t === "str" && showsTypedFormula(this.#cell)) this.#cell.t = "e";
    const rest = this.#restOfCell.finish();
    this.#put(this.#rowOfCell, this.#col, rest ? { ...this.#cell, ...rest } : this.#cell);
    this.#inside = Inside.Row;
  }

  /**
   * If two cells have the same address, the later one replaces the earlier one, as in other programs, unless only the
   * earlier one has content.
   */
  #put(row: number, col: number, cell: CellNode): void {
    const place = row * MAX_COLUMNS + col;
    const earlier = place > this.#furthest ? undefined : this.#cells.cell(row, col);
    this.#furthest = Math.max(this.#furthest, place);
    if (earlier && hasContent(earlier)) {
      if (!hasContent(cell)) return;
      if (!this.#displaced.has(row)) this.#displaced.set(row, []);
      this.#displaced.get(row)!.push(earlier);
    }
    this.#cells.setCell(row, col, cell);
  }

  #startFormula(keys: readonly string[], values: readonly string[], count: number): void {
    const formula: Writable<FormulaNode> = { v_: "" };
    for (let at = 0; at < count; at++) {
      const key = keys[at]!;
      const value = values[at]!;
      if (key === "t" || key === "ref") formula[key] = value;
      else if (key === "si" && /^\d+$/.test(value)) formula.si = Number(value);
      else this.#restOfFormula.addAttribute(key, value);
    }
    this.#formula = Object.assign(formula, this.#restOfFormula.finish());
    this.#inside = Inside.Formula;
  }
}

function assertOnSheet(row: number, col: number): void {
  if (row >= MAX_ROWS || col >= MAX_COLUMNS) throw new XmlSyntaxError("A cell lies outside the sheet");
}

function hasContent({ v, f, is }: CellNode): boolean {
  return Boolean(v?.v_ || f || is);
}

/**
 * Reads the less common attributes and children of rows, cells or formulas. If many have the same ones, they are parsed
 * once and shared.
 */
class RestReader<Name extends NodeTypeName> {
  readonly #known = new Map<string, Partial<PartNode<Name>>>();
  /** Names and values alternately, each followed by a character that XML can't contain. */
  #attributes = "";
  #children: OOJSON[] | undefined;

  constructor(
    private readonly type: Name,
    private readonly tag: string,
  ) {}

  addAttribute(key: string, value: string): void {
    this.#attributes += `${key}\0${value}\0`;
  }

  addChild(child: OOJSON): void {
    (this.#children ??= []).push(child);
  }

  /** Returns the fields of everything added since the last call, or `undefined`. */
  finish(): Partial<PartNode<Name>> | undefined {
    const attributes = this.#attributes;
    const children = this.#children;
    if (attributes === "" && !children) return undefined;
    this.#attributes = "";
    this.#children = undefined;
    if (children) return this.#read(attributes, children);
    if (!this.#known.has(attributes)) this.#known.set(attributes, this.#read(attributes, []));
    return this.#known.get(attributes);
  }

  #read(attributes: string, children: OOJSON[]): Partial<PartNode<Name>> {
    const raw: OOJSON = { t_: this.tag, c_: children };
    for (const [, key, value] of attributes.matchAll(/([^\0]+)\0([^\0]*)\0/g)) raw[key!] = value;
    const { c, v_, ...fields } = fromRaw(this.type, raw) as Record<string, unknown>;
    return fields as Partial<PartNode<Name>>;
  }
}
