/** What shows a sheet: where everything lies on it, its cells and charts, its headers, and what lies over them. */

export type { CellLook } from "./cells/CellLook.ts";
export { CellLooks } from "./cells/CellLooks.ts";
export { computeSheetRowHeights, type RowFitter, rowFitter } from "./cells/computeSheetRowHeights.ts";
export { fitColumnWidthsToContent } from "./cells/fitColumnWidthsToContent.ts";
export { loadCellPicture } from "./cells/loadCellPicture.ts";
export { neededRowHeight } from "./cells/neededRowHeight.ts";
export { paintCells } from "./cells/paintCells.ts";
export { toFormattedText } from "./cells/toFormattedText.ts";
export type { ChartElement } from "./charts/buildChartConfig.ts";
export { buildChartRenderOptions, type ChartRenderOptions } from "./charts/buildChartRenderOptions.ts";
export { type ChartPlace, ChartView } from "./charts/ChartView.ts";
export { type ChartEditing, chartRangeHighlights, type RangeHighlight } from "./charts/chartRangeHighlights.ts";
export { drawChartPicture } from "./charts/drawChartPicture.ts";
export { DrawingsLayer, type DrawingsState } from "./drawings/DrawingsLayer.ts";
export { type DrawingItem, drawingItemsOf } from "./drawings/drawingItemsOf.ts";
export { findDrawingAtPoint, toDrawingPoint } from "./drawings/findDrawingAtPoint.ts";
export { moveDrawing, nudgeDrawing } from "./drawings/moveDrawing.ts";
export { pictureOfAnchor } from "./drawings/pictureOfAnchor.ts";
export { placementOf } from "./drawings/placementOf.ts";
export type { RotatedRect } from "./drawings/RotatedRect.ts";
export { findResizeControl, type ResizeControl, resizeDrawing } from "./drawings/resizeDrawing.ts";
export { type FontUnits, fontUnitsOf } from "./geometry/fontUnitsOf.ts";
export { getRangeRect } from "./geometry/getRangeRect.ts";
export { LineOffsets } from "./geometry/LineOffsets.ts";
export { layOutPanes, type Pane, type PaneKey } from "./geometry/layOutPanes.ts";
export {
  columnOffsets,
  HEADER_HEIGHT,
  rowOffsets,
  type SheetGeometry,
} from "./geometry/SheetGeometry.ts";
export { type HiddenMarker, hiddenMarkers } from "./headers/hiddenMarkers.ts";
export {
  buildUserRects,
  type Collaborator,
  collaboratorNodes,
  findHoveredUsers,
  type UserRect,
} from "./overlays/collaborators.ts";
export { commentMarkerNodes } from "./overlays/commentMarkerNodes.ts";
export { copiedFrameNodes } from "./overlays/copiedFrameNodes.ts";
export { type Drags, dragNodes, type LineMove, type LineResize } from "./overlays/dragNodes.ts";
export { frozenEdgeNodes } from "./overlays/frozenEdgeNodes.ts";
export { type FramedRange, rangeFrameNodes, referenceColors } from "./overlays/rangeFrameNodes.ts";
export { selectionNodes } from "./overlays/selectionNodes.ts";
export { loadWorkbookFonts } from "./pages/loadWorkbookFonts.ts";
export type { PageSetup, PrintScale } from "./pages/PageSetup.ts";
export { PrintedWorkbook } from "./pages/PrintedWorkbook.ts";
export type { PrintPage } from "./pages/PrintPage.ts";
export { renderPrintPages } from "./pages/renderPrintPages.ts";
export { GridRenderer } from "./scene/GridRenderer.ts";
export type { GridState } from "./scene/GridState.ts";
export { SceneGraph, type SceneNode, type SceneSource } from "./scene/SceneGraph.ts";
export type { SheetView } from "./scene/SheetView.ts";
export { FormattedText, type Segment, type SegmentFont } from "./text/FormattedText.ts";
