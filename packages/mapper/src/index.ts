/**
 * Lays out text documents into lines, tables and pages, and converts between positions in the model and on these pages.
 */

export { findUsedStyles } from "./fonts/findUsedStyles.ts";

// Layout.

export { DocumentLayout } from "./layout/DocumentLayout.ts";
export { layoutExtras } from "./layout/LayoutExtras.ts";
export type {
  BlockLayout,
  CellLayout,
  ColumnLayout,
  EquationLayout,
  FigureLayout,
  FloatLayout,
  FlowLayout,
  FlowWithFloatsLayout,
  LineLayout,
  LinePiece,
  NotesLayout,
  PageLayout,
  ParagraphLayout,
  RowLayout,
  ShapeLayout,
  TableLayout,
  TabPiece,
  TextPiece,
} from "./layout/PageLayout.ts";
export { readSectionSetup } from "./layout/page/SectionSetup.ts";
export { readParagraphFormat, SINGLE_LINE } from "./layout/paragraph/ParagraphFormat.ts";
export { isValidGrid } from "./layout/table/columnWidths.ts";

// Positions of the model on the pages.

export { readFieldText } from "./layout/paragraph/readFieldText.ts";
export { containsPoint, distanceToRange, flowBoxToPage } from "./projection/boxes.ts";
export { type CharacterRange, characterRangeBoxes } from "./projection/characterRangeBoxes.ts";
export { charactersOf, getCursorByOffset } from "./projection/characters.ts";
export { findGridLineRange } from "./projection/findGridLineRange.ts";
export { columnOfLine, findFirstLine, findLineAboveOrBelow } from "./projection/findLine.ts";
export { findPagePositions, type PlacedLine, type PlacedTable } from "./projection/findPagePositions.ts";
export { findPictureFrame, findPictures, type PlacedPicture } from "./projection/findPictures.ts";
export { hitPage, type PageHit } from "./projection/hitPage.ts";
export {
  boundingBoxOf,
  isOnFrame,
  moveFrameEdges,
  type PictureFrame,
  pictureAngleOf,
  rotateVector,
} from "./projection/PictureFrame.ts";
export { caretBoxOf, type ProjectedCursor, projectCell, projectCursor } from "./projection/projectCursor.ts";
export { cellBoxes, paragraphBoxes, rangeBoxes } from "./projection/rangeBoxes.ts";
