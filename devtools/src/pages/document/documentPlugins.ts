import { clipboardService, debugDrawOptions, editorSelection, recordTimes } from "@zorvy/document-editor/diagnostics";
import { commandManager } from "@zorvy/document-editor/editing";
import { documentView, fileStore, renderDocument } from "@zorvy/document-editor/view";
import { appStore, documentHost, featureFlags, frameStore, userSettingsStore } from "@zorvy/editor-shared";
import { documentSnapshotKeys } from "@zorvy/editor-shared/snapshots";
import { viewport } from "@zorvy/graphics";
import { measureState } from "@zorvy/signals";
import { modelNodeRegistry } from "@zorvy/zizove";
import type { Plugin } from "../../host/Plugin.ts";
import { drawAssets } from "../../tools/assets/drawAssets.tsx";
import { clipboardInspector } from "../../tools/clipboard/clipboardInspector.ts";
import { commandRecorder } from "../../tools/commands/commandRecorder.ts";
import { commandsInspector } from "../../tools/commands/commandsInspector.tsx";
import { consoleExposer } from "../../tools/console/consoleExposer.ts";
import { fieldsTab } from "../../tools/fields/fieldsTab.tsx";
import { pdfPlugin } from "../../tools/pdf/pdfPlugin.tsx";
import { mouseInput } from "../../tools/pointer/mouseInput.tsx";
import { trackPointer } from "../../tools/pointer/trackPointer.tsx";
import { modelPrinters } from "../../tools/printers/modelPrinters.ts";
import { revisionInversion } from "../../tools/revisions/revisionInversion.tsx";
import { searchPlugin } from "../../tools/search/searchPlugin.tsx";
import { shapeOuts } from "../../tools/shapeOuts/shapeOuts.ts";
import { localSnapshots } from "../../tools/snapshots/localSnapshots.tsx";
import { spellcheckingPlugin } from "../../tools/spelling/spellcheckingPlugin.tsx";
import { treeWindow } from "../../tools/tree/treeWindow.tsx";
import { viewportPlugin } from "../../viewport/viewportPlugin.ts";
import { editorPlugins, localEditorPlugins } from "../profilePlugins.ts";
import { telemetryApi } from "./telemetryApi.ts";

/** The plugins for text documents, in windows of the application and in web pages. */
export const sharedDocumentPlugins: readonly Plugin[] = [
  ...editorPlugins,
  viewportPlugin({ element: () => viewport.element }),
  treeWindow,
  fieldsTab,
  mouseInput,
  trackPointer,
  pdfPlugin(renderDocument),
  telemetryApi,
  drawAssets,
  shapeOuts,
  clipboardInspector,
  commandsInspector(commandManager.emitter, { afterModelChange: true, failure: true }),
  commandRecorder(commandManager.emitter, [
    "afterModelChange",
    "failure",
    ...(commandManager.isEGWalkerCommandManager ? ["afterSetCriticalFrontier"] : []),
  ]),
  revisionInversion,
  searchPlugin,
  spellcheckingPlugin,
  modelPrinters,
  consoleExposer({
    subject: "документа",
    values: {
      appStore,
      clipboardService,
      commandManager,
      debugDrawOptions,
      documentHost,
      documentView,
      editorSelection,
      featureFlags,
      fileStore,
      frameStore,
      measureState,
      modelNodeRegistry,
      userSettingsStore,
    },
    loadMore: async () => ({ timeMetrics: recordTimes() }),
  }),
];

/** The plugins for windows with a text document. */
export const documentPlugins: readonly Plugin[] = [
  ...sharedDocumentPlugins,
  ...localEditorPlugins,
  localSnapshots({
    ...documentSnapshotKeys,
    ooxmlExtension: "docx",
    defaultJsonFilename: "document.json",
  }),
];
