// A specifier is what stands in brackets behind a table's name: `[Q1]`, `[#All]`, `[@Q1]`, `[[#Totals],[Q1]:[Q4]]`.
// An apostrophe makes the next character part of a column's name.

/** The place behind the specifier that begins at `start`, or -1 if it isn't closed. */
export function specifierEnd(text: string, start: number): number {
  let depth = 0;
  for (let index = start; index < text.length; index++) {
    if (text[index] === "'") index++;
    else if (text[index] === "[") depth++;
    else if (text[index] === "]" && --depth === 0) return index + 1;
  }
  return -1;
}

/** Brackets with no others inside that don't hold a keyword such as "#All". */
const COLUMN = /\[(?!\s*#)(@?)((?:[^[\]']|'.)*)\]/gs;

/** The names of the columns that a specifier holds: none, one, or the first and the last of several. */
export function specifierColumns(specifier: string): string[] {
  return [...specifier.matchAll(COLUMN)].map((match) => match[2]!.replace(/'(.)/gs, "$1")).filter(Boolean);
}

/** The specifier with other names for its columns, in their order. */
export function withSpecifierColumns(specifier: string, columns: readonly string[]): string {
  let next = 0;
  return specifier.replace(COLUMN, (whole, at: string, old: string, offset: number) => {
    if (!old) return whole;
    const name = columns[next++]!.replace(/[[\]#'@]/g, "'$&");
    if (name === old) return whole;
    const needsBrackets = offset === 0 && (at ? /[^\p{L}\d]/u : /^\s|\s$/).test(name);
    return needsBrackets ? `[${at}[${name}]]` : `[${at}${name}]`;
  });
}

const THIS_ROW = /^\[\[#This Row\],\s*(\[.*\])\]$/is;

/** How a user sees a specifier: `[@Q1]` for `[[#This Row],[Q1]]`. */
export function shownSpecifier(specifier: string): string {
  if (/^\[#This Row\]$/i.test(specifier)) return "[@]";
  const columns = THIS_ROW.exec(specifier)?.[1];
  if (!columns) return specifier;
  return /^\[[\p{L}\d]+\]$/u.test(columns) ? `[@${columns.slice(1)}` : `[@${columns}]`;
}

/** How a file has a specifier, which knows no "@". */
export function storedSpecifier(specifier: string): string {
  if (!specifier.startsWith("[@")) return specifier;
  const columns = specifier.slice(2, -1);
  if (!columns) return "[#This Row]";
  return `[[#This Row],${columns.startsWith("[") ? columns : `[${columns}]`}]`;
}

const KEYWORDS = { All: "Все", Data: "Данные", Headers: "Заголовки", Totals: "Итоги", "This Row": "Эта строка" };
const PIECE = /\[#([^[\]]+)\]|\[(?:[^[\]']|'.)*\]|[,;]/gs;

/** The specifier with its keywords in a user's language, and with what he puts between its parts. */
export function localSpecifier(specifier: string, locale: string, separator: string): string {
  const isNested = specifier.startsWith("[[");
  return specifier.replace(PIECE, (piece, keyword?: string) => {
    if (piece === "," || piece === ";") return isNested ? separator : piece;
    if (!keyword) return piece;
    const names = Object.entries(KEYWORDS);
    const known = names.find((pair) => pair.some((name) => name.toLowerCase() === keyword.toLowerCase()));
    return known ? `[#${known[locale === "ru" ? 1 : 0]}]` : piece;
  });
}
