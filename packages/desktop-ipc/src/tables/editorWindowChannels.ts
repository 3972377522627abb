import * as v from "valibot";
import { defineEndpoint } from "../endpoints/Endpoint.ts";
import {
  assetReference,
  byteArray,
  capturedSnapshot,
  printSnapshot,
  SaveType,
  saveRequest,
} from "../payloads/capturedSnapshot.ts";
import { DirtyState, fileInfo, openingMeasurements } from "../payloads/fileState.ts";
import { recoveryChoice, recoveryDocument, recoveryStatus } from "../payloads/recovery.ts";
import { uiActionMessage } from "../payloads/uiAction.ts";
import { clientSettingsRecord } from "../settings/clientSettings.ts";
import { userSettingsRecord } from "../settings/userSettings.ts";
import {
  desktopSessionChannels,
  desktopUpdateChannels,
  imageChannels,
  supportReportChannels,
} from "./sharedChannels.ts";

const pdf = v.pipe(
  byteArray,
  v.check((pdf) => pdf.length > 0),
);

/**
 * The reason why a renderer doesn't capture a document for a recovery copy: it is being captured for a save, which
 * includes everything.
 */
export const SAVE_HAS_PRIORITY = "A save comes first";

/** The endpoints between editor windows and the main process. The hidden print window uses them, too. */
export const editorWindowChannels = () => ({
  Asset: defineEndpoint("asset", "both", { request: assetReference, response: byteArray }),
  /** Forwards a request to the server for formulas. Returns the status and body of its response. */
  AskFormulaServer: defineEndpoint("formula-server:ask", "main", {
    request: v.object({ route: v.pipe(v.string(), v.regex(/^[a-z\d]+(?:\/[a-z\d]+)*$/)), body: v.unknown() }),
    response: v.object({ status: v.number(), body: v.unknown() }),
  }),

  // File and state
  OpenFile: defineEndpoint("file:open", "main", {
    request: v.object({ timeOriginMs: v.number() }),
    response: capturedSnapshot.entries.snapshot,
    refusal: "Invalid renderer clock",
  }),
  /** Returns the encoded first screen of a long document, long before the whole document is available. */
  Beginning: defineEndpoint("file:beginning", "main", { response: v.nullable(byteArray) }),
  SaveFile: defineEndpoint("file:save", "main", {
    request: saveRequest,
    refusal: "Expected a versioned OOJSON snapshot with captured assets",
  }),
  TriggerSave: defineEndpoint("file:trigger-save", "renderer", { request: v.enum(SaveType) }),
  /** Reports whether a save is waiting for the user's choice. */
  SaveQuestion: defineEndpoint("file:save-question", "renderer", { request: v.boolean() }),
  TriggerExportPDF: defineEndpoint("file:trigger-export-pdf", "renderer"),
  UpdateFile: defineEndpoint("file:update", "main", {
    request: v.object({ bundleId: v.unknown(), bundle: v.unknown(), assetIndexes: v.unknown() }),
  }),
  /** Returns the version that a save request must contain as its `snapshotVersion`. */
  FileStateChanged: defineEndpoint("file:restored", "main", { request: v.enum(DirtyState), response: v.number() }),
  /** Returns when all pending edits are in the document and its state has been reported. */
  FinishEdits: defineEndpoint("file:finish-edits", "renderer"),
  /** The comments that the user has typed, but not sent. */
  UnsentCommentsChanged: defineEndpoint("file:unsent-comments", "main", { request: v.array(v.string()) }),
  ShowUnsentComment: defineEndpoint("file:show-unsent-comment", "renderer"),
  FileInfo: defineEndpoint("file:info", "renderer", { request: fileInfo }),
  FileInitInfo: defineEndpoint("file:init", "main", {
    response: v.object({
      filename: v.string(),
      userName: v.nullable(v.string()),
      hasFile: v.optional(v.boolean()),
      isDirty: v.optional(v.boolean()),
      /** The comments that were being written when the recovery copy was made. */
      unsentComments: v.optional(v.array(v.string())),
    }),
  }),
  Id: defineEndpoint("id", "renderer", { request: v.string() }),
  UserName: defineEndpoint("username", "renderer", { request: v.string() }),
  WriteAccess: defineEndpoint("write-access", "main"),
  Metric: defineEndpoint("metrics:report", "main", {
    request: openingMeasurements,
    refusal: "Invalid opening measurements",
  }),
  UI: defineEndpoint("ui", "main", { request: uiActionMessage, refusal: "Unexpected editor UI action" }),

  // PDF files
  /** Exports the document as a PDF file. Returns the file's name, or `null` if the user cancels. */
  ExportPDF: defineEndpoint("pdf:export", "main", { response: v.nullable(v.string()) }),
  /** Called after the user has chosen the path. */
  RenderPDF: defineEndpoint("pdf:render", "renderer", { response: pdf }),
  /** Shows the last exported file in its folder. */
  ShowExportedPDF: defineEndpoint("pdf:show-exported", "main"),

  // Printing
  PrintAvailability: defineEndpoint("print:availability", "main", { response: v.boolean() }),
  TriggerPrint: defineEndpoint("print:trigger", "renderer"),
  PrintPDF: defineEndpoint("print:pdf", "main", { request: pdf, refusal: "invalid-pdf" }),
  PrintDocument: defineEndpoint("print:document", "main", { response: v.picklist(["accepted", "cancelled"]) }),
  CancelPrint: defineEndpoint("print:cancel", "main"),
  CapturePrintSnapshot: defineEndpoint("print:snapshot", "renderer", { response: printSnapshot }),
  PrintRendererReady: defineEndpoint("print:renderer-ready", "main"),
  RenderPrintPDF: defineEndpoint("print:render-pdf", "renderer", { request: v.unknown(), response: pdf }),

  // Recovery copies
  /**
   * Waits for a pause in typing, within limits. With `true`, blocks the renderer and returns immediately. Fails with
   * `SAVE_HAS_PRIORITY` while the document is being captured for a save.
   */
  CaptureRecoverySnapshot: defineEndpoint("file-recovery:capture", "renderer", {
    request: v.boolean(),
    response: capturedSnapshot,
  }),
  GetRecoveryStatus: defineEndpoint("file-recovery:get-status", "main", { response: recoveryStatus }),
  RecoveryStatusChanged: defineEndpoint("file-recovery:status-changed", "renderer", { request: recoveryStatus }),
  GetRecoveryDocument: defineEndpoint("file-recovery:get-document", "main", { response: recoveryDocument }),
  RecoveryDocumentChanged: defineEndpoint("file-recovery:document-changed", "renderer", { request: recoveryDocument }),
  ShowRecoveryPrompt: defineEndpoint("file-recovery:show-prompt", "renderer"),
  ResolveRecovery: defineEndpoint("file-recovery:resolve", "main", {
    request: recoveryChoice,
    refusal: "Unknown recovery choice",
  }),
  /** Text that the user typed before choosing the recovery copy. It is sent to the window of the copy. */
  TypedText: defineEndpoint("file-recovery:typed-text", "both", { request: v.string() }),

  // Settings
  GetUserSettings: defineEndpoint("user-settings:get", "main", { response: userSettingsRecord }),
  SetUserSettings: defineEndpoint("user-settings:set", "main", { request: userSettingsRecord }),
  GetResourceSettings: defineEndpoint("resource-settings:get", "main", { response: clientSettingsRecord }),
  SetResourceSettings: defineEndpoint("resource-settings:set", "main", { request: clientSettingsRecord }),

  ...imageChannels(),
  /**
   * Like `FetchImage`, but for addresses from untrusted sources. Refuses those of this machine and of private networks.
   */
  FetchPastedImage: defineEndpoint("image:fetch-pasted", "main", { request: v.string(), response: byteArray }),
  ...desktopSessionChannels(),
  ...desktopUpdateChannels(),
  ...supportReportChannels(),
});

export type EditorWindowChannels = ReturnType<typeof editorWindowChannels>;
