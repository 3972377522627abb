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
import type { Plugin } from "../../host/Plugin.ts";
import { drawAssets } from "../../tools/assets/drawAssets.tsx";
import { logSelectedCells } from "../../tools/cells/logSelectedCells.tsx";
import { clipboardInspector } from "../../tools/clipboard/clipboardInspector.ts";
import { commandRecorder } from "../../tools/commands/commandRecorder.ts";
import { commandsInspector } from "../../tools/commands/commandsInspector.tsx";
import { consoleExposer } from "../../tools/console/consoleExposer.ts";
import { pdfPlugin } from "../../tools/pdf/pdfPlugin.tsx";
import { localSnapshots } from "../../tools/snapshots/localSnapshots.tsx";
import { viewportPlugin } from "../../viewport/viewportPlugin.ts";
import { editorPlugins, localEditorPlugins } from "../profilePlugins.ts";
import { telemetryApi } from "./telemetryApi.ts";

/** The plugins for workbooks, in windows of the application and in web pages. */
export const sharedSpreadsheetPlugins: readonly Plugin[] = [
  ...editorPlugins,
  viewportPlugin({ element: () => workbookOpening.renderer?.element }),
  clipboardInspector,
  logSelectedCells,
  telemetryApi,
  drawAssets,
  commandsInspector(commandManager.emitter, { afterModelChange: true, failure: true, refusal: true }),
  commandRecorder(commandManager.emitter, ["afterModelChange", "failure", "refusal"], (key) =>
    ["model", "before"].includes(key),
  ),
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

/** The plugins for windows with a workbook. */
export const spreadsheetPlugins: readonly Plugin[] = [
  ...sharedSpreadsheetPlugins,
  ...localEditorPlugins,
  localSnapshots({
    snapshotStorageKey: "zrv-spreadsheet-snapshot",
    ooxmlExtension: "xlsx",
    defaultJsonFilename: "spreadsheet.json",
  }),
  pdfPlugin((title, signal) => desktopService.renderPdf!(title, signal)),
];
