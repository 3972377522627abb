const WITH_ONE = words(
  "HYPERLINK AUTOTEXT AUTOTEXTLIST CITATION INCLUDEPICTURE PAGEREF NOTEREF QUOTE DOCVARIABLE DOCPROPERTY",
);
const WITH_TWO = words("SET MACROBUTTON GOTOBUTTON");
const WITH_OPTIONAL = words(
  "MERGEFIELD DEFINED USERNAME USERADDRESS USERINITIALS AUTHOR COMMENTS KEYWORDS SUBJECT TITLE LISTNUM",
);
const WITHOUT = words(`
  DATE TIME SAVEDATE EDITTIME CREATEDATE PRINTDATE FILENAME FILESIZE LASTSAVEDBY NUMCHARS NUMPAGES NUMWORDS TEMPLATE
  PAGE REVNUM SECTION SECTIONPAGES MERGEREC MERGESEQ NEXT PRIVATE DATABASE ADDRESSBLOCK GREETINGLINE BIBLIOGRAPHY TOC
  INDEX TA TOA XE RD TC
`);

/** Fields with a comparison as their only argument. */
export const CONDITIONAL_FIELDS: ReadonlySet<string> = words("NEXTIF SKIPIF FORMULA");

/** Fields that can be operands of an expression. They have no arguments there. */
export const OPERAND_FIELDS: ReadonlySet<string> = words(`
  PAGE SECTION SECTIONPAGES NUMPAGES NUMWORDS NUMCHARS REVNUM DATE TIME SAVEDATE CREATEDATE PRINTDATE FILENAME FILESIZE
  LASTSAVEDBY TEMPLATE
`);

/** Returns the minimum and maximum number of arguments of a field, or `undefined` if its name is unknown. */
export function argumentCounts(name: string): { least: number; most: number } | undefined {
  if (WITHOUT.has(name)) return { least: 0, most: 0 };
  if (WITH_ONE.has(name)) return { least: 1, most: 1 };
  if (WITH_TWO.has(name)) return { least: 2, most: 2 };
  if (name === "INCLUDETEXT" || name === "SEQ") return { least: 1, most: 2 };
  if (name === "LINK") return { least: 2, most: 3 };
  return WITH_OPTIONAL.has(name) ? { least: 0, most: 1 } : undefined;
}

export function missingArgumentMessage(name: string, found: number, least: number): string {
  if (name === "INCLUDETEXT") return "Ожидался источник";
  if (name === "DOCPROPERTY") return "Identifier expected";
  if (least === 1) return "Ожидался аргумент поля";
  return `Field argument expected: ${found} got, ${least} expected`;
}

function words(text: string): Set<string> {
  return new Set(text.trim().split(/\s+/));
}
