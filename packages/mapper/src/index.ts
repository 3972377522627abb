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
  InsetLayout,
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
export { isSoundGrid } from "./layout/table/columnWidths.ts";

// Positions of the model on the pages.

export { readFieldText } from "./layout/paragraph/readFieldText.ts";
export { contains, distanceTo, turnBox } from "./projection/boxes.ts";
export { charactersOf, getCursorByOffset } from "./projection/characters.ts";
export { findGridLineRange } from "./projection/findGridLineRange.ts";
export { columnOf, findLineBeyond, firstLineOn } from "./projection/findLine.ts";
export { hitPage, type PageHit } from "./projection/hitPage.ts";
export {
  angleOf,
  boundingBoxOf,
  isOnFrame,
  type PictureFrame,
  turned,
  withEdgesMoved,
} from "./projection/PictureFrame.ts";
export { frameOf, type PlacedPicture, picturesOn } from "./projection/picturesOn.ts";
export { type PlacedLine, type PlacedTable, placesOn } from "./projection/placesOn.ts";
export { caretBoxOf, type Projection, projectCell, projectCursor } from "./projection/projectCursor.ts";
export { cellBoxes, paragraphBoxes, rangeBoxes } from "./projection/rangeBoxes.ts";
export { type Stretch, stretchBoxes } from "./projection/stretchBoxes.ts";
