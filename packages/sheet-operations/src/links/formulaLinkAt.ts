import { formulaTextAt } from "@zorvy/instructions";
import type { WorksheetNode } from "@zorvy/workbook";
import type { Hyperlink } from "./hyperlinks.ts";

/** The link that the formula of a cell makes. Only of one that names its address itself: the others would have to be worked out. */
export function formulaLinkAt({ sheetData }: WorksheetNode, row: number, col: number): Hyperlink | undefined {
  const formula = formulaTextAt(sheetData, row, col) ?? "";
  const written = /^HYPERLINK\(\s*"((?:[^"]|"")+)"\s*[,)]/i.exec(formula)?.[1]?.replaceAll('""', '"');
  if (!written) return undefined;
  return written.startsWith("#") ? { location: written.slice(1) } : { target: written };
}
