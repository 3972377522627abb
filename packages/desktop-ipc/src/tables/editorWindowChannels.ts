import * as v from "valibot";
import { defineEndpoint } from "../endpoints/Endpoint.ts";
import {
  assetReference,
  bytes,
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
  bytes,
  v.check((pdf) => pdf.length > 0),
);

/** Why a page hands no document over for a recovery copy: the save that it is captured for has all of it. */
export const SAVE_COMES_FIRST = "A save comes first";

/** What editor windows and the main process ask each other; the hidden print window speaks the same. */
export const editorWindowChannels = () => ({
  Asset: defineEndpoint("asset", "both", { request: assetReference, response: bytes }),
  /** Passes a request on to the server that answers formulas. Answers its status and what it says. */
  AskFormulaServer: defineEndpoint("formula-server:ask", "main", {
    request: v.object({ route: v.pipe(v.string(), v.regex(/^[a-z\d]+(?:\/[a-z\d]+)*$/)), body: v.unknown() }),
    response: v.object({ status: v.number(), body: v.unknown() }),
  }),

  // The file and its state.
  OpenFile: defineEndpoint("file:open", "main", {
    request: v.object({ timeOriginMs: v.number() }),
    response: capturedSnapshot.entries.snapshot,
    refusal: "Invalid renderer clock",
  }),
  /** Answers the encoded model of a long document's first screen, which is there long before the whole. */
  Beginning: defineEndpoint("file:beginning", "main", { response: v.nullable(bytes) }),
  SaveFile: defineEndpoint("file:save", "main", {
    request: saveRequest,
    refusal: "Expected a versioned OOJSON snapshot with captured assets",
  }),
  TriggerSave: defineEndpoint("file:trigger-save", "renderer", { request: v.enum(SaveType) }),
  /** A save waits for its user's answer, or goes on. */
  SaveQuestion: defineEndpoint("file:save-question", "renderer", { request: v.boolean() }),
  TriggerExportPDF: defineEndpoint("file:trigger-export-pdf", "renderer"),
  UpdateFile: defineEndpoint("file:update", "main", {
    request: v.object({ bundleId: v.unknown(), bundle: v.unknown(), assetIndexes: v.unknown() }),
  }),
  /** Answers the version that a save request names as its `snapshotVersion`. */
  FileStateChanged: defineEndpoint("file:restored", "main", { request: v.enum(DirtyState), response: v.number() }),
  /** Is answered when all that the user has asked for is in the document, and the page has told how that stands now. */
  FinishEdits: defineEndpoint("file:finish-edits", "renderer"),
  /** The comments that the user has typed and not sent. */
  UnsentCommentsChanged: defineEndpoint("file:unsent-comments", "main", { request: v.array(v.string()) }),
  ShowUnsentComment: defineEndpoint("file:show-unsent-comment", "renderer"),
  FileInfo: defineEndpoint("file:info", "renderer", { request: fileInfo }),
  FileInitInfo: defineEndpoint("file:init", "main", {
    response: v.object({
      filename: v.string(),
      userName: v.nullable(v.string()),
      hasFile: v.optional(v.boolean()),
      isDirty: v.optional(v.boolean()),
      /** What the recovery copy has of the comments that were being written. */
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

  // PDF files.
  /** Saves the document as a PDF file. Answers its name, or null when the user wants none after all. */
  ExportPDF: defineEndpoint("pdf:export", "main", { response: v.nullable(v.string()) }),
  /** Asked once the user has chosen where the file goes. */
  RenderPDF: defineEndpoint("pdf:render", "renderer", { response: pdf }),
  /** Shows the latest one in its folder. */
  ShowExportedPDF: defineEndpoint("pdf:show-exported", "main"),

  // Printing.
  PrintAvailability: defineEndpoint("print:availability", "main", { response: v.boolean() }),
  TriggerPrint: defineEndpoint("print:trigger", "renderer"),
  PrintPDF: defineEndpoint("print:pdf", "main", { request: pdf, refusal: "invalid-pdf" }),
  PrintDocument: defineEndpoint("print:document", "main", { response: v.picklist(["accepted", "cancelled"]) }),
  CancelPrint: defineEndpoint("print:cancel", "main"),
  CapturePrintSnapshot: defineEndpoint("print:snapshot", "renderer", { response: printSnapshot }),
  PrintRendererReady: defineEndpoint("print:renderer-ready", "main"),
  RenderPrintPDF: defineEndpoint("print:render-pdf", "renderer", { request: v.unknown(), response: pdf }),

  // Recovery copies.
  /**
   * Waits for a pause of the user, though not for ever. With `true` the page holds still for it, and answers at once.
   * Fails with `SAVE_COMES_FIRST` while the document is captured for a save.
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
  /** What the user has typed before choosing the copy, whose window gets it. */
  TypedText: defineEndpoint("file-recovery:typed-text", "both", { request: v.string() }),

  // Settings.
  GetUserSettings: defineEndpoint("user-settings:get", "main", { response: userSettingsRecord }),
  SetUserSettings: defineEndpoint("user-settings:set", "main", { request: userSettingsRecord }),
  GetResourceSettings: defineEndpoint("resource-settings:get", "main", { response: clientSettingsRecord }),
  SetResourceSettings: defineEndpoint("resource-settings:set", "main", { request: clientSettingsRecord }),

  ...imageChannels(),
  /**
   * The same for an address that somebody else may have written. It leads neither to this machine nor to others nearby.
   */
  FetchPastedImage: defineEndpoint("image:fetch-pasted", "main", { request: v.string(), response: bytes }),
  ...desktopSessionChannels(),
  ...desktopUpdateChannels(),
  ...supportReportChannels(),
});

export type EditorWindowChannels = ReturnType<typeof editorWindowChannels>;
