import { isCellEnd, parseAddressEnd } from "./address.ts";

/** The location of a reference. Without any of these fields, it is on the sheet of its formula. */
export interface SheetPrefix {
  /** Another file, as written before the sheet: "[1]", or a folder and "[Plan.xlsx]". */
  readonly workbook?: string | undefined;
  /** The name of the sheet, without quotes. */
  readonly reference?: string | undefined;
  /** The last sheet of `Jan:Mar!A1`, or the one after the colon of `Jan!A1:Jan!B2`. */
  readonly reference2?: string | undefined;
}

/** The characters that a name may contain after the first one, for use in a regular expression. */
export const NAME_CHARACTERS = String.raw`\w.\\?\u00a1-\uffff`;

const SHEET = `'(?:[^']|'')+'|[${NAME_CHARACTERS}]+`;
const PREFIX = new RegExp(String.raw`(\[[^[\]]+\])?(?:(${SHEET})(?::(${SHEET}))?)?!`, "y");

/** Parses the workbook, the sheets and the "!" that begin at `start`. */
export function readSheetPrefix(text: string, start: number): (SheetPrefix & { readonly end: number }) | undefined {
  PREFIX.lastIndex = start;
  const match = PREFIX.exec(text);
  if (!match) return undefined;
  const [, book, first = "", last] = match;
  // In `A1:Data!B2`, the first part is a cell.
  if (last && !book && isCellName(first)) return undefined;
  // Quotes surround the whole prefix. Names of sheets contain neither brackets nor colons.
  const whole = (book ?? "") + unquote(first) + (last ? `:${unquote(last)}` : "");
  const sheetsStart = whole.lastIndexOf("]") + 1;
  const [reference, reference2] = whole.slice(sheetsStart).split(":");
  const workbook = whole.slice(0, sheetsStart) || undefined;
  return { workbook, reference: reference || undefined, reference2, end: PREFIX.lastIndex };
}

/** Returns the text of a prefix with its "!", or an empty string for the formula's own sheet. */
export function sheetPrefixText({ workbook = "", reference, reference2 }: SheetPrefix): string {
  if (reference === undefined) return workbook && `${workbook}!`;
  const sheets = reference2 === undefined ? [reference] : [reference, reference2];
  const text = workbook + sheets.join(":");
  return `${sheets.some(needsQuotes) || !/^(\[\d+\])?$/.test(workbook) ? quote(text) : text}!`;
}

/** Returns a sheet's name as written before "!": in quotes if it would be ambiguous. */
export function quoteSheetName(name: string): string {
  return needsQuotes(name) ? quote(name) : name;
}

/** Whether two names of sheets, tables, columns or defined names are equal. Letter case is ignored. */
export function isSameName(a: string | undefined, b: string | undefined): boolean {
  return a === b || (a !== undefined && b !== undefined && a.toLowerCase() === b.toLowerCase());
}

const PLAIN_NAME = /^[\p{L}_][\p{L}\d_.]*$/u;
/** Booleans, and addresses in R1C1 notation, which other programs may use. */
const RESERVED_NAME = /^(?:true|false|(?:r\d*)?(?:c\d*)?|[rc]\d.*)$/i;

function needsQuotes(name: string): boolean {
  return !PLAIN_NAME.test(name) || RESERVED_NAME.test(name) || isCellName(name);
}

function isCellName(name: string): boolean {
  const side = parseAddressEnd(name, 0);
  return side?.end === name.length && isCellEnd(side);
}

function quote(text: string): string {
  return `'${text.replaceAll("'", "''")}'`;
}

function unquote(text: string): string {
  return text.startsWith("'") ? text.slice(1, -1).replaceAll("''", "'") : text;
}
