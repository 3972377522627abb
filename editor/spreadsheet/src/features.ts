import {
  type Feature,
  fileFeature,
  helpFeature,
  modeFeature,
  printFeature,
  regionNavigation,
  testApiFeature,
  undoFeature,
} from "@zorvy/editor-shared";
import { calculationStore } from "./calculation/CalculationStore.ts";
import { cellEditorFeature } from "./cellEditor/cellEditorFeature.ts";
import { cellHistory } from "./cellEditor/cellHistory.ts";
import { cellsFeature } from "./cells/cellsFeature.ts";
import { chartsFeature } from "./charts/chartsFeature.ts";
import { clipboardFeature } from "./clipboard/clipboardFeature.ts";
import { commentsFeature } from "./comments/commentsFeature.ts";
import { drawingsStore } from "./drawings/DrawingsStore.ts";
import { drawingsFeature } from "./drawings/drawingsFeature.ts";
import { refusalNotice } from "./editing/refusals.ts";
import { filtersFeature } from "./filters/filtersFeature.ts";
import { formattingFeature } from "./formatting/formattingFeature.ts";
import { gridFeature } from "./grid/gridFeature.ts";
import { hoverCardFeature } from "./hoverCard/hoverCardFeature.ts";
import { linksFeature } from "./links/linksFeature.ts";
import { picturesFeature } from "./pictures/picturesFeature.ts";
import { printSnapshotService } from "./printing/PrintSnapshotService.ts";
import { sheetSearch } from "./search/sheetSearch.ts";
import { selectionFeature } from "./selection/selectionFeature.ts";
import { sheetsFeature } from "./sheets/sheetsFeature.ts";
import { sortingFeature } from "./sorting/sortingFeature.ts";
import { totalsFeature } from "./totals/totalsFeature.ts";
import { valueListsFeature } from "./valueLists/valueListsFeature.ts";
import { viewFeature } from "./view/viewFeature.ts";

/** What acts on cells. */
const cellFeatures: readonly Feature[] = [
  cellEditorFeature,
  selectionFeature,
  clipboardFeature,
  cellsFeature,
  formattingFeature,
  totalsFeature,
  viewFeature,
  sortingFeature,
  // Before the filters, whose key opens a list too.
  valueListsFeature,
  filtersFeature,
  commentsFeature,
  sheetSearch,
  linksFeature,
  hoverCardFeature,
];

/** The context menu of a chart or a picture goes without what is done to cells. Both can be copied. */
function onlyForCells(feature: Feature): Feature {
  if (feature === clipboardFeature) return feature;
  const contextMenu = feature.contextMenu?.map((group) => ({
    ...group,
    isShown: () => !drawingsStore.selectedDrawing && (group.isShown?.() ?? true),
  }));
  return { ...feature, contextMenu };
}

/** All that the editor of workbooks can do. Where features share a key the earlier one is asked first. */
export const features: readonly Feature[] = [
  // What every editor has.
  fileFeature,
  modeFeature,
  regionNavigation,
  helpFeature,
  printFeature(printSnapshotService),
  undoFeature(cellHistory),
  { services: [refusalNotice] },
  // What the user sees of the workbook.
  sheetsFeature,
  gridFeature,
  // Before the cells, whose keys a selected drawing takes.
  drawingsFeature,
  picturesFeature,
  chartsFeature,
  ...cellFeatures.map(onlyForCells),
  { services: [calculationStore] },
  // Off until a test switches it on.
  testApiFeature(() => import("./testApi.ts")),
];
