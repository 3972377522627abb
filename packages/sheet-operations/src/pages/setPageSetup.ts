import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "../following/EditedField.ts";

/** Changes of a sheet's print settings. Missing fields stay as they are. */
export interface PageSetupChange {
  /** The number of the paper size in files. */
  readonly paperSize?: number;
  readonly orientation?: "portrait" | "landscape";
  /** In inches. */
  readonly margins?: { readonly left: number; readonly right: number; readonly top: number; readonly bottom: number };
  /** The maximum number of pages. 0 means any number. If both are 0, the sheet isn't scaled. */
  readonly pages?: { readonly across: number; readonly down: number };
  readonly hasGridLines?: boolean;
}

/** The default distance of headers and footers from the edge of the page in other programs, in inches. */
const HEADER_SPACE = 0.3;

/** Changes the print settings of a sheet. */
export function setPageSetup(context: InstructionContext, sheet: number, change: PageSetupChange): void {
  const worksheet = new EditedField(context, ["worksheet", sheet]);
  const { paperSize, orientation, margins, pages, hasGridLines } = change;
  if (paperSize !== undefined) setIn(worksheet.at("pageSetup"), { paperSize });
  if (orientation) setIn(worksheet.at("pageSetup"), { orientation });
  if (margins) {
    const { header = HEADER_SPACE, footer = HEADER_SPACE } = context.worksheet(sheet).pageMargins ?? {};
    setIn(worksheet.at("pageMargins"), { ...margins, header, footer });
  }
  if (hasGridLines !== undefined) setIn(worksheet.at("printOptions"), { gridLines: hasGridLines || undefined });
  if (!pages) return;
  const isFitted = pages.across > 0 || pages.down > 0;
  setIn(worksheet.at("sheetPr"), {});
  setIn(worksheet.at("sheetPr", "pageSetUpPr"), { fitToPage: isFitted || undefined });
  const fitted = { fitToWidth: toFile(pages.across), fitToHeight: toFile(pages.down) };
  setIn(worksheet.at("pageSetup"), isFitted ? fitted : { scale: undefined });
}

/** Files omit the default value 1. */
function toFile(count: number): number | undefined {
  return count === 1 ? undefined : count;
}

/** Sets fields of a node, which is created if it is missing. */
function setIn(node: EditedField, fields: Readonly<Record<string, unknown>>): void {
  if (!node.value) node.set({});
  for (const [name, value] of Object.entries(fields)) node.at(name).set(value);
}
