import { fromA1Text } from "@zorvy/ranges";
import type { CellNode, FormulaNode } from "../model/PartNode.ts";
import { textOfRichText } from "../model/sharedStrings.ts";

// Other programs refuse files with formulas that they can't parse. Such a formula is therefore saved as a string, in
// the call of an unknown function with its last result as a fallback: IFERROR(__xludf.ZORVY_AI("ELVANIPRO(A1)"),"The
// answer").

const IMPORT_WRAPPER = "ZORVY_IMPORTRANGE";
const AI_WRAPPER = "ZORVY_AI";
const DEFAULT_WRAPPER = "ZORVY_FORMULA";
/** For a formula that can be parsed and calculated, but has a function with the wrong number of arguments. */
const MISCOUNTED_WRAPPER = "ZORVY_MISCOUNTED";

/**
 * The maximum length of a string in other programs' formulas, and of a fallback, which leaves space for the rest of the
 * formula.
 */
const MAX_TEXT_LENGTH = 255;
const MAX_FALLBACK_LENGTH = 4000;

const TEXT = '"(?:[^"]|"")*"';
const TEXTS = `${TEXT}(?:&${TEXT})*`;
const WRAPPED = new RegExp(
  `^IFERROR\\(__xludf\\.(\\w+)\\((${TEXTS})(?:,(${TEXTS}))?(?:,(${TEXTS}))?\\)(?:,(.*))?\\)$`,
  "is",
);

/** Returns a cell's formula as it is saved. */
export function toFileFormula(cell: CellNode, formula: FormulaNode): FormulaNode {
  const name = wrapperOf(formula);
  if (!name) return formula;
  const { aiSpill, inputSignature, importRangeError, validation_, isMiscounted_, ...kept } = formula;
  // The other cells of a spilled array stay plain values. As part of an array formula, they would all show the same
  // fallback.
  const spillRef = name !== DEFAULT_WRAPPER && formula.t === "array" ? formula.ref : undefined;
  const fallback = (aiSpill && toArrayConstant(aiSpill)) || defaultFallback(cell, formula.v_);
  return {
    ...kept,
    ...(spillRef && { ref: cell.r }),
    v_: wrapFormulaForExport(formula.v_, fallback, { name, spillRef, error: importRangeError, inputSignature }),
  };
}

/** The reverse of `toFileFormula`. Formulas wrapped by other programs stay unchanged. */
export function fromFileFormula(formula: FormulaNode): FormulaNode {
  const wrapped = parseWrappedFormula(formula.v_);
  if (!wrapped) return formula;
  const { funcName, firstArg: v_, secondArg: ref, thirdArg: note, fallback = "" } = wrapped;
  if (funcName === DEFAULT_WRAPPER) return { ...formula, v_, validation_: false };
  const spill = ref && fromA1Text(ref) && { t: "array", ref };
  if (funcName === MISCOUNTED_WRAPPER) return { ...formula, v_, ...spill, isMiscounted_: true };
  if (funcName !== AI_WRAPPER && funcName !== IMPORT_WRAPPER) return formula;
  const aiSpill = parseArrayConstant(fallback);
  const noted = note && { [funcName === AI_WRAPPER ? "inputSignature" : "importRangeError"]: note };
  return { ...formula, v_, ...spill, ...(aiSpill && { aiSpill }), ...noted };
}

/** Whether a cell shows an invalid formula as it was typed. In files, such an error is saved as text. */
export function showsTypedFormula({ f, v }: CellNode): boolean {
  return f?.validation_ === false && !!v?.v_.startsWith("=");
}

/** Returns a cell with an error as it is saved: files don't support the errors that only this program uses. */
export function toFileError(cell: CellNode): CellNode {
  if (showsTypedFormula(cell)) return { ...cell, t: "str" };
  return /^#(ERROR!|REQUEST)$/.test(cell.v?.v_ ?? "") ? { ...cell, v: { ...cell.v!, v_: "#VALUE!" } } : cell;
}

function wrapperOf({ v_: text, validation_: isValid, isMiscounted_ }: FormulaNode): string | undefined {
  if (isValid === false) return text ? DEFAULT_WRAPPER : undefined;
  const other = isMiscounted_ ? MISCOUNTED_WRAPPER : undefined;
  if (!/(ELVANIPRO|IMPORTRANGE)\(/i.test(text)) return other;
  const code = text.replace(/"[^"]*"|'[^']*'|\[[^\]]*\]/g, "");
  if (/(?<![\p{L}\p{N}_.!])IMPORTRANGE\(/iu.test(code)) return IMPORT_WRAPPER;
  return /(?<![\p{L}\p{N}_.!])ELVANIPRO\(/iu.test(code) ? AI_WRAPPER : other;
}

interface Wrapping {
  readonly name: string;
  readonly spillRef: string | undefined;
  /** Why an import failed. */
  readonly error: string | undefined;
  /** Identifies the input of the AI that the stored answer belongs to. */
  readonly inputSignature: string | undefined;
}

function wrapFormulaForExport(
  formula: string,
  fallback: string,
  { name, spillRef, error, inputSignature }: Wrapping,
): string {
  const texts = [formula];
  if (name === IMPORT_WRAPPER || spillRef) texts.push(spillRef ?? "");
  const note = name === IMPORT_WRAPPER ? error : spillRef && inputSignature;
  if (note) texts.push(note);
  return `IFERROR(__xludf.${name}(${texts.map(toTexts).join(",")}),${fallback})`;
}

function parseWrappedFormula(text: string) {
  const [, name, ...matched] = WRAPPED.exec(text) ?? [];
  const [firstArg, secondArg, thirdArg] = matched.slice(0, 3).map((texts) => texts && fromTexts(texts));
  return firstArg ? { funcName: name!.toUpperCase(), firstArg, secondArg, thirdArg, fallback: matched[3] } : undefined;
}

/** Returns the cell's value or, if a formula can't contain it, the formula as text. */
function defaultFallback({ t: type = "n", v, is }: CellNode, formula: string): string {
  const value = is ? textOfRichText(is) : v?.v_;
  if (value && (type === "n" || (type === "e" && /^#(N\/A|NAME\?|(NULL|DIV\/0|VALUE|REF|NUM)!)$/.test(value))))
    return value;
  if (value && type === "b") return value === "1" ? "TRUE" : "FALSE";
  return toTexts((value === undefined || type === "s" ? `=${formula}` : value).slice(0, MAX_FALLBACK_LENGTH));
}

function quoted(text: string): string {
  return `"${text.replaceAll('"', '""')}"`;
}

/**
 * Returns a string of any length as joined pieces. Half of the maximum length leaves space for escaped quotes and
 * surrogate pairs.
 */
function toTexts(text: string): string {
  return (text.match(new RegExp(`.{1,${MAX_TEXT_LENGTH >> 1}}`, "gsu")) ?? [""]).map(quoted).join("&");
}

function fromTexts(texts: string): string {
  return texts.match(new RegExp(TEXT, "g"))!.map(unquoted).join("");
}

function unquoted(text: string): string {
  return text.slice(1, -1).replaceAll('""', '"');
}

/** Returns `undefined` for rows that other programs wouldn't accept as an array constant. */
function toArrayConstant(rows: readonly (readonly string[])[]): string | undefined {
  const text = `{${rows.map((row) => row.map(quoted).join(",")).join(";")}}`;
  const width = rows[0]?.length;
  const isValid =
    width && rows.every((row) => row.length === width && row.every(({ length }) => length <= MAX_TEXT_LENGTH));
  return isValid && text.length <= MAX_FALLBACK_LENGTH ? text : undefined;
}

/**
 * Returns the items of an array constant such as `{1,"a";2,"b"}` as strings, by row, or `undefined` if the text is
 * something else.
 */
export function parseArrayConstant(text: string): string[][] | undefined {
  const inner = /^\s*\{(.*)\}\s*$/s.exec(text)?.[1];
  if (inner === undefined) return undefined;
  const rows: string[][] = [[]];
  for (const [, literal, bare, separator] of inner
    ? inner.matchAll(new RegExp(`(${TEXT})?([^,;]*)([,;]?)`, "g"))
    : []) {
    rows.at(-1)!.push(literal ? unquoted(literal) : bare!.trim());
    if (!separator) break;
    if (separator === ";") rows.push([]);
  }
  return rows;
}
