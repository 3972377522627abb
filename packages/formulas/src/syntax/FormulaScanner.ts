import { MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { type AddressEnd, addressOfEnds, isCellEnd, parseAddressEnd, type ReferenceAddress } from "./address.ts";
import type { FormulaTokenType } from "./FormulaToken.ts";
import { NAME_CHARACTERS, readSheetPrefix, type SheetPrefix } from "./sheetPrefix.ts";
import { specifierEnd } from "./tableSpecifier.ts";

const SIGNS = new Map<string, FormulaTokenType>([
  ["(", "open-bracket"],
  [")", "close-bracket"],
  ["{", "array-open"],
  ["}", "array-close"],
  ["+", "addition"],
  ["-", "subtraction"],
  ["*", "multiplication"],
  ["/", "division"],
  ["^", "expOnentiation"],
  ["%", "percent"],
  ["&", "ampersand"],
  ["=", "equality"],
  [">", "bigger"],
  ["<", "lower"],
  [":", "colon"],
  [";", "semicolon"],
  [",", "comma"],
]);

/** The types of characters that usually begin an operand, for positions where they don't. */
const STRAY_SIGNS = new Map<string, FormulaTokenType>([
  [".", "dot"],
  ["$", "dollar"],
  ["#", "hash"],
  ["@", "at"],
  ["'", "single-quote"],
  ["!", "exclamination"],
]);

const SPACE = /[ \t\r\n\u00a0]+/y;
const TEXT = /"[^"]*(?:""[^"]*)*"?/y;
const NUMBERS = {
  ".": /(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?/iy,
  ",": /(?:\d+,?\d*|,\d+)(?:e[+-]?\d+)?/iy,
};
const NAME = new RegExp(String.raw`(?![\d.?])[${NAME_CHARACTERS}]+`, "y");
const QUOTED_NAME = /'(?:[^']|'')+'/y;
const BOOLEAN = /^(?:true|false)$/i;
/** In English and in Russian, as users may type either. */
const ERROR =
  /#(?:(?:NULL|DIV\/0|VALUE|REF|NUM|SPILL|CALC|ERROR|FIELD|BLOCKED|CONNECT|BUSY|UNKNOWN|EXTERNAL|PYTHON|ПУСТО|ДЕЛ\/0|ЗНАЧ|ССЫЛКА|ЧИСЛО|ПЕРЕНОС|ВЫЧИСЛ|ОШИБКА)!|NAME\?|ИМЯ\?|N\/A|Н\/Д|GETTING_DATA|REQUEST|ЗАПРОС)/iuy;
const LOST = /#(?:REF|ССЫЛКА)!/iuy;
/** Characters after an apparent address which mean that it is something else, as in `LOG10(`. */
const NO_ADDRESS_END = new RegExp(`[${NAME_CHARACTERS}([!]`, "y");

const NO_FUNCTION = /\.(\.|$)/;
/** Matches what follows the colon of a range whose end hasn't been typed yet. */
const NO_OPERAND = /^\s*($|[),;+*/^&=<>%-])/;

/**
 * Splits a formula into tokens. Objects are only created for references. Never fails: unknown text is returned as
 * single characters. Signs before numbers and the meaning of spaces must be determined by the caller.
 */
export class FormulaScanner {
  type: FormulaTokenType = "not-defined";
  start = 0;
  end = 0;
  /** The start of the token's address or name, after "@" and the prefix. */
  bodyStart = 0;
  prefix: SheetPrefix | undefined;
  /** Set for a cell or a range. */
  address: ReferenceAddress | undefined;
  /** The sheet after the colon of a range. */
  secondPrefix: SheetPrefix | undefined;
  /** Whether the range extends to the end of the sheet: `A2:B` to its last row, `A2:5` to its last column. */
  isOpen = false;
  readonly #text: string;
  readonly #number: RegExp;
  /** Array constants contain no addresses: in `{1;2:3}`, the colon separates rows. */
  #isInArray = false;
  /** Prefixes are only looked for before this position. Most formulas have none. */
  readonly #lastExclamation: number;

  /**
   * With `isTyped`, forms that only users type are recognised, too: ranges that extend to the end of the sheet, or
   * whose end is missing.
   */
  constructor(
    text: string,
    decimalSeparator: "." | "," = ".",
    readonly isTyped = false,
  ) {
    this.#text = text;
    this.#number = NUMBERS[decimalSeparator];
    this.#lastExclamation = text.lastIndexOf("!");
  }

  /** Moves to the next token. Returns whether there is one. */
  next(): boolean {
    const start = (this.start = this.bodyStart = this.end);
    const character = this.#text[start];
    if (character === undefined) return false;
    this.prefix = this.secondPrefix = this.address = undefined;
    this.isOpen = false;
    // If the decimal separator is a comma, every comma before a digit is one.
    if (character === "," && this.#number === NUMBERS[","] && this.#take("number", this.#endOf(this.#number, start))) {
      return true;
    }
    const sign = SIGNS.get(character);
    if (sign) {
      if (sign === "array-open" || sign === "array-close") this.#isInArray = sign === "array-open";
      return this.#take(sign, start + 1);
    }
    if (character === '"') return this.#takeText();
    if (character === "#" && (this.type === "cell" || this.type === "named-range")) {
      return this.#take("spill-range", start + 1);
    }
    return (
      this.#takeOperand() ||
      this.#take("number", this.#endOf(this.#number, start)) ||
      this.#take("space", this.#endOf(SPACE, start)) ||
      this.#take(STRAY_SIGNS.get(character) ?? "not-defined", start + 1)
    );
  }

  #takeText(): boolean {
    const end = this.#endOf(TEXT, this.start);
    const isClosed = this.#text.slice(this.start, end).split('"').length % 2 === 1;
    return this.#take(isClosed ? "text" : "not-defined", end);
  }

  #takeOperand(): boolean {
    const afterAt = this.#text[this.start] === "@" ? this.start + 1 : this.start;
    const prefix = this.#readPrefix(afterAt);
    this.prefix = prefix;
    const start = (this.bodyStart = prefix?.end ?? afterAt);
    if (this.#text[start] === "#" && this.#takeError(start)) return true;
    if (this.#takeAddress(start) || this.#takeName(start)) return true;
    if (!prefix?.workbook && !prefix?.reference) {
      this.prefix = undefined;
      return false;
    }
    // In a link to another program, the item is quoted.
    return this.#take("named-range", this.#endOf(QUOTED_NAME, start)) || this.#take("reference", start);
  }

  #takeError(start: number): boolean {
    const end = this.#endOf(ERROR, start);
    if (end < 0) return false;
    // If a sheet was deleted, other programs keep the address after the error.
    const isLost = this.#endOf(LOST, start) >= 0;
    const secondEnd = isLost ? this.#endOf(LOST, end) : -1;
    if (secondEnd >= 0) return this.#take("error", secondEnd);
    return this.#take("error", isLost && this.#takeAddress(end) ? this.end : end);
  }

  #takeAddress(start: number): boolean {
    const first = this.#isInArray ? undefined : parseAddressEnd(this.#text, start);
    if (!first) return false;
    if (this.#text[first.end] === ":") {
      const prefix = this.#readPrefix(first.end + 1);
      const last = parseAddressEnd(this.#text, prefix?.end ?? first.end + 1);
      const isSameKind = last && first.row < 0 === last.row < 0 && first.column < 0 === last.column < 0;
      const isOpen = this.isTyped && isCellEnd(first);
      if (last && (isSameKind || isOpen) && this.#endOf(NO_ADDRESS_END, last.end) < 0) {
        this.secondPrefix = prefix;
        this.isOpen = !isSameKind;
        this.address = addressOfEnds(first, isSameKind ? last : atSheetEnd(last));
        return this.#take("range", last.end);
      }
      if (isOpen && !prefix && NO_OPERAND.test(this.#text.slice(first.end + 1))) {
        this.address = addressOfEnds(first, first);
        return this.#take("range", first.end + 1);
      }
    }
    if (!isCellEnd(first) || this.#endOf(NO_ADDRESS_END, first.end) >= 0) return false;
    this.address = addressOfEnds(first, first);
    return this.#take("cell", first.end);
  }

  #takeName(start: number): boolean {
    const end = Math.max(start, this.#endOf(NAME, start));
    if (this.#text[end] === "[" && this.#take("table-range", specifierEnd(this.#text, end))) return true;
    if (end === start) return false;
    if (this.#text[end] === "(" && !NO_FUNCTION.test(this.#text.slice(start, end))) return this.#take("function", end);
    const isBoolean = start === this.start && BOOLEAN.test(this.#text.slice(start, end));
    return this.#take(isBoolean ? "boolean" : "named-range", end);
  }

  #readPrefix(start: number) {
    return start <= this.#lastExclamation ? readSheetPrefix(this.#text, start) : undefined;
  }

  /** Returns the end of the pattern's match at `start`, or -1. */
  #endOf(pattern: RegExp, start: number): number {
    pattern.lastIndex = start;
    return pattern.test(this.#text) ? pattern.lastIndex : -1;
  }

  #take(type: FormulaTokenType, end: number): boolean {
    if (end < 0) return false;
    this.type = type;
    this.end = end;
    return true;
  }
}

/** Replaces the missing row or column with the last one of the sheet. */
function atSheetEnd(side: AddressEnd): AddressEnd {
  return {
    ...side,
    row: side.row < 0 ? MAX_ROWS - 1 : side.row,
    column: side.column < 0 ? MAX_COLUMNS - 1 : side.column,
  };
}
