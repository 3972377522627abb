import { fontRegistry } from "@zorvy/graphics";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** Waits for the fonts of all cells: a text that is measured with a stand-in has another width on paper. */
export async function loadWorkbookFonts({ styleSheet, sst }: SpreadsheetModel): Promise<void> {
  const fonts = new Map<string, { fontFamily: string; fontStyle: string; fontWeight: string }>();
  const add = (fontFamily: string | undefined, isBold = false, isItalic = false) => {
    if (!fontFamily) return;
    const [fontStyle, fontWeight] = [isItalic ? "italic" : "normal", isBold ? "bold" : "normal"];
    fonts.set(`${fontStyle} ${fontWeight} ${fontFamily}`, { fontFamily, fontStyle, fontWeight });
  };
  for (const { name, b, i } of styleSheet.fonts?.font ?? []) add(name, b, i);
  for (const item of sst.si) {
    if (typeof item !== "string") for (const { rPr } of item.r) add(rPr?.rFont, rPr?.b, rPr?.i);
  }
  await fontRegistry.loadFonts(fonts.values());
}
