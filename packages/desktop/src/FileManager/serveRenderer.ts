/*
 * Connects one editor window to the main process: requests from its renderer are answered from the
 * window's state, document and recovery objects, or passed on to the saver, the network helpers
 * and the settings. `serveRenderer` builds one table of handlers, registers it, and hands the same
 * table to printing. A handler replies through `ok` or `fail`, or returns the result of the object
 * it delegates to. Requests that depend on how the opening ended wait for `opened`, while the
 * others use the state as it is when they arrive.
 */
import {
  type AssetReference,
  DirtyState,
  type EditorWindowChannels,
  type EndpointHandlers,
  type OpeningMeasurements,
  registerHandlers,
  type UIActionMessage,
} from "@zorvy/desktop-ipc";
import { userFiles } from "@zorvy/desktop-shell";
import { authRuntime } from "../AuthManager/AuthRuntime.ts";
import { appSession } from "../appSession.ts";
import { supportReports } from "../help/SupportReports.ts";
import { askFormulaServer } from "../network/askFormulaServer.ts";
import { fetchImage } from "../network/fetchImage.ts";
import type { PrintJobs } from "../printing/PrintJobs.ts";
import { servePrinting } from "../printing/servePrinting.ts";
import { updateFeedback } from "../UpdateManager/UpdateFeedback.ts";
import type { OpenOutcome } from "../WindowManager/EditedDocument.ts";
import type { DocumentWindow } from "./DocumentWindow.ts";
import type { State } from "./State.ts";
import type { DocumentSaver } from "./saving/DocumentSaver.ts";

/** What the handlers need besides the window. */
export interface RequestContext {
  saver: DocumentSaver;
  /**
   * Settles when the opening has ended. A type other than `opened` makes both requests for
   * resource settings fail, whereas the recovery document is answered whatever the type.
   */
  opened: Promise<OpenOutcome>;
  /** Performs actions that need the application. */
  performAction(action: UIActionMessage): Promise<void>;
  /** Returns `false` if no measurements were expected from this renderer. */
  acceptMeasurements(report: OpeningMeasurements): boolean;
}

/**
 * Registers the handlers for all requests of an editor's renderer, until the current owner is destroyed. Returns the
 * renderer's print jobs, which must be closed after the window.
 */
export function serveRenderer(window: DocumentWindow, context: RequestContext): PrintJobs {
  const { options, api, state, recoveryPrompt } = window;
  const handlers = documentHandlers(window, context);
  registerHandlers(api, handlers);
  supportReports.serve(api);
  // The dirty state is passed as a function because it changes with edits, and a value read here
  // would stay as it was at registration. The same goes for `title` below.
  updateFeedback.serve(api, () => state.isDirty);
  authRuntime.serve(api);
  const readAsset = (reference: AssetReference) => window.document.readAsset(reference);
  return servePrinting(
    { window: options.window, api, kind: state.kind, handlers, readAsset, title: () => state.filename },
    () => !recoveryPrompt.ask(),
  );
}

/**
 * `performAction` and `acceptMeasurements` are taken out of the context and called without it, so
 * their implementations can't rely on `this`.
 */
function documentHandlers(
  { state, document, settings: { user, files }, recovery, recoveryPrompt }: DocumentWindow,
  { saver, opened, performAction, acceptMeasurements }: RequestContext,
): EndpointHandlers<EditorWindowChannels> {
  return {
    // File and state
    FileInitInfo: (_, ok) =>
      ok({
        filename: state.filename,
        userName: appSession.userName ?? null,
        hasFile: !state.isBlank,
        isDirty: state.isDirty,
        unsentComments: [...state.restoredComments],
      }),
    WriteAccess: async (_, ok, fail) => ((await mayWrite(state)) ? ok() : fail()),
    OpenFile: (_, __, fail) => fail("Use the conversion channel for this editor"),
    Beginning: async (_, ok) => ok((await document.readBeginning()) ?? null),
    Asset: async (reference, ok, fail) => {
      // Serves only the log: user 7 with index 3 gives `7:3`, and a reference without a user gives
      // the bare index. The lookup uses the whole reference.
      const key = reference.userId ? `${reference.userId}:${reference.index}` : reference.index;
      state.logger.info(`Try get asset: ${key}`, "desktop");
      const bytes = await document.readAsset(reference);
      return bytes ? ok(bytes) : fail(`No such asset with index ${reference.index}`);
    },
    // Any value other than `DIRTY` counts as clean. The reply carries the result of
    // `reportChanges`, which the test editor keeps as the version to send with its next save.
    FileStateChanged: (dirtyState, ok) => ok(state.reportChanges(dirtyState === DirtyState.DIRTY)),
    // Replaces the earlier comments instead of adding to them, so each request has to carry all
    // that are still unsent.
    UnsentCommentsChanged: (comments, ok) => {
      state.unsentComments = comments;
      return ok();
    },
    SaveFile: (request) => saver.write(request),
    // The next save includes every change anyway.
    UpdateFile: (_, ok) => ok(),

    // Recovery copy
    GetRecoveryStatus: (_, ok) => ok(recovery.status),
    // The state is read only after the opening has ended, so an early request waits instead of
    // getting an answer from before that.
    GetRecoveryDocument: (_, ok) => opened.then(() => ok(state.recoveryDocument)),
    ResolveRecovery: (choice) => recoveryPrompt.resolve(choice),
    TypedText: (text) => recoveryPrompt.forwardText(text),

    // Application and network
    UI: async (action, ok) => {
      await performAction(action);
      return ok();
    },
    Metric: (report, ok, fail) => (acceptMeasurements(report) ? ok() : fail("Invalid opening measurements")),
    FetchImage: (address) => fetchImage(address),
    // Differs from the handler above only in `isPublicOnly`, so merging the two would lose that
    // restriction for pasted images.
    FetchPastedImage: (address) => fetchImage(address, { isPublicOnly: true }),
    AskFormulaServer: (request) => askFormulaServer(state.documentId, request),

    // Settings
    GetUserSettings: async (_, ok) => ok(await user.get()),
    SetUserSettings: async (changes, ok, fail) => {
      const written = await user.write(changes);
      return written.ok ? ok() : fail("Failed to set user settings from renderer request");
    },
    GetResourceSettings: async (_, ok, fail) => {
      // The document id is read after this wait, so it is the one that the state has once the file
      // is open.
      if ((await opened).type !== "opened") return fail("File was not opened");
      const resourceId = state.documentId;
      state.logger.info("Loading resource settings", "desktop", { additional: { resourceId } });
      const settings = await files.getResourceSettings(resourceId);
      state.logger.info("Resource settings loaded", "desktop", { additional: { resourceId, settings } });
      return ok(settings);
    },
    SetResourceSettings: async (changes, ok, fail) => {
      if ((await opened).type !== "opened") return fail("File was not opened");
      const additional = { resourceId: state.documentId, keys: Object.keys(changes) };
      state.logger.info("Saving resource settings", "desktop", { additional });
      const written = await files.writeResourceSettings(state.documentId, changes);
      return written.ok ? ok() : fail(`Unable write resource settings with id ${state.documentId}`);
    },
  };
}

/**
 * Denies access only if the question was answered, and with no. A blank document gives `true`
 * without asking, as it has no file yet.
 */
async function mayWrite({ isBlank, path, logger }: State): Promise<boolean> {
  if (isBlank) return true;
  const answer = await userFiles.ask("mayWrite", path);
  // A folder that doesn't respond now may accept a later save.
  if (!answer.ok || answer.payload) return true;
  logger.error("File is not writable", "desktop");
  return false;
}
