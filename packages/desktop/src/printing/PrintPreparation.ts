/*
 * Produces the PDF for a print job by loading a second, hidden editor that is fed from a snapshot
 * of the owner's document. `run` starts `#render` without awaiting it and waits for `#decision`,
 * which the rendering, an abort, the time limit, a lost process or a closed window can each
 * settle. It then stops the timer and destroys the window. The hidden page gets its document and
 * assets from `#documentHandlers`, its settings from the owner's handlers, and fixed answers or
 * refusals for other requests. As the decision is settled once, an instance serves a single run.
 */
import { join } from "node:path";
import type { DocumentKind } from "@zorvy/constants";
import {
  type AssetReference,
  type EditorWindowChannels,
  type EndpointHandlers,
  editorWindowAPI,
  type PrintSnapshot,
  registerHandlers,
  rendererStateBootstrap,
  tallyoAPI,
  windowPorts,
} from "@zorvy/desktop-ipc";
import { app, createWindow, type Window } from "@zorvy/desktop-shell";
import { localeTag } from "@zorvy/i18n";
import { err, ok, type Result, startTimer, toError, withResolvers } from "@zorvy/utils";
import { appSession } from "../appSession.ts";
import { desktopConfig } from "../config/desktopConfig.ts";
import { featureFlagsSettings } from "../SettingsManager/FeatureFlagsSettings.ts";
import { initialRendererState } from "../WindowManager/spawnWindow.ts";
import { type PreparationDiagnostics, type PrintFailure, type PrintFailureCode, printFailure } from "./PrintFailure.ts";

type Handlers = EndpointHandlers<EditorWindowChannels>;

/** The editor window whose document is printed. */
export interface PrintOwner {
  window: Window;
  api: EditorWindowChannels;
  kind: DocumentKind;
  /** Returns the name of its file. */
  title(): string;
  /** Returns the bytes of an asset of the opened file. */
  readAsset(reference: AssetReference): Promise<Uint8Array | undefined>;
  /** The request handlers of its renderer. Those for settings and the session also serve the hidden renderer. */
  handlers: Handlers;
}

/** `undefined` if the job was cancelled. */
type Prepared = Result<Uint8Array | undefined, PrintFailure>;

/**
 * Five minutes for the whole of `run`, from capturing the snapshot to the finished PDF.
 */
const TIME_LIMIT_MS = 300_000;

/**
 * Makes a handler that ignores its request and fails with `reason`.
 */
const refuse = (reason?: string) => () => err(reason);
const readOnly = refuse("Print input is read-only");
const nested = refuse("Nested printing is unavailable");

/** Handlers without any effect. The hidden renderer is a complete editor, but must not change anything. */
const inertHandlers: Handlers = {
  GetRecoveryStatus: (_, ok) => ok({ revision: 0, kind: "ready" }),
  GetRecoveryDocument: (_, ok) => ok(null),
  GetSupportReportSnapshot: (_, ok) => ok({ kind: "idle" }),
  GetDesktopSessionSnapshot: (_, ok) => ok({ auth: { kind: "unavailable", reason: "disabled" }, revision: 0 }),
  GetDesktopUpdateSnapshot: (_, ok) => ok({ kind: "idle", outcome: null }),
  PrintAvailability: (_, ok) => ok(false),
  FileStateChanged: (_, ok) => ok(0),
  Metric: (_, ok) => ok(),
  CancelPrint: (_, ok) => ok(),
  WriteAccess: refuse(),
  ResolveRecovery: readOnly,
  TypedText: readOnly,
  SaveFile: readOnly,
  UpdateFile: readOnly,
  SetUserSettings: readOnly,
  SetResourceSettings: readOnly,
  UI: refuse("Print renderer has no UI actions"),
  ExportPDF: readOnly,
  ShowExportedPDF: (_, ok) => ok(),
  PrintPDF: nested,
  PrintDocument: nested,
  InstallDesktopUpdate: refuse("not-ready"),
  AcknowledgeDesktopUpdateOutcome: refuse("Print renderer cannot acknowledge updates"),
};

/**
 * Renders the current state of a document as a PDF. A hidden window does that, so that the user can continue to work.
 */
export class PrintPreparation {
  readonly #owner: PrintOwner;
  /**
   * Filled in as the rendering proceeds, so that a failure reports what was known by then.
   */
  readonly #diagnostics: PreparationDiagnostics = { phase: "capture-snapshot" };
  /** Resolved by whichever comes first: the result, an abort, a crash or the time limit. */
  readonly #decision = withResolvers<Prepared>();
  /**
   * Tells `#render` that `run` has ended while the snapshot was being captured. Otherwise it would
   * open a window that nobody destroys.
   */
  #isDecided = false;
  #hidden: Window | undefined;

  constructor(owner: PrintOwner) {
    this.#owner = owner;
  }

  /** Never rejects. */
  async run(signal: AbortSignal): Promise<Prepared> {
    // An already aborted signal doesn't fire "abort" again, so the listener below would miss it.
    if (signal.aborted) return ok(undefined);
    const cancel = () => this.#decision.resolve(ok(undefined));
    signal.addEventListener("abort", cancel);
    const stopTimer = startTimer(() => this.#fail("preparation-timeout"), TIME_LIMIT_MS);
    this.#render().catch((error) => {
      this.#diagnostics.message = toError(error).message;
      this.#fail("preparation-failed");
    });
    const prepared = await this.#decision.promise;
    this.#isDecided = true;
    stopTimer();
    signal.removeEventListener("abort", cancel);
    // This also closes its endpoints.
    this.#hidden?.destroy();
    return prepared;
  }

  async #render(): Promise<void> {
    // A rejected request becomes a failed result here, so both are reported as "invalid-snapshot"
    // and not as "preparation-failed".
    const captured = await this.#owner.api.CapturePrintSnapshot.ask().catch(err);
    if (this.#isDecided) return;
    if (!captured.ok) return this.#fail("invalid-snapshot");
    // The phase is set before the work it names, so that an error during that work is reported
    // with the right phase.
    this.#diagnostics.phase = "load-renderer";
    const api = await this.#openHiddenPage(captured.payload);
    this.#diagnostics.processId = await this.#hidden!.page.processId().catch(() => undefined);
    this.#diagnostics.phase = "render-pdf";
    const rendered = await api.RenderPrintPDF.ask(captured.payload.parameters);
    if (rendered.ok) return this.#decision.resolve(rendered);
    this.#diagnostics.message = rendered.error;
    this.#fail("preparation-failed");
  }

  /** Opens the hidden window. Returns its endpoints when the renderer is listening. */
  async #openHiddenPage(snapshot: PrintSnapshot): Promise<EditorWindowChannels> {
    const { window: owner, kind, handlers } = this.#owner;
    const { page, bridgeScript } = desktopConfig().windows[kind]!;
    const pageArguments = [rendererStateBootstrap({ ...initialRendererState(kind), printPreparation: true })];
    const hidden = createWindow({ ...owner.contentSize(), offscreen: true, bridgeScript, pageArguments });
    // Stored before anything is awaited, so that `run` can destroy the window even while the page
    // is still loading.
    this.#hidden = hidden;
    this.#diagnostics.webContentsId = hidden.page.id;
    // If this fires because `run` destroys the window, the decision has already been made and
    // stays as it is.
    hidden.on("closed", () => this.#fail("preparation-failed"));
    hidden.page.on("process-lost", ({ reason, exitCode }) => {
      // Has to precede `#fail`, which copies the diagnostics.
      Object.assign(this.#diagnostics, { crashReason: reason, exitCode });
      this.#fail("preparation-crashed");
    });

    const address = app.pageAddress(join(app.pageFolder, page));
    windowPorts.configure(hidden, address);
    featureFlagsSettings.serve(hidden);
    registerHandlers(tallyoAPI(hidden), { Event: (_, ok) => ok() });
    const api = editorWindowAPI(hidden);
    const ready = withResolvers<void>();
    // Registered before the page is loaded, so that its first requests find a handler. Later
    // entries win over earlier ones with the same name.
    registerHandlers(api, {
      GetUserSettings: handlers.GetUserSettings,
      GetResourceSettings: handlers.GetResourceSettings,
      ...inertHandlers,
      ...this.#documentHandlers(snapshot),
      PrintRendererReady: (_, ok) => {
        ready.resolve();
        return ok();
      },
    });
    await hidden.page.load(address, { query: { ui: localeTag() } });
    // The page may be loaded before its editor listens. If it never reports that, the time limit,
    // an abort or a lost process ends the run.
    await ready.promise;
    return api;
  }

  #documentHandlers({ snapshot, assets }: PrintSnapshot): Handlers {
    const owner = this.#owner;
    return {
      FileInitInfo: (_, ok) => ok({ filename: owner.title(), userName: appSession.userName ?? null }),
      OpenFile: (_, ok) => ok(snapshot),
      Asset: async (wanted, ok, fail) => {
        const own = assets.find(
          ({ reference }) => reference.userId === wanted.userId && reference.index === wanted.index,
        );
        // Bytes captured with the snapshot take precedence. The owner is asked only for assets
        // that the snapshot lists without bytes or not at all.
        const bytes = own?.bytes ?? (await owner.readAsset(wanted));
        return bytes ? ok(bytes) : fail("Missing print asset");
      },
    };
  }

  /**
   * The stage is "preparing", in which `printFailure` never marks the submission as uncertain.
   */
  #fail(code: PrintFailureCode): void {
    this.#decision.resolve(printFailure(code, "preparing", { preparation: { ...this.#diagnostics } }));
  }
}
