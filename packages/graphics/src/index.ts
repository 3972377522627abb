/**
 * The drawing functions of the editors: fonts, text measurement, painting on the screen and in PDF files, pictures, and
 * the viewport.
 *
 *     await fontRegistry.loadFonts(looks);
 *     const { width, baselineY } = textMeasurer.measure("слово", look);
 *
 *     const paint = (context: DrawingContext) => paintText(context, "слово", x, y + baselineY, look);
 *     paint(toDrawingContext(canvas.getContext("2d")!));
 *
 *     const pdf = await createPdf({ title });
 *     await pdf.addPage(794, 1123, paint);
 *     const file = await pdf.finish();
 *
 * All sizes are in pixels at zoom 1, 96 per inch. Font strings contain the family from the file. The registry decides
 * whether that family or a substitute draws the text.
 */

// Fonts.

export type { FontKind } from "./fonts/catalogue/fallbackFamiliesOf.ts";
export { primaryFamilies, substituteFamilies } from "./fonts/catalogue/fontCatalogue.ts";
export { symbolFamilies, toUnicodeSymbols } from "./fonts/catalogue/symbolFamilies.ts";
export {
  type ExactFontDefinition,
  ExactFontLoader,
  type ExactFontStatus,
} from "./fonts/exact/ExactFontLoader.ts";
export type { FontCoverage } from "./fonts/exact/FontCoverage.ts";
export { setFontKinds } from "./fonts/faces/findFaces.ts";
export { fontRegistry } from "./fonts/registry/FontRegistry.ts";
export {
  buildFontString,
  defaultFontFamily,
  defaultFontSize,
  defaultTextColor,
  pixelsToPoints,
  pointsToPixels,
} from "./fonts/strings/buildFontString.ts";
export {
  type FontAttributes,
  type FontStringHolder,
  fontStyleResolver,
  getFontSizeForDisplay,
} from "./fonts/strings/FontStyleResolver.ts";
export { parseFontString } from "./fonts/strings/parseFontString.ts";

// Text measurement.

export { fontRuler } from "./text/FontRuler.ts";
export { graphemeAt, graphemesOf } from "./text/graphemes.ts";
export { type TextMeasure, textMeasurer } from "./text/LayoutTextMeasurer.ts";

// Drawing contexts and painting.

export type { Box } from "./drawing/Box.ts";
export { borderLineWidths } from "./drawing/borderLineWidths.ts";
export type { DrawingContext, Picture } from "./drawing/DrawingContext.ts";
export { fillBox, snapToPixel, snapWidthToPixels } from "./drawing/devicePixels.ts";
export type { Edges } from "./drawing/Edges.ts";
export { type Direction, paintRule, paintStripe } from "./drawing/paintRule.ts";
export { paintText } from "./drawing/paintText.ts";
export { type Rule, type Stripe, stripesOf, totalWidthOf } from "./drawing/Rule.ts";
export { toDrawingContext } from "./drawing/toDrawingContext.ts";
export { withClip } from "./drawing/withClip.ts";
export { createPdf, loadPdfWriter, type PageListener } from "./pdf/createPdf.ts";
export type { PdfFile, PdfOptions } from "./pdf/PdfFile.ts";

// Pictures.

export { AssetManagerBase, assetManager } from "./pictures/AssetManagerBase.ts";
export { AssetRecord, parseAssetId } from "./pictures/AssetRecord.ts";
export { decodePicture, findDecodedPicture, measurePicture, placeholderPicture } from "./pictures/decodePicture.ts";
export { type FramedPicture, paintFramedPicture } from "./pictures/paintFramedPicture.ts";
export { toPortablePicture } from "./pictures/toPortablePicture.ts";
export { toVisiblePng } from "./pictures/toVisiblePng.ts";

// Scrolling and zoom.

export { Viewport, viewport } from "./viewport/Viewport.ts";
export type { Point, Size } from "./viewport/ViewRect.ts";
