// A specifier is the part in brackets after a table's name: `[Q1]`, `[#All]`, `[@Q1]`, `[[#Totals],[Q1]:[Q4]]`. An
// apostrophe escapes the next character of a column's name.

/** Returns the position after the specifier that begins at `start`, or -1 if it isn't closed. */
export function specifierEnd(text: string, start: number): number {
  let depth = 0;
  for (let index = start; index < text.length; index++) {
    if (text[index] === "'") index++;
    else if (text[index] === "[") depth++;
    else if (text[index] === "]" && --depth === 0) return index + 1;
  }
  return -1;
}

/** Matches innermost brackets without a keyword such as "#All". */
const COLUMN = /\[(?!\s*#)(@?)((?:[^[\]']|'.)*)\]/gs;

/** Returns the names of the columns in a specifier: none, one, or the first and last of several. */
export function specifierColumns(specifier: string): string[] {
  return [...specifier.matchAll(COLUMN)].map((match) => match[2]!.replace(/'(.)/gs, "$1")).filter(Boolean);
}

/** Returns a specifier with its columns renamed, in order. */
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

/** Returns a specifier as displayed to users: `[@Q1]` for `[[#This Row],[Q1]]`. */
export function displayedSpecifier(specifier: string): string {
  if (/^\[#This Row\]$/i.test(specifier)) return "[@]";
  const columns = THIS_ROW.exec(specifier)?.[1];
  if (!columns) return specifier;
  return /^\[[\p{L}\d]+\]$/u.test(columns) ? `[@${columns.slice(1)}` : `[@${columns}]`;
}

/** Returns a specifier as stored in files, which don't support "@". */
export function storedSpecifier(specifier: string): string {
  if (!specifier.startsWith("[@")) return specifier;
  const columns = specifier.slice(2, -1);
  if (!columns) return "[#This Row]";
  return `[[#This Row],${columns.startsWith("[") ? columns : `[${columns}]`}]`;
}

const KEYWORDS = { All: "Все", Data: "Данные", Headers: "Заголовки", Totals: "Итоги", "This Row": "Эта строка" };
const PIECE = /\[#([^[\]]+)\]|\[(?:[^[\]']|'.)*\]|[,;]/gs;

/** Returns a specifier with keywords and separators in the user's language. */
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
