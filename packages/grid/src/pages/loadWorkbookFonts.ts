/*
 * Gathers the font families, with their style and weight, from the cell fonts, the rich text runs
 * of shared strings and the headers and footers of all sheets, and waits until the registry has
 * loaded them.
 */
import { fontRegistry } from "@zorvy/graphics";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { headerTextsOf, readHeaderText } from "./headerText.ts";

/**
 * Loads the fonts of all cells and headers, because text that was measured with a fallback font has another width on
 * paper.
 */
export async function loadWorkbookFonts({ styleSheet, sst, worksheet }: SpreadsheetModel): Promise<void> {
  const fonts = new Map<string, { fontFamily: string; fontStyle: string; fontWeight: string }>();
  const add = (fontFamily: string | undefined, isBold = false, isItalic = false) => {
    if (!fontFamily) return;
    const [fontStyle, fontWeight] = [isItalic ? "italic" : "normal", isBold ? "bold" : "normal"];
    // The key joins all three properties, so a font used in many places is requested once, but its
    // bold and italic variants separately.
    fonts.set(`${fontStyle} ${fontWeight} ${fontFamily}`, { fontFamily, fontStyle, fontWeight });
  };
  for (const { name, b, i } of styleSheet.fonts?.font ?? []) add(name, b, i);
  for (const item of sst.si) {
    // Plain strings have no runs and use the font of their cell.
    if (typeof item !== "string") for (const { rPr } of item.r) add(rPr?.rFont, rPr?.b, rPr?.i);
  }
  for (const text of worksheet.flatMap(headerTextsOf)) {
    const { left, center, right } = readHeaderText(text);
    for (const { fontFamily, isBold, isItalic } of [...left, ...center, ...right]) add(fontFamily, isBold, isItalic);
  }
  await fontRegistry.loadFonts(fonts.values());
}
