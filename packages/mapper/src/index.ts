/**
 * Fonts, text measuring and painting, for the screen and for PDF files.
 *
 *     await fontRegistry.loadFonts(runToEnd(findUsedStyles(document)));
 *     const { width, baselineY } = textMeasurer.measure("слово", node.renderStyle);
 *
 *     const paint = (context: DrawingContext) => paintText(context, "слово", x, y + baselineY, node.renderStyle);
 *     paint(toDrawingContext(canvas.getContext("2d")!));
 *
 *     const pdf = await createPdf({ title });
 *     await pdf.addPage(794, 1123, paint);
 *     const file = await pdf.finish();
 *
 * All sizes are pixels at zoom 1, 96 to an inch. Font strings name the family that the document names: whether the user's
 * machine has it, or something else draws its text, is the registry's business.
 */

// Fonts.

export type { FontFamilyRecord, FontLicense, FontMetrics } from "./fonts/catalogue/FontFamilyRecord.ts";
export { isRestricted } from "./fonts/catalogue/FontFamilyRecord.ts";
export { fontCatalogue, primaryFamilies, substituteFamilies } from "./fonts/catalogue/fontCatalogue.ts";
export {
  type ExactFontDefinition,
  ExactFontLoader,
  type ExactFontStatus,
} from "./fonts/exact/ExactFontLoader.ts";
export type { FontCoverage } from "./fonts/exact/FontCoverage.ts";
export { type FontEntry, FontRegistry, fontRegistry } from "./fonts/registry/FontRegistry.ts";
export { findUsedStyles } from "./fonts/registry/findUsedStyles.ts";

// How much room text takes.

export type { FamilyHeight } from "./text/FamilyHeight.ts";
export { type FontRuler, fontRuler } from "./text/FontRuler.ts";
export { LayoutTextMeasurer, type TextLook, type TextMeasure, textMeasurer } from "./text/LayoutTextMeasurer.ts";

// What pages are painted on.

export type { DrawingContext, Picture } from "./drawing/DrawingContext.ts";
export { lineProfile } from "./drawing/lineProfile.ts";
export { paintText } from "./drawing/paintText.ts";
export { toDrawingContext } from "./drawing/toDrawingContext.ts";
export { createPdf, loadPdfWriter } from "./pdf/createPdf.ts";
export type { PdfFile, PdfOptions } from "./pdf/PdfFile.ts";

// The pages.

export { DocumentLayout } from "./layout/DocumentLayout.ts";
export { layoutExtras } from "./layout/LayoutExtras.ts";
export type {
  BlockLayout,
  Box,
  CellLayout,
  ColumnLayout,
  Decoration,
  FigureLayout,
  FloatLayout,
  FlowLayout,
  FormulaLayout,
  InsetLayout,
  LineLayout,
  LinePiece,
  MarkPiece,
  NotesLayout,
  PageLayout,
  ParagraphLayout,
  PicturePiece,
  RowLayout,
  ShapeLayout,
  StoryLayout,
  TableLayout,
  TabPiece,
  TextPiece,
} from "./layout/PageLayout.ts";
export { readSectionSetup } from "./layout/page/SectionSetup.ts";
export { readParagraphFormat, SINGLE_LINE } from "./layout/paragraph/ParagraphFormat.ts";
export { isSoundGrid } from "./layout/table/columnWidths.ts";

// Where the model stands on them.

export { readFieldText } from "./layout/paragraph/fieldText.ts";
export { contains, distanceTo, type PagePoint, turnBox } from "./projection/boxes.ts";
export { charactersOf, getCursorByOffset } from "./projection/characters.ts";
export { findGridLineRange } from "./projection/findGridLineRange.ts";
export { findLineBeyond, firstLineOn, outerFlowOf } from "./projection/findLine.ts";
export { hitPage, type PageHit, type PlacedPicture, picturesOn } from "./projection/hitPage.ts";
export { type PlacedCell, type PlacedLine, type PlacedTable, placesOn } from "./projection/placesOn.ts";
export { caretBoxOf, type Projection, projectCell, projectCursor } from "./projection/projectCursor.ts";
export { cellBoxes, paragraphBoxes, rangeBoxes } from "./projection/rangeBoxes.ts";
export { type Stretch, stretchBoxes } from "./projection/stretchBoxes.ts";
export { graphemeAt, graphemes } from "./text/graphemes.ts";
