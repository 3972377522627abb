import { DocumentKind } from "@zorvy/constants";
import { app, type Window } from "@zorvy/desktop-shell";
import { logger } from "@zorvy/signals";
import { desktopConfig } from "../../components/config/desktopConfig.ts";
import { ZorvyDialog } from "../../components/dialog/ZorvyDialog.ts";
import { FileOperationError } from "../../components/fileSystem/FileOperationError.ts";
import { EMPTY_PATH } from "../../components/fileSystem/FileSystem.ts";
import { resolveFileKey } from "../../components/fileSystem/resolveFileKey.ts";
import { appSession } from "../../services/appSession.ts";
import type { DocumentRoad, OpenOutcome, OpenStages } from "./EditedDocument.ts";
import { performEditorAction } from "./performEditorAction.ts";
import { spawnWindow } from "./spawnWindow.ts";
import type { EditorWindow, WindowManager } from "./WindowManager.ts";

interface OpenRequest {
  path: string;
  kind: DocumentKind;
  data?: Uint8Array;
  stages: OpenStages;
  /** Whether the kind comes from the file's contents, so that there is no other one to try. */
  kindIsVerified?: boolean;
}

const NO_EDITOR: Readonly<Record<DocumentKind, string>> = {
  [DocumentKind.DOC]: "Это текстовый документ, а эта версия приложения их не открывает",
  [DocumentKind.XLS]: "Это таблица, а эта версия приложения их не открывает",
};

/** The way of every document into a window: from a command line, from a dialog, or empty. */
export class DocumentOpener {
  readonly #windows: WindowManager;
  readonly #road: DocumentRoad;

  constructor(windows: WindowManager, road: DocumentRoad) {
    this.#windows = windows;
    this.#road = road;
  }

  /** Shows a file in a window, which may be there already. Answers false when it can't be opened, or not now. */
  async openFile(path: string): Promise<boolean> {
    if (appSession.isQuitting) return false;
    const stages: OpenStages = { openStart: performance.now() };
    if (await this.#windows.focusFile(path)) return true;
    return this.#windows.reservations.hold(
      await resolveFileKey(path),
      // A window may have opened the file while its key was looked up.
      async () => (await this.#windows.focusFile(path)) || this.#openPlanned(path, stages),
      false,
    );
  }

  /** Opens a new document without a file. */
  async openEmpty(kind: DocumentKind): Promise<void> {
    await this.#openWindow({ path: EMPTY_PATH, kind, stages: { openStart: performance.now() } });
  }

  /** What opens when the user asks for nothing in particular. */
  async openDefaultWindow(): Promise<void> {
    const { defaultWindow } = desktopConfig();
    if (defaultWindow === "landing") this.#windows.openLanding();
    else await this.openEmpty(defaultWindow);
  }

  async #openPlanned(path: string, stages: OpenStages): Promise<boolean> {
    stages.probeStart = performance.now();
    const plan = await this.#road.plan(path);
    stages.probeDone = performance.now();
    if (plan.ok) return this.#openWindow({ path, ...plan.payload, stages });
    await this.#explain(path, plan.error);
    return false;
  }

  /** `mistaken` is the window that has found the file to be of another kind than its name says. */
  async #openWindow(request: OpenRequest, mistaken?: EditorWindow): Promise<boolean> {
    const { path, kind, data, stages } = request;
    const page = desktopConfig().windows[kind];
    if (!page) {
      const error = new FileOperationError("UNSUPPORTED_FORMAT", { path, metadata: { kind: DocumentKind[kind] } });
      await this.#explain(path, error, mistaken, { ...error.getErrorEntry(), description: NO_EDITOR[kind] });
      return false;
    }
    const frame = await this.#windows.loadFrame();
    if (appSession.isQuitting) return false;
    const { window, address, loaded } = spawnWindow(page, frame, stages);
    const document = this.#road.createDocument({
      window,
      pageAddress: address,
      path,
      kind,
      data,
      stages,
      reopenedAfterKindMismatch: request.kindIsVerified,
      guardSaveTarget: (target, write) => this.#windows.withSaveTarget(window, target, write),
    });
    const editor: EditorWindow = { window, document };
    this.#windows.add(editor);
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

  async #accept(editor: EditorWindow, request: OpenRequest, outcome: OpenOutcome): Promise<void> {
    // Whoever closes a window before its file is there doesn't want to hear that it won't be.
    if (outcome.type === "opened" || editor.window.isDestroyed()) return;
    const { path, kindIsVerified } = request;
    if (outcome.type === "failed") return this.#explain(path, outcome.error, editor);
    if (kindIsVerified) {
      const metadata = { reason: "kind-mismatch" };
      return this.#explain(path, new FileOperationError("FILE_CORRUPTED", { path, metadata }), editor);
    }
    logger.info("File content kind differs from extension, reopening the window", "desktop", { additional: { path } });
    // The new window comes first, for the application ends with its last one.
    await this.#openWindow({ ...request, kind: outcome.actual, data: outcome.data, kindIsVerified: true }, editor);
    this.#windows.destroy(editor);
  }

  /**
   * Tells why a file didn't open, above a window that stays: the default one opens where there is no other. The window
   * that was to show the file goes.
   */
  async #explain(
    path: string,
    error: FileOperationError,
    failed?: EditorWindow,
    entry = error.getErrorEntry(),
  ): Promise<void> {
    logger.error("Cannot open file", "desktop", { error, additional: { path } });
    const remaining = () =>
      this.#windows.landing ?? this.#windows.editors.findLast((editor) => editor !== failed)?.window;
    const tell = (above?: Window) => app.whenReady().then(() => new ZorvyDialog(above).show(entry));
    // An empty document that doesn't open would not open a second time either.
    if (path === EMPTY_PATH) await tell(failed?.window);
    else if (!remaining()) await this.openDefaultWindow();
    if (failed) this.#windows.destroy(failed);
    if (path !== EMPTY_PATH) void tell(remaining()).then((answer) => answer === "PLAIN" && this.openFile(path));
  }
}
