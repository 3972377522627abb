import { CellKind } from "../model/Cells.ts";
import type { CellNode, FormulaNode, RichTextNode } from "../model/PartNode.ts";
import { type SharedString, textOfRichText } from "../model/sharedStrings.ts";

/** The stored data of a cell. */
export interface CellEntry {
  /** The kind and format of the cell, combined in a number that is never 0. */
  readonly tag: number;
  readonly number: number;
  readonly text: string | undefined;
  readonly formula: FormulaNode | undefined;
  /** Fields that only few cells have. */
  readonly rest: object | undefined;
}

// A tag consists of four bits for the kind, one bit for an explicit type that equals the default, and the format index
// plus one.
const KIND = 0b1111;
const SAYS_NUMBER = 0b10000;
const STYLE_SHIFT = 5;
const MAX_STYLE = 2 ** 26 - 2;

const NO_ITEMS: readonly never[] = Object.freeze([]);

export function kindOfTag(tag: number): CellKind {
  return tag & KIND;
}

export function styleOfTag(tag: number): number | undefined {
  return tag >>> STYLE_SHIFT === 0 ? undefined : (tag >>> STYLE_SHIFT) - 1;
}

/** An invalid format index is treated as missing. */
export function replaceStyleOfTag(tag: number, style: number | undefined): number {
  const isIndex = style !== undefined && style >= 0 && style <= MAX_STYLE;
  return (tag & (KIND | SAYS_NUMBER)) | (isIndex ? (style + 1) << STYLE_SHIFT : 0);
}

/**
 * Converts a cell to an entry. Everything that can't be restored from its kind, number and text is stored in
 * `rest`.
 */
export function toEntry(cell: CellNode): CellEntry {
  const { t: type, v, is } = cell;
  let rest: Record<string, unknown> | undefined;
  for (const name in cell) {
    if (name === "r" || name === "s" || name === "t" || name === "v" || name === "f" || name === "is") continue;
    const value = cell[name as keyof CellNode];
    if (value !== undefined && name !== "t_" && name !== "_id") (rest ??= {})[name] = value;
  }
  const value = v?.v_;
  const read = Number(value);
  const kind = kindOfValue(type, value, read, is);
  let number = 0;
  let text: string | undefined;
  if (kind === CellKind.Number || kind === CellKind.SharedString) number = read;
  else if (kind === CellKind.Boolean) number = /^\s*(1|true)\s*$/i.test(value!) ? 1 : 0;
  else if (kind === CellKind.InlineString) text = is ? textOfRichText(is) : value;
  else if (kind !== CellKind.Blank) text = value;
  else if (type !== undefined && type !== "n") (rest ??= {}).t = type;
  if (v && (kind === CellKind.Blank || kind === CellKind.InlineString || v.unsupported_)) (rest ??= {}).v = v;
  if (is && (v || kind !== CellKind.InlineString || !isPlainText(is))) (rest ??= {}).is = is;
  const saysNumber = type === "n" && kind !== CellKind.Text;
  return { tag: replaceStyleOfTag(kind | (saysNumber ? SAYS_NUMBER : 0), cell.s), number, text, formula: cell.f, rest };
}

function kindOfValue(
  type: string | undefined,
  value: string | undefined,
  number: number,
  is: RichTextNode | undefined,
): CellKind {
  if (type === "inlineStr") return is || value ? CellKind.InlineString : CellKind.Blank;
  if (type === "str" && value !== undefined) return CellKind.Text;
  if (!value || (value.charCodeAt(0) <= 32 && value.trim() === "")) return CellKind.Blank;
  switch (type) {
    case undefined:
    case "n":
      return Number.isFinite(number) ? CellKind.Number : CellKind.Text;
    case "s":
      return Number.isInteger(number) ? CellKind.SharedString : CellKind.Blank;
    case "b":
      return CellKind.Boolean;
    case "e":
      return CellKind.Error;
    default:
      return type === "d" ? CellKind.Date : CellKind.Blank;
  }
}

/** Returns the `is` field of a cell with this text. */
export function toInlineString(text: SharedString): RichTextNode {
  return typeof text === "string" ? { t: { v_: text }, r: NO_ITEMS, rPh: NO_ITEMS } : text;
}

/** Whether an inline string consists only of its text. */
export function isPlainText(is: RichTextNode): boolean {
  const { t, r, rPh, phoneticPr, unsupported_ } = is;
  return !!t && !t.unsupported_ && !r?.length && !rPh?.length && !phoneticPr && !unsupported_;
}

const TYPES: { readonly [Kind in CellKind]?: string } = {
  [CellKind.Boolean]: "b",
  [CellKind.SharedString]: "s",
  [CellKind.Text]: "str",
  [CellKind.InlineString]: "inlineStr",
  [CellKind.Error]: "e",
  [CellKind.Date]: "d",
};

/** Converts an entry back to a cell with this address. */
export function toCell(address: string, { tag, number, text, formula, rest }: CellEntry): CellNode {
  const cell: { -readonly [Field in keyof CellNode]: CellNode[Field] } = { r: address };
  const kind = kindOfTag(tag);
  const style = styleOfTag(tag);
  const type = tag & SAYS_NUMBER ? "n" : TYPES[kind];
  if (style !== undefined) cell.s = style;
  if (type) cell.t = type;
  if (formula) cell.f = formula;
  if (kind === CellKind.InlineString) {
    if (!rest || !("v" in rest)) cell.is = toInlineString(text!);
  } else if (kind !== CellKind.Blank) cell.v = { v_: text ?? (Object.is(number, -0) ? "-0" : String(number)) };
  return rest ? Object.assign(cell, rest) : cell;
}
