import { type LocatedFile, userFiles, type Window } from "@zorvy/desktop-shell";
import { EMPTY_PATH, FileOperationError } from "@zorvy/files";
import { event, logger } from "@zorvy/signals";
import { sleep, withResolvers } from "@zorvy/utils";
import { isCopyOf } from "../AutoRecoverManager/RecoveryCopy.ts";
import { appSession } from "../appSession.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { bringForward } from "./bringForward.ts";
import type { CloseOptions, EditedDocument, SaveRefusal } from "./EditedDocument.ts";
import { FileReservations } from "./FileReservations.ts";
import { spawnWindow, type WindowFrame } from "./spawnWindow.ts";
import type { WindowTools } from "./WindowTools.ts";

/** A window with its document. */
export interface EditorWindow {
  readonly window: Window;
  readonly document: EditedDocument;
  /** What the document was called when it was new. */
  readonly newName?: string;
}

/** The system kills an application that takes too long to end. */
const COPYING_LIMIT_MS = 10_000;
/** How far a new window lies beside the one before it, so that both are seen. */
const CASCADE = 30;
const LANDING_FRAME: WindowFrame = { width: 800, height: 780, maximized: false, contentSizing: true };

/**
 * Owns the start window and the editor windows. Those close when their documents allow it, and no two of them write one
 * file.
 */
export class WindowManager {
  /** The files that are being opened or saved. */
  readonly reservations = new FileReservations();
  /** The keys of the files that are lost, while the user is asked about their recovery copies. */
  readonly recoveryDialogs = new Set<string>();
  /** A start window has been made, and its page is about to ask for things. */
  readonly onLandingCreated = event<Window>();
  /** An editor's user wants to sign in, which the start window lets them do. */
  readonly onSignInRequested = event();
  /** The developer tools, in builds that have them. Set them before any window opens. */
  tools: WindowTools | undefined;
  readonly #settings: SettingsManager;
  /** In the order in which they were opened. */
  readonly #windows = new Map<Window, EditorWindow>();
  readonly #closing = new Map<EditorWindow, Promise<boolean>>();
  readonly #teardowns = new Set<Promise<void>>();
  #lastFrame: WindowFrame | undefined;
  #landing: Window | undefined;

  constructor(settings: SettingsManager) {
    this.#settings = settings;
  }

  /** The start window, while it is open. */
  get landing(): Window | undefined {
    return this.#landing?.isDestroyed() ? undefined : this.#landing;
  }

  /** Without those that are about to go. */
  get editors(): EditorWindow[] {
    return this.#all.filter(({ window }) => !window.isDestroyed());
  }

  get #all(): EditorWindow[] {
    return [...this.#windows.values()];
  }

  /** Whether some document has changes, or is being saved or closed. */
  get hasPendingDocumentWork(): boolean {
    return this.#all.some(({ document }) => document.needsCloseResolution);
  }

  /**
   * The size and place for a new window: those of the last one, in this run or an earlier one, and a little beside each
   * that is open. The very first fills the screen.
   */
  async loadFrame(): Promise<WindowFrame> {
    this.#lastFrame ??= (await this.#settings.user.get()).lastFrame;
    const { position, ...frame }: WindowFrame = this.#lastFrame ?? { maximized: true };
    const shift = this.#windows.size * CASCADE;
    return { ...frame, ...(position && { position: { x: position.x + shift, y: position.y + shift } }) };
  }

  /** Shows the start window, of which there is one at most. */
  openLanding(): void {
    if (appSession.isQuitting) return;
    if (this.landing) bringForward(this.landing);
    else this.#landing = this.#createLanding();
  }

  /** Shows the start window and begins to sign in there. */
  openSignIn(): void {
    this.openLanding();
    this.onSignInRequested.fire();
  }

  /** Takes over an editor's window. From now on its close button asks the document first. */
  add(editor: EditorWindow): void {
    const { window } = editor;
    this.#windows.set(window, editor);
    window.on("close", (event) => {
      if (!this.#windows.has(window)) return;
      event.prevent();
      // While the application quits, it closes the windows itself.
      if (!appSession.isQuitting) void this.close(editor);
    });
    window.on("closed", () => this.#teardown(editor));
  }

  /** Closes a window if its document lets it go. Whoever asks meanwhile gets the same answer. */
  close(editor: EditorWindow, options: CloseOptions = {}): Promise<boolean> {
    const running = this.#closing.get(editor);
    if (running) return running;
    const closing = this.#resolveAndClose(editor, options).finally(() => this.#closing.delete(editor));
    this.#closing.set(editor, closing);
    return closing;
  }

  /** The editor that shows a recovery copy. */
  findRecoveryCopy(key: string): EditorWindow | undefined {
    return this.editors.find(({ document }) => document.restored?.key === key);
  }

  /** Closes the window that shows a recovery copy, which goes with it. Returns false when the user keeps the window. */
  async closeRecoveryCopy(key: string): Promise<boolean> {
    const editor = this.findRecoveryCopy(key);
    return !editor || this.close(editor, { discardsUnchangedCopy: true });
  }

  /** Copies the unsaved changes of all windows aside. A page that hangs is not waited for. */
  async copyChanges(): Promise<void> {
    const copies = Promise.all(this.#all.map(({ document }) => document.copyChanges()));
    await Promise.race([copies, sleep(COPYING_LIMIT_MS)]);
  }

  /** Closes all windows, those with changes first and the start window last. Stops at the first one that stays. */
  async closeAll(): Promise<boolean> {
    const byChanges = this.#all.sort((a, b) => Number(b.document.isDirty) - Number(a.document.isDirty));
    for (const editor of byChanges) {
      // A question that was open before is no answer to this one: the end of a session may just have ended it,
      // unanswered.
      const isGone = await this.#closing.get(editor);
      if (!isGone && !(await this.close(editor))) return false;
    }
    this.#landing?.destroy();
    await this.finishTeardowns();
    return true;
  }

  /** Waits for what windows that have gone still leave to do. */
  async finishTeardowns(): Promise<void> {
    await Promise.all(this.#teardowns);
  }

  /** Ends a window without asking, for a document that never opened. */
  destroy({ window }: EditorWindow): void {
    if (!window.isDestroyed()) window.destroy();
  }

  /** Brings the window forward that shows this file, if there is one that stays. */
  async focusFile(file: LocatedFile): Promise<boolean> {
    for (const editor of this.editors) {
      const { window, document } = editor;
      if (!(await document.isSameFile(file)) || window.isDestroyed()) continue;
      bringForward(window);
      if (!(await this.#closing.get(editor))) return true;
    }
    return false;
  }

  /**
   * Runs a write to `path` while no other window opens, saves or shows the same file or its recovery copy. A restored
   * copy may replace its own file, whose window closes first.
   */
  async withSaveTarget<Outcome>(
    saving: Window,
    path: string,
    write: () => Promise<Outcome>,
  ): Promise<Outcome | SaveRefusal> {
    const context = { path, operation: "write" };
    const shown = new FileOperationError("FILE_ALREADY_EXISTS", {
      ...context,
      metadata: { reason: "open-in-other-window" },
    });
    const conflict: SaveRefusal = { type: "failed", error: shown };
    const key = await userFiles.findKey(path);
    const isOwnFile = isCopyOf(this.#windows.get(saving)?.document.restored, key);
    const source = isOwnFile ? await this.#findOther(saving, key) : undefined;
    if (source?.document.isResolvingRecovery) {
      return { type: "failed", error: new FileOperationError("FILE_IS_LOCKED", context) };
    }
    if (source && !(await this.close(source))) return { type: "cancelled" };
    return this.reservations.hold(
      key,
      async () => (this.recoveryDialogs.has(key) || (await this.#findOther(saving, key)) ? conflict : write()),
      conflict,
    );
  }

  /** The editor in another window that shows the file with this key, or its recovery copy. */
  async #findOther(own: Window, key: string): Promise<EditorWindow | undefined> {
    for (const editor of this.#all) {
      const { document, window } = editor;
      if (window === own) continue;
      const isOther = document.path === EMPTY_PATH ? isCopyOf(document.restored, key) : document.isSameFile({ key });
      if (await isOther) return editor;
    }
  }

  #createLanding(): Window {
    const { window, loaded } = spawnWindow("landing", LANDING_FRAME, this.tools);
    loaded.catch(
      (error) => window.isDestroyed() || logger.error("Failed to load the start page", "desktop", { error }),
    );
    window.on("close", (event) => appSession.isQuitting && event.prevent());
    window.on("closed", () => {
      if (this.#landing === window) this.#landing = undefined;
    });
    this.onLandingCreated.fire(window);
    logger.info("Landing window created", "desktop");
    return window;
  }

  async #resolveAndClose(editor: EditorWindow, options: CloseOptions): Promise<boolean> {
    const { window, document } = editor;
    // Nobody can answer for a page that has gone.
    const gone = withResolvers<boolean>();
    const stopListening = window.on("closed", () => gone.resolve(true));
    try {
      if (!window.isDestroyed()) {
        if (!(await Promise.race([document.prepareClose(options), gone.promise]))) return false;
        if (!window.isDestroyed()) await this.#rememberFrame(window);
      }
      this.destroy(editor);
      this.#teardown(editor);
      return true;
    } catch (error) {
      logger.error("Failed to close a window", "desktop", { error });
      return false;
    } finally {
      stopListening();
    }
  }

  async #rememberFrame(window: Window): Promise<void> {
    const { x, y, ...size } = await window.findBounds();
    const lastFrame = { ...size, maximized: window.isMaximized(), position: { x, y } };
    this.#lastFrame = lastFrame;
    void this.#settings.user.write({ lastFrame });
  }

  /** Ends the work for a window that has gone, however it went. */
  #teardown({ window, document }: EditorWindow): void {
    if (!this.#windows.delete(window)) return;
    const teardown = document
      .close()
      .catch((error) => logger.error("Failed to dispose a closed window", "desktop", { error }))
      .finally(() => this.#teardowns.delete(teardown));
    this.#teardowns.add(teardown);
  }
}
