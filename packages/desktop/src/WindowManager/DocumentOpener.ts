import { basename, parse } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { userFiles, type Window } from "@zorvy/desktop-shell";
import { EMPTY_PATH, FileOperationError, type FileResult } from "@zorvy/files";
import { createMessages } from "@zorvy/i18n";
import { logger } from "@zorvy/signals";
import { type DialogEntry, sleep } from "@zorvy/utils";
import { autoRecoverManager } from "../AutoRecoverManager/AutoRecoverManager.ts";
import { kindOfFormat, type RecoveryCopy } from "../AutoRecoverManager/RecoveryCopy.ts";
import { recoveryDialog, recoveryUnavailableDialog } from "../AutoRecoverManager/recoveryDialog.ts";
import { appSession } from "../appSession.ts";
import { desktopConfig } from "../config/desktopConfig.ts";
import type { OpenStages } from "../openMetrics/OpenStages.ts";
import type { DocumentFactory, EditedDocumentOptions, OpenOutcome } from "./EditedDocument.ts";
import { performEditorAction } from "./performEditorAction.ts";
import { showDialogAbove } from "./showDialogAbove.ts";
import { spawnWindow } from "./spawnWindow.ts";
import type { EditorWindow, WindowManager } from "./WindowManager.ts";

interface OpenRequest
  extends Pick<EditedDocumentOptions, "path" | "kind" | "data" | "stages" | "restored" | "pendingRecovery"> {
  /** Whether `kind` was determined from the file's contents, so that no other kind needs to be tried. */
  kindIsVerified?: boolean;
}

const { t } = createMessages({
  several_failed: {
    ru: "Не удалось открыть несколько файлов",
    en: "Several files can’t be opened",
    tr: "Bazı dosyalar açılamadı",
    kk: "Бірнеше файлды ашу мүмкін болмады",
  },
  failure: {
    ru: "«{name}». {cause}",
    en: "“{name}”. {cause}",
    tr: "“{name}”. {cause}",
    kk: "«{name}». {cause}",
  },
  close: { ru: "Закрыть", en: "Close", tr: "Kapat", kk: "Жабу" },
  no_text_editor: {
    ru: "Это текстовый документ, а эта версия приложения их не открывает",
    en: "It is a text document, which this edition of the application doesn’t open.",
    tr: "Bu bir metin belgesi; uygulamanın bu sürümü bunları açmıyor",
    kk: "Бұл мәтіндік құжат, ал қолданбаның бұл нұсқасы оларды ашпайды",
  },
  no_spreadsheet_editor: {
    ru: "Это таблица, а эта версия приложения их не открывает",
    en: "It is a spreadsheet, which this edition of the application doesn’t open.",
    tr: "Bu bir tablo; uygulamanın bu sürümü bunları açmıyor",
    kk: "Бұл кесте, ал қолданбаның бұл нұсқасы оларды ашпайды",
  },
});

/** A file that failed to open, and the dialog for the case that it is the only one. */
interface Failure {
  path: string;
  error: FileOperationError;
  entry: DialogEntry;
}

/** Longer lists would make the dialog too high. */
const NAMED_FAILURES = 12;
/** How long to wait for further failures. Later ones get a dialog of their own. */
const FAILURES_LIMIT_MS = 3000;

/** Opens all documents in windows: from the command line, a dialog or a recovery copy, and new ones. */
export class DocumentOpener {
  readonly #windows: WindowManager;
  readonly #documents: DocumentFactory;
  /** The documents that are being opened. */
  readonly #openings = new Set<Promise<unknown>>();
  /** The files that failed to open and haven't been reported to the user yet. */
  readonly #failures: Failure[] = [];
  #isTellingFailures = false;

  constructor(windows: WindowManager, documents: DocumentFactory) {
    this.#windows = windows;
    this.#documents = documents;
  }

  /** Shows a file in a window, which may already exist. Returns `false` if the file can't be opened, or not now. */
  openFile(path: string): Promise<boolean> {
    return this.#follow(this.#openFile(path));
  }

  /** Opens a document without a file: a new one, or the given package. */
  async openEmpty(kind: DocumentKind, data?: Uint8Array): Promise<void> {
    await this.#follow(this.#openWindow({ path: EMPTY_PATH, kind, data, stages: { openStart: performance.now() } }));
  }

  /** Opens a recovery copy as a document without a file. */
  restoreCopy(key: string): Promise<FileResult<boolean>> {
    const stages = { openStart: performance.now() };
    const restoring = autoRecoverManager.restoreCopy(key, (restored) =>
      this.#openWindow({ path: EMPTY_PATH, kind: kindOfFormat[restored.metadata.format], stages, restored }),
    );
    return this.#follow(restoring);
  }

  /** Resolves when no document is being opened. */
  async settle(): Promise<void> {
    while (this.#openings.size) await Promise.allSettled(this.#openings);
  }

  /** Opens what the user sees when no file is requested. */
  async openDefaultWindow(): Promise<void> {
    const { defaultWindow } = desktopConfig();
    if (defaultWindow === "landing") this.#windows.openLanding();
    else await this.openEmpty(defaultWindow);
  }

  #follow<Outcome>(opening: Promise<Outcome>): Promise<Outcome> {
    const followed = opening.finally(() => this.#openings.delete(followed));
    this.#openings.add(followed);
    return followed;
  }

  async #openFile(path: string): Promise<boolean> {
    if (appSession.isQuitting) return false;
    const stages: OpenStages = { openStart: performance.now() };
    logger.info("Start file open process", "desktop");
    const located = await userFiles.ask("locate", path);
    if (!located.ok) return this.#fail({ path }, located.error);
    const { key } = located.payload;
    const focusWindow = async () => {
      const isOpen = await this.#windows.focusFile(located.payload);
      if (isOpen) logger.info("This file is already opened, window with the file focused", "desktop");
      return isOpen;
    };
    if (await focusWindow()) return true;
    if (this.#windows.recoveryDialogs.has(key)) {
      this.#windows.openLanding();
      return true;
    }
    const opened = await this.#windows.reservations.hold(
      key,
      // A window may have opened the file in the meantime.
      async () => (await focusWindow()) || this.#openPlanned(path, stages),
      undefined,
    );
    if (opened === undefined) {
      logger.info("This file is already being opened, skipping duplicate request", "desktop");
    }
    return opened ?? false;
  }

  async #openPlanned(path: string, stages: OpenStages): Promise<boolean> {
    const [plan, found] = await Promise.all([
      this.#documents.plan(path, stages),
      autoRecoverManager.findFileCopy(path),
    ]);
    if (!found.ok) logger.error("Could not read file recovery copy", "desktop", { error: found.error });
    const pendingRecovery = found.ok ? found.payload : undefined;
    if (!plan.ok) return this.#fail({ path, pendingRecovery }, plan.error);
    const isOpen = await this.#openWindow({ path, ...plan.payload, stages, pendingRecovery });
    if (isOpen && !found.ok)
      void showDialogAbove(() => this.#windows.editors.at(-1)?.window, recoveryUnavailableDialog());
    return isOpen;
  }

  /** `mistaken` is the window that detected another kind of document than the file's extension says. */
  async #openWindow(request: OpenRequest, mistaken?: EditorWindow): Promise<boolean> {
    const { path, kind, data, restored, pendingRecovery } = request;
    // If the extension is wrong, a second window opens, with its own measurements.
    const stages = { ...request.stages };
    if (!desktopConfig().windows[kind]) {
      const error = new FileOperationError("UNSUPPORTED_FORMAT", { path, metadata: { kind: DocumentKind[kind] } });
      const description = t(kind === DocumentKind.XLS ? "no_spreadsheet_editor" : "no_text_editor");
      await this.#explain(path, error, mistaken, { ...error.getErrorEntry(), description });
      return false;
    }
    const frame = await this.#windows.loadFrame();
    if (appSession.isQuitting) return false;
    const { window, address, loaded } = spawnWindow(kind, frame, this.#windows.tools, stages);
    const newName = path === EMPTY_PATH && !restored ? this.#findNewName(kind) : undefined;
    const document = this.#documents.createDocument({
      window,
      pageAddress: address,
      path,
      newName,
      kind,
      data,
      stages,
      reopenedAfterKindMismatch: request.kindIsVerified,
      restored,
      pendingRecovery,
      guardSaveTarget: (target, write) => this.#windows.withSaveTarget(window, target, write),
      openRecoveryCopy: async (key) => {
        const opened = await this.restoreCopy(key);
        return opened.ok && opened.payload;
      },
      typeIntoRecoveryCopy: async (key, text) =>
        (await this.#windows.findRecoveryCopy(key)?.document.typeText(text)) ?? false,
    });
    const editor: EditorWindow = { window, document, newName };
    this.#windows.add(editor);
    logger.info(`Created file manager and window for file: ${path || "(blank)"}`, "desktop");
    loaded.then(
      () => {
        stages.pageLoaded = performance.now();
      },
      (error) => window.isDestroyed() || logger.error("Failed to load an editor page", "desktop", { error }),
    );
    document.init((action) => performEditorAction(action, editor, this, this.#windows));
    void document.opened.then((outcome) => this.#accept(editor, request, outcome));
    return true;
  }

  /** Returns a name that no other new document has. From the second document on, it ends in a number. */
  #findNewName(kind: DocumentKind): string {
    const unsaved = this.#windows.editors.filter(({ document }) => document.path === EMPTY_PATH);
    const taken = new Set(unsaved.map(({ newName }) => newName));
    const { name, ext } = parse(desktopConfig().fileContexts[kind].emptyFileName);
    for (let number = 1; ; number++) {
      const newName = `${name}${number > 1 ? ` ${number}` : ""}${ext}`;
      if (!taken.has(newName)) return newName;
    }
  }

  async #accept(editor: EditorWindow, request: OpenRequest, outcome: OpenOutcome): Promise<void> {
    // If the user has closed the window, the failure doesn't interest them.
    if (outcome.type === "opened" || !this.#windows.editors.includes(editor)) return;
    const { path, kindIsVerified } = request;
    if (outcome.type === "failed") return void (await this.#fail(request, outcome.error, editor));
    if (kindIsVerified) {
      logger.error("Kind mismatch after a verified reopen, giving up", "desktop", { additional: { path } });
      const metadata = { reason: "kind-mismatch" };
      return this.#explain(path, new FileOperationError("FILE_CORRUPTED", { path, metadata }), editor);
    }
    logger.info("File content kind differs from extension, reopening the window", "desktop", { additional: { path } });
    // Opened first, because the application ends with its last window.
    await this.#openWindow({ ...request, kind: outcome.actual, data: outcome.data, kindIsVerified: true }, editor);
    this.#windows.destroy(editor);
  }

  /**
   * Offers the recovery copy of a damaged or missing file, and explains any other failure. Returns whether a copy was
   * offered.
   */
  async #fail(
    { path, pendingRecovery: copy }: Pick<OpenRequest, "path" | "pendingRecovery">,
    error: FileOperationError,
    failed?: EditorWindow,
  ): Promise<boolean> {
    const offer = copy && recoveryDialog(error.code, basename(path), copy.metadata.createdAt);
    if (!offer) {
      await this.#explain(path, error, failed);
      return false;
    }
    logger.error("Cannot open file", "desktop", { error, additional: { path } });
    this.#windows.openLanding();
    if (failed) this.#windows.destroy(failed);
    if (!appSession.isQuitting) void this.#offerCopy(path, copy, offer);
    return true;
  }

  async #offerCopy(path: string, copy: RecoveryCopy, offer: DialogEntry): Promise<void> {
    const release = autoRecoverManager.protect(copy.key);
    const key = await userFiles.findKey(path);
    this.#windows.recoveryDialogs.add(key);
    try {
      if ((await showDialogAbove(() => this.#windows.landing, offer)) !== "PLAIN") return;
      const opened = await this.restoreCopy(copy.key);
      if (opened.ok) return;
      logger.error("Cannot open recovery copy", "desktop", { error: opened.error, additional: { path } });
      const fileName = copy.metadata.displayName;
      await showDialogAbove(() => this.#windows.landing, { ...opened.error.getErrorEntry(), fileName });
    } finally {
      this.#windows.recoveryDialogs.delete(key);
      release();
    }
  }

  /**
   * Explains above another window why a file failed to open, and closes the window that was to show it. If there is no
   * other window, the default one opens.
   */
  async #explain(
    path: string,
    error: FileOperationError,
    failed?: EditorWindow,
    entry = error.getErrorEntry(),
  ): Promise<void> {
    logger.error("Cannot open file", "desktop", { error, additional: { path } });
    // If a new document fails to open, another attempt would fail, too.
    if (path === EMPTY_PATH) await showDialogAbove(() => failed?.window, entry);
    else if (!this.#otherWindow(failed)) await this.openDefaultWindow();
    if (failed) this.#windows.destroy(failed);
    if (path === EMPTY_PATH) return;
    this.#failures.push({ path, error, entry });
    if (!this.#isTellingFailures) void this.#tellFailures();
  }

  /** Shows one dialog for all files that were opened together, and then another one for later failures. */
  async #tellFailures(): Promise<void> {
    this.#isTellingFailures = true;
    try {
      while (this.#failures.length) {
        const opened = async () => {
          await this.settle();
          await Promise.all(this.#windows.editors.map(({ document }) => document.opened));
        };
        await Promise.race([opened(), sleep(FAILURES_LIMIT_MS)]);
        const failures = this.#failures.splice(0);
        const answer = await showDialogAbove(() => this.#otherWindow(), describeFailures(failures));
        if (answer === "PLAIN") for (const { path } of failures) void this.openFile(path);
      }
    } finally {
      this.#isTellingFailures = false;
    }
  }

  /** Returns a window that stays open when that of `failed` closes. */
  #otherWindow(failed?: EditorWindow): Window | undefined {
    return this.#windows.landing ?? this.#windows.editors.findLast((editor) => editor !== failed)?.window;
  }
}

function describeFailures(failures: readonly Failure[]): DialogEntry {
  const [{ path, entry }] = failures as [Failure];
  if (failures.length === 1) return { ...entry, fileName: basename(path) };
  const lines = failures
    .slice(0, NAMED_FAILURES)
    .map(({ path, error }) => t("failure", { name: basename(path), cause: error.getCause() }));
  return {
    severity: "ERROR",
    title: t("several_failed"),
    description: [...lines, ...(failures.length > NAMED_FAILURES ? ["…"] : [])].join("\n\n"),
    buttons: [{ role: "CANCEL", text: t("close") }],
  };
}
