import {
  accountFeature,
  type Feature,
  fileFeature,
  helpFeature,
  modeFeature,
  printFeature,
  regionNavigation,
  saveStateFeature,
  testApiFeature,
  undoFeature,
  updatesFeature,
} from "@zorvy/editor-shared";
import { aiCellsFeature } from "./aiCells/aiCellsFeature.ts";
import { calculationStore } from "./calculation/CalculationStore.ts";
import { rowHeightFitting } from "./calculation/RowHeightFitting.ts";
import { cellEditorFeature } from "./cellEditor/cellEditorFeature.ts";
import { cellHistory } from "./cellEditor/cellHistory.ts";
import { formulaBarStore } from "./cellEditor/FormulaBarStore.ts";
import { cellsFeature } from "./cells/cellsFeature.ts";
import { chartsFeature } from "./charts/chartsFeature.ts";
import { clipboardFeature } from "./clipboard/clipboardFeature.ts";
import { commentsFeature } from "./comments/commentsFeature.ts";
import { conditionalFormatsFeature } from "./conditionalFormats/conditionalFormatsFeature.ts";
import { drawingsStore } from "./drawings/DrawingsStore.ts";
import { drawingsFeature } from "./drawings/drawingsFeature.ts";
import { rangePickStore } from "./fields/RangePickStore.ts";
import { fillingFeature } from "./filling/fillingFeature.ts";
import { filtersFeature } from "./filters/filtersFeature.ts";
import { formattingFeature } from "./formatting/formattingFeature.ts";
import { recoveryImport } from "./formulaServer/RecoveryImport.ts";
import { gridViewFeature } from "./gridView/gridViewFeature.ts";
import { hoverCardStore } from "./hoverCard/HoverCardStore.ts";
import { hoverCardFeature } from "./hoverCard/hoverCardFeature.ts";
import { importRangesFeature } from "./importRanges/importRangesFeature.ts";
import { linksFeature } from "./links/linksFeature.ts";
import { namesFeature } from "./names/namesFeature.ts";
import { picturesFeature } from "./pictures/picturesFeature.ts";
import { pivotNotice } from "./pivotTables/pivotNotice.ts";
import { printSnapshotService } from "./printing/PrintSnapshotService.ts";
import { protectionFeature } from "./protection/protectionFeature.ts";
import { refusalNotice } from "./refusals/RefusalNotice.ts";
import { sheetSearch } from "./search/sheetSearch.ts";
import { selectionStore } from "./selection/SelectionStore.ts";
import { selectionFeature } from "./selection/selectionFeature.ts";
import { sheetsFeature } from "./sheets/sheetsFeature.ts";
import { sortingFeature } from "./sorting/sortingFeature.ts";
import { totalsFeature } from "./totals/totalsFeature.ts";
import { unsupportedContentMetric } from "./usageStatistics/UnsupportedContentMetric.ts";
import { workbookApdex } from "./usageStatistics/WorkbookApdex.ts";
import { valueListsFeature } from "./valueLists/valueListsFeature.ts";
import { viewFeature } from "./view/viewFeature.ts";

/** The features for cells. */
const cellFeatures: Readonly<Record<string, Feature>> = {
  // Before the cell editor, because some of their keys take precedence.
  aiCellsFeature: aiCellsFeature(() => hoverCardStore.isOn(selectionStore.activeCell)),
  cellEditorFeature,
  selectionFeature: selectionFeature(formulaBarStore),
  clipboardFeature,
  cellsFeature,
  fillingFeature,
  formattingFeature,
  conditionalFormatsFeature,
  totalsFeature,
  viewFeature,
  sortingFeature,
  // Before the filters, which use the same key for their own list.
  valueListsFeature,
  filtersFeature,
  namesFeature,
  importRangesFeature,
  commentsFeature,
  protectionFeature,
  sheetSearch,
  linksFeature,
  hoverCardFeature,
};

/**
 * Disables a feature for cells while a chart or a picture is selected. The clipboard stays enabled, because both can be
 * copied.
 */
function onlyForCells(feature: Feature): Feature {
  if (feature === clipboardFeature) return feature;
  const withoutDrawing = (isAllowed?: () => boolean) => () => !drawingsStore.selectedDrawing && (isAllowed?.() ?? true);
  return {
    ...feature,
    actions: feature.actions?.map((action) =>
      action.edits || feature === cellFeatures.selectionFeature
        ? { ...action, isEnabled: withoutDrawing(action.isEnabled) }
        : action,
    ),
    contextMenu: feature.contextMenu?.map((group) => ({ ...group, isShown: withoutDrawing(group.isShown) })),
  };
}

/**
 * All features of the workbook editor by the names of their modules. If features share a key, the earlier one takes
 * precedence.
 */
export const features: Readonly<Record<string, Feature>> = {
  // Features of every editor.
  fileFeature,
  saveStateFeature,
  accountFeature,
  modeFeature,
  helpFeature,
  updatesFeature,
  printFeature: printFeature(printSnapshotService),
  undoFeature: undoFeature(cellHistory),
  notices: { services: [refusalNotice, pivotNotice, recoveryImport] },
  // The visible parts of the workbook.
  sheetsFeature,
  gridViewFeature,
  // Before the cells, because a selected drawing takes precedence for keys, and a selected chart title over the
  // drawing.
  chartsFeature,
  drawingsFeature,
  regionNavigation,
  rangePicking: { services: [rangePickStore] },
  picturesFeature,
  ...Object.fromEntries(Object.entries(cellFeatures).map(([name, feature]) => [name, onlyForCells(feature)])),
  calculation: { services: [calculationStore, rowHeightFitting, workbookApdex, unsupportedContentMetric] },
  // Disabled until a test enables it.
  testApiFeature: testApiFeature(() => import("./testApi.ts")),
};
