import { clipboardService, editorSelection } from "@zorvy/document-editor/diagnostics";
import { commandManager } from "@zorvy/document-editor/editing";
import { documentView, fileStore, renderDocument } from "@zorvy/document-editor/view";
import { appStore, documentHost, featureFlags, frameStore, userSettingsStore } from "@zorvy/editor-shared";
import { modelNodeRegistry } from "@zorvy/zizove";
import { drawAssets } from "../assets/drawAssets.tsx";
import { clipboardInspector } from "../clipboard/clipboardInspector.ts";
import { commandRecorder } from "../commands/commandRecorder.ts";
import { commandsInspector } from "../commands/commandsInspector.tsx";
import { consoleExposer } from "../console/consoleExposer.ts";
import { desktopPlugins } from "../desktop/desktopPlugins.ts";
import { fieldsTab } from "../fields/fieldsTab.tsx";
import type { Plugin } from "../host/Plugin.ts";
import { locations } from "../locations/locations.tsx";
import { shapeOuts } from "../pages/shapeOuts.ts";
import { pdfPlugin } from "../pdf/pdfPlugin.tsx";
import { mouseInput } from "../pointer/mouseInput.tsx";
import { trackPointer } from "../pointer/trackPointer.tsx";
import { modelPrinters } from "../printers/modelPrinters.ts";
import { editorPlugins } from "../profiles/profilePlugins.ts";
import { profilingTab } from "../profiling/profilingTab.tsx";
import { recoveryPlugin } from "../recovery/recoveryPlugin.tsx";
import { revisionInversion } from "../revisions/revisionInversion.tsx";
import { searchPlugin } from "../search/searchPlugin.tsx";
import { localSnapshots } from "../snapshots/localSnapshots.tsx";
import { spellcheckingPlugin } from "../spelling/spellcheckingPlugin.tsx";
import { treeWindow } from "../tree/treeWindow.tsx";
import { telemetryApi } from "./telemetryApi.ts";

/** What a text document has in the application's own window, and in a page that a server serves. */
export const sharedDocumentPlugins: readonly Plugin[] = [
  ...editorPlugins,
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
  commandRecorder(commandManager.emitter, ["afterModelChange", "failure"]),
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
      documentHost,
      documentView,
      editorSelection,
      featureFlags,
      fileStore,
      frameStore,
      modelNodeRegistry,
      userSettingsStore,
    },
  }),
];

/** The plugins of the window that shows a text document. */
export const documentPlugins: readonly Plugin[] = [
  ...sharedDocumentPlugins,
  ...desktopPlugins,
  profilingTab,
  localSnapshots({
    snapshotStorageKey: "zrv-document-snapshot",
    oldSnapshotLocalStorageKey: "zrv-snapshot",
    ooxmlExtension: "docx",
    defaultJsonFilename: "document.json",
  }),
  locations(),
  recoveryPlugin(),
];
