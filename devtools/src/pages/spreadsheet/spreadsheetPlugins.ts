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
import { assetsPlugin } from "../../tools/assets/assetsPlugin.tsx";
import { logSelectedCellsPlugin } from "../../tools/cells/logSelectedCellsPlugin.tsx";
import { clipboardInspectorPlugin } from "../../tools/clipboard/clipboardInspectorPlugin.ts";
import { commandRecorderPlugin } from "../../tools/commands/commandRecorderPlugin.ts";
import { commandsInspectorPlugin } from "../../tools/commands/commandsInspectorPlugin.tsx";
import { consoleExposerPlugin } from "../../tools/console/consoleExposerPlugin.ts";
import { pdfPlugin } from "../../tools/pdf/pdfPlugin.tsx";
import { localSnapshotsPlugin } from "../../tools/snapshots/localSnapshotsPlugin.tsx";
import { viewportPlugin } from "../../viewport/viewportPlugin.ts";
import { editorPlugins, localEditorPlugins } from "../commonPlugins.ts";
import { telemetryPlugin } from "./telemetryPlugin.ts";

/** The plugins for workbooks, in windows of the application and in web pages. */
export const sharedSpreadsheetPlugins: readonly Plugin[] = [
  ...editorPlugins,
  viewportPlugin({ element: () => workbookOpening.renderer?.element }),
  clipboardInspectorPlugin,
  logSelectedCellsPlugin,
  telemetryPlugin,
  assetsPlugin,
  commandsInspectorPlugin(commandManager.emitter, { afterModelChange: true, failure: true, refusal: true }),
  commandRecorderPlugin(commandManager.emitter, ["afterModelChange", "failure", "refusal"], (key) =>
    ["model", "before"].includes(key),
  ),
  consoleExposerPlugin({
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
  localSnapshotsPlugin({
    snapshotStorageKey: "zrv-spreadsheet-snapshot",
    ooxmlExtension: "xlsx",
    defaultJsonFilename: "spreadsheet.json",
  }),
  pdfPlugin((title, signal) => desktopService.renderPdf!(title, signal)),
];
