import { type LocatedFile, userFiles, type Window } from "@zorvy/desktop-shell";
import { EMPTY_PATH, FileOperationError } from "@zorvy/files";
import { event, logger } from "@zorvy/signals";
import { sleep, withResolvers } from "@zorvy/utils";
import { isRecoveryCopyOf } from "../AutoRecoverManager/RecoveryCopy.ts";
import { appSession } from "../appSession.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { bringToFront } from "./bringToFront.ts";
import type { EditedDocument, SaveRefusal } from "./EditedDocument.ts";
import { FileReservations } from "./FileReservations.ts";
import { spawnWindow, type WindowFrame } from "./spawnWindow.ts";
import type { WindowDevtools } from "./WindowDevtools.ts";

/** A window with its document. */
export interface EditorWindow {
  readonly window: Window;
  readonly document: EditedDocument;
  /** The name of the document when it was new. */
  readonly newName?: string;
}

/** The system kills an application that takes longer to end. */
const COPYING_LIMIT_MS = 10_000;
/** Offset of a new window from the previous one, so that both are visible. */
const CASCADE = 30;
const LANDING_FRAME: WindowFrame = { width: 800, height: 780, maximized: false, contentSizing: true };

/**
 * The start window and the editor windows. An editor window closes only when its document allows it, and two windows
 * never write the same file.
 */
export class WindowManager {
  /** The files that are being opened or saved. */
  readonly reservations = new FileReservations();
  /** The keys of lost files whose recovery copies are being offered to the user. */
  readonly recoveryDialogs = new Set<string>();
  /** Fired when a start window was created, before its renderer sends requests. */
  readonly onLandingCreated = event<Window>();
  /** Fired when the user of an editor wants to sign in, which happens in the start window. */
  readonly onSignInRequested = event();
  /** The developer tools, if the build has them. Must be set before any window opens. */
  tools: WindowDevtools | undefined;
  readonly #settings: SettingsManager;
  /** In the order in which the windows were opened. */
  readonly #windows = new Map<Window, EditorWindow>();
  readonly #closing = new Map<EditorWindow, Promise<boolean>>();
  readonly #teardowns = new Set<Promise<void>>();
  #lastFrame: WindowFrame | undefined;
  #landing: Window | undefined;

  constructor(settings: SettingsManager) {
    this.#settings = settings;
  }

  /** The start window, if it is open. */
  get landing(): Window | undefined {
    return this.#landing?.isDestroyed() ? undefined : this.#landing;
  }

  /** The editor windows, without those that are being destroyed. */
  get editors(): EditorWindow[] {
    return this.#all.filter(({ window }) => !window.isDestroyed());
  }

  get #all(): EditorWindow[] {
    return [...this.#windows.values()];
  }

  /** Whether a document has unsaved changes, or is being saved or closed. */
  get hasPendingDocumentWork(): boolean {
    return this.#all.some(({ document }) => document.needsCloseResolution);
  }

  /**
   * Returns size and position for a new window: those of the last window, even of an earlier run, shifted for each open
   * one. The very first window is maximised.
   */
  async loadFrame(): Promise<WindowFrame> {
    this.#lastFrame ??= (await this.#settings.user.get()).lastFrame;
    const { position, ...frame }: WindowFrame = this.#lastFrame ?? { maximized: true };
    const shift = this.#windows.size * CASCADE;
    return { ...frame, ...(position && { position: { x: position.x + shift, y: position.y + shift } }) };
  }

  /** Shows the start window. There is never more than one. */
  openLanding(): void {
    if (appSession.isQuitting) return;
    if (this.landing) bringToFront(this.landing);
    else this.#landing = this.#createLanding();
  }

  /** Shows the start window and starts the sign-in. */
  openSignIn(): void {
    this.openLanding();
    this.onSignInRequested.fire();
  }

  /** Manages the window of an editor. Its close button then asks the document first. */
  add(editor: EditorWindow): void {
    const { window } = editor;
    this.#windows.set(window, editor);
    window.on("close", (event) => {
      if (!this.#windows.has(window)) return;
      event.prevent();
      // While quitting, the application closes the windows itself.
      if (!appSession.isQuitting) void this.close(editor);
    });
    window.on("closed", () => this.#teardown(editor));
  }

  /** Closes a window if its document allows it. Calls while it is closing get the same result. */
  close(editor: EditorWindow): Promise<boolean> {
    const running = this.#closing.get(editor);
    if (running) return running;
    const closing = this.#resolveAndClose(editor).finally(() => this.#closing.delete(editor));
    this.#closing.set(editor, closing);
    return closing;
  }

  /** Returns the editor that shows a recovery copy. */
  findRecoveryCopy(key: string): EditorWindow | undefined {
    return this.editors.find(({ document }) => document.restored?.key === key);
  }

  /** Writes recovery copies of all unsaved changes. Doesn't wait for renderers that hang. */
  async writeRecoveryCopies(): Promise<void> {
    const copies = Promise.all(this.#all.map(({ document }) => document.writeRecoveryCopy()));
    await Promise.race([copies, sleep(COPYING_LIMIT_MS)]);
  }

  /**
   * Closes all windows: first those with changes, and the start window last. Stops at the first window that stays open.
   */
  async closeAll(): Promise<boolean> {
    const byChanges = this.#all.sort((a, b) => Number(b.document.isDirty) - Number(a.document.isDirty));
    for (const editor of byChanges) {
      // A refusal from before this call doesn't count: the end of a session may have closed the dialog without an
      // answer.
      const isGone = await this.#closing.get(editor);
      if (!isGone && !(await this.close(editor))) return false;
    }
    this.#landing?.destroy();
    await this.finishTeardowns();
    return true;
  }

  /** Waits for the remaining work of closed windows. */
  async finishTeardowns(): Promise<void> {
    await Promise.all(this.#teardowns);
  }

  /** Closes a window without asking, for a document that failed to open. */
  destroy({ window }: EditorWindow): void {
    if (!window.isDestroyed()) window.destroy();
  }

  /** Brings the window that shows this file to the front. Returns whether there is one that stays open. */
  async focusFile(file: LocatedFile): Promise<boolean> {
    for (const editor of this.editors) {
      const { window, document } = editor;
      if (!(await document.isSameFile(file)) || window.isDestroyed()) continue;
      bringToFront(window);
      if (!(await this.#closing.get(editor))) return true;
    }
    return false;
  }

  /**
   * Runs `write` while no other window can open, save or show the same file or its recovery copy. A restored copy may
   * replace its own file, whose window is closed first.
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
    const isOwnFile = isRecoveryCopyOf(this.#windows.get(saving)?.document.restored, key);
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

  /** Returns the editor of another window that shows the file with this key, or its recovery copy. */
  async #findOther(own: Window, key: string): Promise<EditorWindow | undefined> {
    for (const editor of this.#all) {
      const { document, window } = editor;
      if (window === own) continue;
      const isOther =
        document.path === EMPTY_PATH ? isRecoveryCopyOf(document.restored, key) : document.isSameFile({ key });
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

  async #resolveAndClose(editor: EditorWindow): Promise<boolean> {
    const { window, document } = editor;
    // A renderer that is gone can't decide whether its window may close.
    const gone = withResolvers<boolean>();
    const stopListening = window.on("closed", () => gone.resolve(true));
    try {
      if (!window.isDestroyed()) {
        if (!(await Promise.race([document.prepareClose(), gone.promise]))) return false;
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

  /** Ends the work for a closed window, for whatever reason it was closed. */
  #teardown({ window, document }: EditorWindow): void {
    if (!this.#windows.delete(window)) return;
    const teardown = document
      .close()
      .catch((error) => logger.error("Failed to dispose a closed window", "desktop", { error }))
      .finally(() => this.#teardowns.delete(teardown));
    this.#teardowns.add(teardown);
  }
}
