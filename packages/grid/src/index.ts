/** Displays sheets: their geometry, cells, charts, headers, and everything that is drawn over them. */

export { findListButton } from "./cells/findListButton.ts";
export { loadCellPicture } from "./cells/loadCellPicture.ts";
export { chartRangeHighlights } from "./charts/chartRangeHighlights.ts";
export { buildChartRenderOptions, type ChartRenderOptions } from "./charts/reading/buildChartRenderOptions.ts";
export type { ChartText } from "./charts/reading/readTitle.ts";
export { refreshChartCaches } from "./charts/reading/refreshChartCaches.ts";
export type { ChartElement } from "./charts/rendering/buildChartConfig.ts";
export { drawChartPicture } from "./charts/rendering/drawChartPicture.ts";
export { titleBoxOf } from "./charts/rendering/layOutTitle.ts";
export { DrawingsLayer, type DrawingsState, type SelectedDrawing } from "./drawings/DrawingsLayer.ts";
export { type DrawingItem, drawingItemsOf } from "./drawings/drawingItemsOf.ts";
export { findDrawingAtPoint, isCoveredAt, toDrawingPoint } from "./drawings/findDrawingAtPoint.ts";
export { moveDrawing, nudgeDrawing } from "./drawings/moveDrawing.ts";
export { getPictureAbsence, pictureOfAnchor, watchPictureSource } from "./drawings/pictureOfAnchor.ts";
export { boundingBoxOf, boxesOverlap, type RotatedRect } from "./drawings/RotatedRect.ts";
export { findResizeControl, type ResizeControl, resizeDrawing } from "./drawings/resizeDrawing.ts";
export { isOnRotationHandle, rotateDrawing } from "./drawings/rotateDrawing.ts";
export { toDrawingPlacement } from "./drawings/toDrawingPlacement.ts";
export { computeSheetRowHeights, createRowFitter } from "./fitting/computeSheetRowHeights.ts";
export { fitColumnWidthsToContent } from "./fitting/fitColumnWidthsToContent.ts";
export { growColumnsToNumbers } from "./fitting/growColumnsToNumbers.ts";
export { keepDrawingSizes } from "./fitting/keepDrawingSizes.ts";
export { CellFormatResolver } from "./formats/CellFormatResolver.ts";
export { formatColorOf } from "./formats/CellText.ts";
export { INDENT_WIDTH, type ResolvedCellFormat } from "./formats/ResolvedCellFormat.ts";
export { toFormattedText } from "./formats/toFormattedText.ts";
export { type FontUnits, fontUnitsOf } from "./geometry/fontUnitsOf.ts";
export { getRangeRect } from "./geometry/getRangeRect.ts";
export { LineOffsets } from "./geometry/LineOffsets.ts";
export { layOutPanes, type Pane } from "./geometry/layOutPanes.ts";
export {
  columnOffsets,
  HEADER_HEIGHT,
  rowOffsets,
  type SheetGeometry,
} from "./geometry/SheetGeometry.ts";
export { type HiddenMarker, hiddenMarkers } from "./headers/hiddenMarkers.ts";
export { cellMarkerNodes } from "./overlays/cellMarkerNodes.ts";
export {
  buildUserRects,
  type Collaborator,
  collaboratorNodes,
  findHoveredUsers,
  type UserRect,
} from "./overlays/collaborators.ts";
export { copiedFrameNodes } from "./overlays/copiedFrameNodes.ts";
export { type DragPreviews, dragNodes } from "./overlays/dragNodes.ts";
export { frozenEdgeNodes } from "./overlays/frozenEdgeNodes.ts";
export { listMarkerNodes } from "./overlays/listMarkerNodes.ts";
export { loadingNodes } from "./overlays/loadingNodes.ts";
export { type FramedRange, rangeFrameNodes, referenceColors } from "./overlays/rangeFrameNodes.ts";
export { selectionNodes } from "./overlays/selectionNodes.ts";
export { loadWorkbookFonts } from "./pages/loadWorkbookFonts.ts";
export { moveToSinglePage } from "./pages/moveToSinglePage.ts";
export type { PageMargins, PageSetup, PrintScale } from "./pages/PageSetup.ts";
export { PrintedWorkbook } from "./pages/PrintedWorkbook.ts";
export type { PrintPage } from "./pages/PrintPage.ts";
export { readPrintScale } from "./pages/readPrintScale.ts";
export { renderPrintPages } from "./pages/renderPrintPages.ts";
export { SceneGraph } from "./scene/SceneGraph.ts";
export { SceneTelemetry } from "./scene/SceneTelemetry.ts";
export { GridRenderer } from "./screen/GridRenderer.ts";
export { type CommonStyles, FormattedText, type SegmentFont, type TextSegment } from "./text/FormattedText.ts";
