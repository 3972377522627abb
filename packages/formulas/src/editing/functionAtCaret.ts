import { formulaSeparatorsOf } from "../language/formulaSeparators.ts";
import { FormulaScanner } from "../syntax/FormulaScanner.ts";
import { beginsFormula } from "../syntax/isFormulaText.ts";

/** A function call that is being typed. */
export interface TypedCall {
  /** The name as written in the formula. */
  readonly name: string;
  /** The index of the argument at the caret. */
  readonly parameterIndex: number;
}

/** Returns the innermost function call whose brackets contain the caret, or `undefined`. */
export function functionAtCaret(text: string, caret: number, locale: string): TypedCall | undefined {
  if (!beginsFormula(text)) return undefined;
  const formula = text.slice(1, caret);
  const separator = formulaSeparatorsOf(locale).argument;
  /** For each open bracket, the call that it belongs to, or `undefined`. */
  const open: ({ name: string; parameterIndex: number } | undefined)[] = [];
  let name: string | undefined;
  for (const scanner = new FormulaScanner(formula); scanner.next(); ) {
    const { type, start, end } = scanner;
    if (type === "open-bracket") open.push(name === undefined ? undefined : { name, parameterIndex: 0 });
    else if (type === "close-bracket") open.pop();
    else if (formula.slice(start, end) === separator && open.at(-1)) open.at(-1)!.parameterIndex++;
    name = type === "function" ? formula.slice(start, end) : undefined;
  }
  return open.findLast((call) => call);
}

const NAME_BEFORE = /[\p{L}_][\p{L}\d._]*$/u;
/** After this, only a second column can follow, even if functions begin with the same letters. */
const FIRST_COLUMN = /(?<![\p{L}\d._$])\$?[a-z]{1,3}:$/iu;

/**
 * Returns the beginning of the name that is being typed at the caret, or an empty string. The bracket of a function may
 * follow.
 */
export function nameAtCaret(text: string, caret: number): string {
  const before = text.slice(0, caret);
  const isInText = before.split('"').length % 2 === 0;
  if (!beginsFormula(text) || isInText || /[\p{L}\d._!]/u.test(text[caret] ?? "")) return "";
  const name = NAME_BEFORE.exec(before)?.[0] ?? "";
  const rest = before.slice(0, before.length - name.length);
  return /[!$\d'\]]$/.test(rest) || FIRST_COLUMN.test(rest) ? "" : name;
}
