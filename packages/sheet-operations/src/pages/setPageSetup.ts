import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "../following/EditedField.ts";

/** What a file can say of how a sheet is printed. Whatever isn't given stays as it is. */
export interface PageSetupChange {
  /** The number by which files know a size of paper. */
  readonly paperSize?: number;
  readonly orientation?: "portrait" | "landscape";
  /** In inches. */
  readonly margins?: { readonly left: number; readonly right: number; readonly top: number; readonly bottom: number };
  /** How many pages the sheet may take, where 0 means any number. With 0 for both it is printed in its own size. */
  readonly pages?: { readonly across: number; readonly down: number };
  readonly hasGridLines?: boolean;
}

/** What other programs leave for the headers and footers of a page, in inches. */
const HEADER_SPACE = 0.3;

/** Says in a sheet how it is printed. */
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

/** One page is what a file means when it says nothing. */
function toFile(count: number): number | undefined {
  return count === 1 ? undefined : count;
}

/** Sets fields of a node, which is made if there is none yet. */
function setIn(node: EditedField, fields: Readonly<Record<string, unknown>>): void {
  if (!node.value) node.set({});
  for (const [name, value] of Object.entries(fields)) node.at(name).set(value);
}
