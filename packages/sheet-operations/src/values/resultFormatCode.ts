import {
  declarationOf,
  extractFormulaPaths,
  type FormulaReference,
  FormulaScanner,
  formatKindOf,
} from "@zorvy/formulas";
import { sum } from "@zorvy/utils";
import { builtInNumberFormats } from "../styles/numberFormats.ts";

interface Operand {
  /** The operator before the operand. */
  readonly sign: string;
  readonly text: string;
  readonly readsCells: boolean;
  readonly code: string | undefined;
}

type CodeAt = (reference: FormulaReference) => string | undefined;

const OPERATORS: readonly string[] = ["addition", "subtraction", "multiplication", "division"];
/** The operators whose results are booleans or text, which have no number format. */
const COMPARISONS_AND_JOINS: readonly string[] = ["equality", "bigger", "lower", "ampersand"];

/** Functions whose results always have the same number format, or none. For example, a count of dates isn't a date. */
const impliedFormats: readonly (readonly [functions: RegExp, numFmtId?: number])[] = [
  [/^(TODAY|DATE)\(/, 14],
  [/^TIME\(/, 21],
  [/^NOW\(/, 22],
  [/^(X?IRR|MIRR|RATE)\(/, 9],
  [/^(D?COUNT\w*|FREQUENCY|ROWS?|COLUMNS?|X?MATCH|RANK(\.\w+)?|[VH]LOOKUP|FORMULATEXT|AND|X?OR|NOT)\(/],
  [/^(YEAR(FRAC)?|MONTH|DAYS?(360)?|(ISO)?WEEK\w+|HOUR|MINUTE|SECOND|DATEDIF|NETWORKDAYS(\.INTL)?)\(/],
  // `SUBTOTAL` and `AGGREGATE` count values if their first argument is 2, 3, 102 or 103.
  [/^(SUBTOTAL|AGGREGATE)\((10)?[23],/],
];

/** Functions that sum values. */
const sums = /^(SUM(IFS?)?\(|(SUBTOTAL|AGGREGATE)\((10)?9,)/;
/** Sums of times are shown as hours that continue after 24. */
const SPAN = builtInNumberFormats[46];

/**
 * Functions whose results have the format of some of their arguments. The other arguments are conditions, positions or
 * the like.
 */
const passedOn: readonly (readonly [functions: RegExp, isResult: (index: number, count: number) => boolean])[] = [
  [/^IF\(/i, (index) => index > 0],
  [/^IFS\(/i, (index) => index % 2 === 1],
  [/^CHOOSE\(/i, (index) => index > 0],
  [/^SWITCH\(/i, (index, count) => index > 0 && (index % 2 === 0 || index === count - 1)],
  [/^(ROUND(UP|DOWN)?|(SUM|AVERAGE|MAX|MIN)IFS|INDEX|XNPV)\(/i, (index) => index === 0],
  [/^((SUM|AVERAGE)IF|LOOKUP)\(/i, (index, count) => index === (count > 2 ? 2 : 0)],
  [/^XLOOKUP\(/i, (index) => index === 2],
  [/^(PMT|PV|FV)\(/i, (index) => index > 1],
  [/^[IP]PMT\(/i, (index) => index > 2],
  [/^NPV\(/i, (index) => index > 0],
];

/**
 * Returns the number format for the result of a formula, or `undefined` for a plain number. It is the format of the
 * first operand that has one, with exceptions: dividing two currencies gives a plain number, and so does subtracting
 * two dates.
 */
export function resultFormatCode(formula: string, codeAt: CodeAt): string | undefined {
  if (partsOf(formula, COMPARISONS_AND_JOINS).length > 1) return undefined;
  const operands = operandsOf(formula.trim(), codeAt);
  const first = operands.findIndex(({ code }) => code);
  if (first < 0) return undefined;
  const isFactor = ({ sign }: Operand) => sign === "multiplication" || sign === "division";
  const kindOf = ({ code }: Operand) => code && formatKindOf(code);
  const start = operands.findLastIndex((operand, at) => at <= first && !isFactor(operand));
  const end = operands.findIndex((operand, at) => at > first && !isFactor(operand));
  const factors = operands.slice(Math.max(start, 0), end < 0 ? undefined : end);
  const { code } = operands[first]!;
  const alike = factors.filter((factor) => kindOf(factor) === kindOf(operands[first]!));
  const isRatio = sum(alike.map(({ sign }) => (sign === "division" ? -1 : 1))) <= 0;
  switch (kindOf(operands[first]!)) {
    case "percent": {
      const others = factors.filter((factor) => factor.readsCells && kindOf(factor) !== "percent");
      return others.length ? others.find((other) => other.code)?.code : code;
    }
    case "currency":
    case "number":
      return isRatio ? undefined : code;
    case "time": {
      if (isRatio) return undefined;
      const others = factors.filter((factor) => !alike.includes(factor));
      // Times are fractions of a day, so multiplying them by 24 gives a number of hours.
      if (others.some(({ sign, text }) => sign !== "division" && text === "24")) {
        return others.find((other) => other.code)?.code;
      }
      return others.length ? SPAN : code;
    }
    case "date":
      return operands.some((operand, at) => at > first && operand.sign === "subtraction" && kindOf(operand) === "date")
        ? undefined
        : code;
    default:
      return code;
  }
}

/** The operands of the outermost operators in a formula. */
function operandsOf(formula: string, codeAt: CodeAt): Operand[] {
  return partsOf(formula, OPERATORS)
    .filter(({ text }) => text)
    .map(({ text, sign }) => {
      const references = extractFormulaPaths(text);
      return { sign, text, readsCells: references.length > 0, code: codeOf(text, references, codeAt) };
    });
}

/** Splits a formula at the given operators outside of brackets. Each part has the operator before it. */
function partsOf(formula: string, signs: readonly string[]): { readonly sign: string; readonly text: string }[] {
  const parts: { sign: string; text: string }[] = [];
  let [depth, start, sign] = [0, 0, "addition"];
  const add = (end: number) => parts.push({ sign, text: formula.slice(start, end).trim() });
  for (const scanner = new FormulaScanner(formula); scanner.next(); ) {
    if (scanner.type === "open-bracket" || scanner.type === "array-open") depth++;
    else if (scanner.type === "close-bracket" || scanner.type === "array-close") depth--;
    else if (!depth && signs.includes(scanner.type)) {
      add(scanner.start);
      [start, sign] = [scanner.end, scanner.type];
    }
  }
  add(formula.length);
  return parts;
}

function codeOf(stored: string, references: readonly FormulaReference[], codeAt: CodeAt): string | undefined {
  // The names of newer functions are stored with a prefix.
  const operand = stored.replace("_xlfn.", "");
  const implied = impliedFormats.find(([functions]) => functions.test(operand));
  if (implied) return implied[1] === undefined ? undefined : builtInNumberFormats[implied[1]];
  const name = /^[\w.]*(?=\(.*\)$)/s.exec(operand)?.[0];
  if (name === undefined) return references.map(codeAt).find((code) => code);
  if (describesValues(name)) return undefined;
  const parts = partsOf(operand.slice(name.length + 1, -1), ["comma"]);
  if (name === "SUMPRODUCT") return resultFormatCode(parts.map(({ text }) => `(${text})`).join("*"), codeAt);
  const isResult = passedOn.find(([functions]) => functions.test(operand))?.[1] ?? (() => true);
  const results = parts.filter((_, index) => isResult(index, parts.length));
  const code = results.map(({ text }) => resultFormatCode(text, codeAt)).find((code) => code);
  const isTimeOfDay = code && formatKindOf(code) === "time" && !code.includes("[h");
  return isTimeOfDay && sums.test(operand) ? SPAN : code;
}

/** Whether a function returns text, a boolean or the like instead of one of the values that it reads. */
function describesValues(name: string): boolean {
  const category = declarationOf(name)?.category;
  return (category === "text" || category === "information") && !["N", "VALUE", "NUMBERVALUE"].includes(name);
}
