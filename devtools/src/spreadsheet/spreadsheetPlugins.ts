import {
  appStore,
  desktopService,
  documentHost,
  featureFlags,
  frameStore,
  userSettingsStore,
} from "@zorvy/editor-shared";
import { calculationStore, clipboardService, scrollStore } from "@zorvy/spreadsheet-editor/diagnostics";
import { commandManager, selectionStore, sheetsStore, workbookOpening } from "@zorvy/spreadsheet-editor/shared";
import { drawAssets } from "../assets/drawAssets.tsx";
import { logSelectedCells } from "../cells/logSelectedCells.tsx";
import { clipboardInspector } from "../clipboard/clipboardInspector.ts";
import { commandRecorder } from "../commands/commandRecorder.ts";
import { commandsInspector } from "../commands/commandsInspector.tsx";
import { consoleExposer } from "../console/consoleExposer.ts";
import { desktopPlugins } from "../desktop/desktopPlugins.ts";
import type { Plugin } from "../host/Plugin.ts";
import { locations } from "../locations/locations.tsx";
import { pdfPlugin } from "../pdf/pdfPlugin.tsx";
import { editorPlugins } from "../profiles/profilePlugins.ts";
import { profilingTab } from "../profiling/profilingTab.tsx";
import { recoveryPlugin } from "../recovery/recoveryPlugin.tsx";
import { localSnapshots } from "../snapshots/localSnapshots.tsx";

/** What a workbook has in the application's own window, and in a page that a server serves. */
export const sharedSpreadsheetPlugins: readonly Plugin[] = [
  ...editorPlugins,
  clipboardInspector,
  logSelectedCells,
  drawAssets,
  commandsInspector(commandManager.emitter, { afterModelChange: true, failure: true, refusal: true }),
  commandRecorder(commandManager.emitter, ["afterModelChange", "failure", "refusal"]),
  consoleExposer({
    subject: "таблицы",
    values: {
      appStore,
      calculationStore,
      clipboardService,
      commandManager,
      documentHost,
      featureFlags,
      frameStore,
      scrollStore,
      selectionStore,
      sheetsStore,
      userSettingsStore,
      workbookOpening,
    },
  }),
];

/** The plugins of the window that shows a workbook. */
export const spreadsheetPlugins: readonly Plugin[] = [
  ...sharedSpreadsheetPlugins,
  ...desktopPlugins,
  profilingTab,
  localSnapshots({
    snapshotStorageKey: "zrv-spreadsheet-snapshot",
    ooxmlExtension: "xlsx",
    defaultJsonFilename: "spreadsheet.json",
  }),
  locations(),
  recoveryPlugin(),
  pdfPlugin((title, signal) => desktopService.renderPdf!(title, signal)),
];
