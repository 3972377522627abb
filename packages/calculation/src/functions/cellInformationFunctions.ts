/*
 * Implements CELL and INFO, which return facts about a cell and about the program. `tellOfCell`
 * turns the requested name into an English key, packs the cell into a `Subject` and hands that to
 * the matching entry of `answers`. The entries read the cell's format, position or value through
 * the workbook in the context, and several share the helpers that analyse a format code.
 * `tellOfProgram` translates names in the same way, but answers from constants, the locale and the
 * number of sheets.
 */
import { formatKindOf, numberFormatterOf, quoteSheetName } from "@zorvy/formulas";
import { toA1Text } from "@zorvy/ranges";
import { VALUE_ERROR } from "../values/FormulaError.ts";
import type { Reference } from "../values/Reference.ts";
import { ReferenceUnion } from "../values/ReferenceUnion.ts";
import type { Scalar, Value } from "../values/Value.ts";
import type { CallContext, FunctionGroup } from "./FunctionImplementation.ts";

/** The cell that CELL returns information about. */
interface Subject {
  readonly context: CallContext;
  readonly sheet: number;
  /**
   * Row and column count from 0 here; the answers for "row" and "col" add 1.
   */
  readonly row: number;
  readonly column: number;
  /**
   * `null` for a blank cell, and also when CELL is called without a reference.
   */
  readonly value: Scalar;
}

const ALIGNMENT_SIGNS: Readonly<Record<string, string>> = { left: "'", right: '"', center: "^", fill: "\\" };

/** The codes that CELL returns for date and time formats, by the order of their parts. */
const DATE_SIGNS: Readonly<Record<string, string>> = {
  dmy: "D1",
  dm: "D2",
  my: "D3",
  mdy: "D4",
  md: "D5",
  hmsa: "D6",
  hma: "D7",
  hms: "D8",
  hm: "D9",
};

const codeOf = ({ context, sheet, row, column }: Subject) =>
  context.workbook.cellFormatAt(sheet, row, column).formatCode;

/** Whether negative numbers are shown in a colour of their own. */
function hasNegativeColor(subject: Subject): boolean {
  // Formats -1 as a sample and checks whether the result has a colour.
  return numberFormatterOf(codeOf(subject), subject.context)(-1).color !== undefined;
}

/**
 * Removes each `_` with the character after it first, as `_)` only reserves space. Then only the
 * section before the first ";" counts: `(0)` matches, but `0_);(0)` doesn't.
 */
const hasBrackets = (code: string) => /^[^;]*\([^;]*\)/.test(code.replace(/_./g, ""));

/** Returns the code of a number format: "F2" for two decimals, "D1" for a date. */
function formatSign(subject: Subject): string {
  const code = codeOf(subject);
  const first = code.split(";")[0]!;
  const kind = formatKindOf(code);
  // Counts the digit placeholders after the first point: 2 for `#,##0.00`, and 0 without a point.
  const decimals = /\.([0#?]+)/.exec(first)?.[1]?.length ?? 0;
  const ending = (hasNegativeColor(subject) ? "-" : "") + (hasBrackets(code) ? "()" : "");
  if (kind === "date" || kind === "time") {
    // Quoted text, escaped characters and bracketed parts go first, so that their letters aren't
    // taken for date parts.
    const letters = first.replace(/"[^"]*"|\\.|\[[^\]]*\]/g, "").toLowerCase();
    // The am/pm marker shrinks to "a" before the filter; otherwise its "m" would count as a month
    // or minute.
    const parts = [...letters.replace(/am\/pm|a\/p/, "a").replace(/[^dmyhsa]/g, "")];
    // Repeated letters collapse into one: `dd/mm/yyyy` becomes "dmy", which gives "D1".
    const order = parts.filter((part, at) => part !== parts[at - 1]).join("");
    // A date with a time falls back to its first three parts: "dmyhm" is looked up as "dmy".
    return (DATE_SIGNS[order] ?? DATE_SIGNS[order.slice(0, 3)] ?? "G") + ending;
  }
  // A thousands separator matters only for plain numbers: `#,##0.00` gives ",2" and `0.00` gives
  // "F2". Kinds that aren't listed give "G" without decimals.
  const letter = { number: first.includes(",") ? "," : "F", percent: "P", currency: "C", scientific: "S" }[
    kind as string
  ];
  return (letter ? letter + decimals : "G") + ending;
}

function addressOf({ context, sheet, row, column }: Subject): string {
  // In the replacement, `$$` stands for a literal dollar sign, so "B3" becomes "$B$3".
  const address = toA1Text([row, column, row, column]).replace(/^([A-Z]+)(\d+)$/, "$$$1$$$2");
  const { cell, workbook } = context;
  return sheet === cell[0] ? address : `${quoteSheetName(workbook.sheetNames[sheet] ?? "")}!${address}`;
}

type Answer = (subject: Subject) => Scalar;

/**
 * The keys must be lower case, because `tellOfCell` lowers the requested name before the lookup.
 */
const answers: Readonly<Record<string, Answer>> = {
  address: addressOf,
  col: ({ column }) => column + 1,
  color: (subject) => Number(hasNegativeColor(subject)),
  contents: ({ value }) => value ?? 0,
  filename: ({ context, sheet }) => {
    const { fileName, sheetNames } = context.workbook;
    return fileName && `[${fileName}]${sheetNames[sheet]}`;
  },
  format: formatSign,
  parentheses: (subject) => Number(hasBrackets(codeOf(subject))),
  // Only text has a prefix. Without an explicit alignment it counts as left-aligned, and an
  // alignment that has no sign gives an empty string.
  prefix: ({ context, sheet, row, column, value }) =>
    typeof value === "string"
      ? (ALIGNMENT_SIGNS[context.workbook.cellFormatAt(sheet, row, column).horizontal ?? "left"] ?? "")
      : "",
  protect: ({ context, sheet, row, column }) => Number(context.workbook.cellFormatAt(sheet, row, column).isLocked),
  row: ({ row }) => row + 1,
  // Numbers, booleans and errors all give "v".
  type: ({ value }) => (value === null ? "b" : typeof value === "string" ? "l" : "v"),
  width: ({ context, sheet, column }) => context.workbook.columnWidthAt(sheet, column),
};

/** The Russian names of the information types. They aren't translated in files. */
const RUSSIAN_ANSWERS: Readonly<Record<string, keyof typeof answers>> = {
  адрес: "address",
  столбец: "col",
  цвет: "color",
  содержимое: "contents",
  имяфайла: "filename",
  формат: "format",
  скобки: "parentheses",
  префикс: "prefix",
  защита: "protect",
  строка: "row",
  тип: "type",
  ширина: "width",
};

function tellOfCell(context: CallContext, info: string, cells?: Reference | ReferenceUnion): Value {
  const word = info.trim().toLowerCase();
  const name = RUSSIAN_ANSWERS[word] ?? word;
  // Checking for an own property keeps inherited names such as "constructor" from being taken for
  // an information type.
  const answer = Object.hasOwn(answers, name) ? answers[name] : undefined;
  if (!answer || cells instanceof ReferenceUnion) return VALUE_ERROR;
  // Of a larger range, only the top left cell counts. Without a reference, it's the cell being
  // calculated, whose own value isn't read.
  const [sheet, row, column] = cells ? [cells.sheet, cells.range[0], cells.range[1]] : context.cell;
  return answer({ context, sheet, row, column, value: cells ? cells.at(0, 0) : null });
}

/**
 * The results of INFO, which are the same on every machine, so that no information about the user's machine gets into a
 * file. Formulas expect the values of the program that the file format comes from.
 */
const facts: Readonly<Record<string, string>> = {
  directory: "",
  origin: "$A:$A$1",
  osversion: "Windows (64-bit) NT 10.00",
  release: "16.0",
  system: "pcdos",
};

/**
 * "recalc" and "numfile" have no entry in `facts`, because `tellOfProgram` works them out itself.
 */
const RUSSIAN_FACTS: Readonly<Record<string, string>> = {
  версия: "release",
  версияос: "osversion",
  источник: "origin",
  каталог: "directory",
  перевычислить: "recalc",
  система: "system",
  числфайлов: "numfile",
};

function tellOfProgram({ locale, workbook }: CallContext, info: string): Value {
  const word = info.trim().toLowerCase();
  const name = RUSSIAN_FACTS[word] ?? word;
  if (name === "numfile") return workbook.sheetNames.length;
  if (name === "recalc") return locale === "ru" ? "Автоматически" : "Automatic";
  return Object.hasOwn(facts, name) ? facts[name]! : VALUE_ERROR;
}

export const cellInformationFunctions: FunctionGroup = { contextual: { CELL: tellOfCell, INFO: tellOfProgram } };
