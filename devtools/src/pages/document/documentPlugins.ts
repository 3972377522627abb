/*
 * Puts together the plugin lists for text documents while the module loads. The longer list
 * spreads the shared one and adds the plugins that need a window of the application.
 * `editorPlugins` already contains the common plugins, so adding one of those here again would
 * list it twice. Some plugins are made by calls that receive objects of the document editor, such
 * as `renderDocument`. What those calls read directly is fixed at import:
 * `isEGWalkerCommandManager` decides once whether a third event is recorded. The viewport's
 * element, in contrast, is passed as a function and looked up when that is called.
 */
import { clipboardService, debugDrawOptions, editorSelection, recordTimes } from "@zorvy/document-editor/diagnostics";
import { commandManager } from "@zorvy/document-editor/editing";
import { documentView, fileStore, renderDocument } from "@zorvy/document-editor/view";
import { appStore, documentHost, featureFlags, frameStore, userSettingsStore } from "@zorvy/editor-shared";
import { documentSnapshotKeys } from "@zorvy/editor-shared/snapshots";
import { viewport } from "@zorvy/graphics";
import { measureState } from "@zorvy/signals";
import { modelNodeRegistry } from "@zorvy/zizove";
import type { Plugin } from "../../host/Plugin.ts";
import { assetsPlugin } from "../../tools/assets/assetsPlugin.tsx";
import { clipboardInspectorPlugin } from "../../tools/clipboard/clipboardInspectorPlugin.ts";
import { commandRecorderPlugin } from "../../tools/commands/commandRecorderPlugin.ts";
import { commandsInspectorPlugin } from "../../tools/commands/commandsInspectorPlugin.tsx";
import { consoleExposerPlugin } from "../../tools/console/consoleExposerPlugin.ts";
import { fieldsTab } from "../../tools/fields/fieldsTab.tsx";
import { pdfPlugin } from "../../tools/pdf/pdfPlugin.tsx";
import { mouseInputPlugin } from "../../tools/pointer/mouseInputPlugin.tsx";
import { trackPointerPlugin } from "../../tools/pointer/trackPointerPlugin.tsx";
import { modelPrintersPlugin } from "../../tools/printers/modelPrintersPlugin.ts";
import { revisionInversionPlugin } from "../../tools/revisions/revisionInversionPlugin.tsx";
import { searchPlugin } from "../../tools/search/searchPlugin.tsx";
import { shapeOutsPlugin } from "../../tools/shapeOuts/shapeOutsPlugin.ts";
import { localSnapshotsPlugin } from "../../tools/snapshots/localSnapshotsPlugin.tsx";
import { spellcheckingPlugin } from "../../tools/spelling/spellcheckingPlugin.tsx";
import { treeWindow } from "../../tools/tree/treeWindow.tsx";
import { viewportPlugin } from "../../viewport/viewportPlugin.ts";
import { editorPlugins, localEditorPlugins } from "../commonPlugins.ts";
import { telemetryPlugin } from "./telemetryPlugin.ts";

/** The plugins for text documents, in windows of the application and in web pages. */
export const sharedDocumentPlugins: readonly Plugin[] = [
  ...editorPlugins,
  viewportPlugin({ element: () => viewport.element }),
  treeWindow,
  fieldsTab,
  mouseInputPlugin,
  trackPointerPlugin,
  pdfPlugin(renderDocument),
  telemetryPlugin,
  assetsPlugin,
  shapeOutsPlugin,
  clipboardInspectorPlugin,
  commandsInspectorPlugin(commandManager.emitter, { afterModelChange: true, failure: true }),
  commandRecorderPlugin(commandManager.emitter, [
    "afterModelChange",
    "failure",
    ...(commandManager.isEGWalkerCommandManager ? ["afterSetCriticalFrontier"] : []),
  ]),
  revisionInversionPlugin,
  searchPlugin,
  spellcheckingPlugin,
  modelPrintersPlugin,
  consoleExposerPlugin({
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
    // Unlike the values above, which are taken at import, `recordTimes` runs when `loadMore` is
    // called, and again with every further call. Merely importing this list therefore doesn't run
    // it. As the function is async, an error thrown by `recordTimes` becomes a rejected promise. A
    // promise returned by it would stay unresolved inside the object, because it isn't awaited
    // here.
    loadMore: async () => ({ timeMetrics: recordTimes() }),
  }),
];

/** The plugins for windows with a text document. */
export const documentPlugins: readonly Plugin[] = [
  ...sharedDocumentPlugins,
  ...localEditorPlugins,
  localSnapshotsPlugin({
    ...documentSnapshotKeys,
    ooxmlExtension: "docx",
    defaultJsonFilename: "document.json",
  }),
];
