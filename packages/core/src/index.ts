/** Displays laid-out pages on the screen and writes them to PDF files. */

export { loadEquations } from "./equations/loadEquations.ts";
export { deletedColor, insertedColor } from "./painting/textColor.ts";
export { preloadPdf, renderPdf } from "./pdf/renderPdf.ts";
export { activeHeaderFooter } from "./screen/ActiveHeaderFooter.ts";
export { contentAlignment, PAGE_PADDING } from "./screen/ContentAlignment.ts";
export { LayoutBuilder } from "./screen/LayoutBuilder.ts";
export { boxesToShapes, type OverlayLayer, type OverlayShape, overlayLayers } from "./screen/OverlayLayer.ts";
export { PagePortal } from "./screen/PagePortal.ts";
export { PagesView } from "./screen/PagesView.ts";
export { viewSettings } from "./screen/ViewSettings.ts";
