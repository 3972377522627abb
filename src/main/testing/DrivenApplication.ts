import { existsSync, mkdtempSync, statSync, writeFileSync } from "node:fs";
import { basename, extname, join, resolve } from "node:path";
import type { DocumentKind, FeatureFlagKey } from "@zorvy/constants";
import { startApplication } from "@zorvy/desktop";
import { type ApplicationConfig, featureFlagsSettings, MainLogger } from "@zorvy/desktop/testing";
import { app, dialogs, type Window } from "@zorvy/desktop-shell";
import { type MessageBoxOptions, prepareDesktop, simulateSecondLaunch } from "@zorvy/desktop-shell/testing";
import { err, ok, type Result, unwrap } from "@zorvy/utils";
import { config } from "../config.ts";
import { buildApplication } from "./buildApplication.ts";
import { DrivenWindow } from "./DrivenWindow.ts";
import { DrivenWorkbook } from "./DrivenWorkbook.ts";
import { waitFor } from "./waitFor.ts";

/** The start of a log line about a renderer that couldn't open or save its file. */
const PAGE_FAILURE = "[desktop] Unable to";

/**
 * The application with its built renderers and worker, run by this process on a virtual display. It ends with the
 * process and deletes its files. Its first window, the start window, must stay open, because the application quits when
 * its last window closes.
 *
 *     const application = await DrivenApplication.start();
 *     const window = await application.openFile("letter.docx", makeDocument(["Dear reader"]));
 *     await window.evaluate("document.title");
 *     await window.close();
 */
export class DrivenApplication {
  static #started: Promise<DrivenApplication> | undefined;
  readonly #userFolder = prepareDesktop();
  /** A folder for files that are deleted when the process ends. */
  folder = this.#userFolder;
  /**
   * Errors, oldest first: the texts of message boxes, which are closed at once, and reasons why a renderer couldn't
   * open or save its file.
   */
  readonly errors: string[] = [];
  /** The path that the user chooses in the next file dialog, or null if the user cancels it. */
  chosenPath: string | null = null;

  private constructor(readonly tools: ApplicationConfig["devtools"]) {
    dialogs.messageBox = async ({ message, detail, buttons, cancelIndex = buttons.length - 1 }: MessageBoxOptions) => {
      this.errors.push(`${message}: ${detail}`);
      return cancelIndex;
    };
    dialogs.openFile = dialogs.saveFile = async () => this.chosenPath;
    app.on("page-log", ({ text, record }) => {
      const complaint = `${text} ${JSON.stringify(record)}`;
      // If a file is refused, its renderer loses its connection. In this case, the message box with the reason is the
      // complaint.
      if (text.startsWith(PAGE_FAILURE) && !complaint.includes("ChannelClosedError")) this.errors.push(complaint);
    });
  }

  /**
   * Starts the application. A process can only run one, so later calls return the same one and ignore their `changes`.
   * The renderers are loaded from the build, unless `pageFolder` contains others.
   */
  static start(changes: Partial<ApplicationConfig> = {}, pageFolder?: string): Promise<DrivenApplication> {
    return (DrivenApplication.#started ??= DrivenApplication.#start(changes, pageFolder));
  }

  /**
   * Resets the application, if it is running, to its first state before the next test file. Only its start window
   * remains open.
   */
  static async reset(): Promise<void> {
    const application = await DrivenApplication.#started?.catch(() => undefined);
    if (!application) return;
    // The user's settings that renderers have stored.
    await application.startWindow.evaluate("localStorage.clear()");
    await application.tools?.settings.setEnabled(false);
    await application.tools?.settings.reset();
    application.setFlags();
    application.errors.length = 0;
    application.chosenPath = null;
    // Different test files use the same document names.
    application.folder = mkdtempSync(join(application.#userFolder, "documents-"));
  }

  static async #start(changes: Partial<ApplicationConfig>, pageFolder?: string): Promise<DrivenApplication> {
    const built = await buildApplication();
    const application = new DrivenApplication(changes.devtools);
    MainLogger.shown = "nothing";
    app.pageFolder = pageFolder ?? join(built, "renderer");
    // The arguments of the running script aren't documents to open.
    process.argv.length = 2;
    await startApplication({
      ...config,
      fileConversionEntry: join(built, "main/conversion.js"),
      userFilesEntry: join(built, "main/userFiles.js"),
      printHelperEntry: join(built, "main/printHelper.js"),
      ...changes,
    });
    await waitFor("the first window", () => application.startWindow.isReady());
    return application;
  }

  /** Switches these features on and all others off, in windows that are opened from now on. */
  setFlags(...flags: FeatureFlagKey[]): void {
    featureFlagsSettings.snapshot = { flags, revision: 0 };
  }

  /** In the order in which they were opened. A window that is closing receives no keys, but may still answer. */
  get windows(): DrivenWindow[] {
    return app
      .windows()
      .filter((window) => !window.isOffscreen && !window.isDestroyed())
      .map((window) => new DrivenWindow(window));
  }

  /** The window with the recent files. */
  get startWindow(): DrivenWindow {
    return this.windows[0]!;
  }

  /** Creates a new document from the start window. Returns its window when it is ready. */
  async create(kind: keyof typeof DocumentKind = "DOC"): Promise<DrivenWindow> {
    return this.windowOpenedBy(() =>
      this.startWindow.evaluate(`document.querySelector('[data-testid="create-${kind}"]').click()`),
    );
  }

  /**
   * Runs an action that opens a window, and returns that window when it is ready. Only one call at a time is supported.
   */
  async windowOpenedBy(act: () => unknown): Promise<DrivenWindow> {
    const earlier = new Set(app.windows());
    await act();
    return waitFor("a new window", async () => {
      const opened = this.windows.findLast(({ window }) => !earlier.has(window));
      return (await opened?.isReady()) && opened;
    });
  }

  /**
   * Opens a file like a second start of the application. Returns its window when it is ready, or the error message.
   * Only one call at a time is supported.
   */
  async open(path: string): Promise<Result<DrivenWindow, string>> {
    const earlier = new Set(app.windows());
    const opened = new Set<Window>();
    const newest = () => {
      const found = this.windows.findLast(({ window }) => !earlier.has(window));
      if (found) opened.add(found.window);
      return found;
    };
    const outcome = await this.#attempt(
      `the window of ${path}`,
      // If a file has the wrong extension, a second window opens for it, and the renderer of the first one may still
      // report an error.
      (complaint) => !isFailure(complaint) || (opened.size < 2 && complaint.includes("Unable to open the document")),
      () => simulateSecondLaunch(app, [path]),
      async () => (await newest()?.isReady()) ?? false,
    );
    if (outcome.ok) return ok(newest()!);
    await newest()?.close();
    return outcome;
  }

  /** Writes a file into the folder and opens it. */
  async openFile(name: string, bytes: Uint8Array): Promise<DrivenWindow> {
    const path = join(this.folder, name);
    writeFileSync(path, bytes);
    return unwrap(await this.open(path), (reason) => new Error(reason));
  }

  /** Saves a window's document under another name with the user's commands. */
  saveAs(window: DrivenWindow, path: string): Promise<Result<undefined, string>> {
    this.chosenPath = resolve(path);
    const stamp = () => statSync(path, { bigint: true, throwIfNoEntry: false })?.ctimeNs;
    const before = stamp();
    return this.#attempt(
      `the save of ${path}`,
      tellsOf("Unable to make snapshot"),
      () => window.press("Mod+Shift+KeyS"),
      async () =>
        stamp() !== before &&
        window.window.title() === basename(path, extname(path)) &&
        // The renderer is informed last.
        (await window.evaluate(`!!document.querySelector('[data-testid="save-state"][aria-busy="false"]')`)),
    );
  }

  /** Exports a window's document to a new PDF file with the user's commands. For a workbook, it exports all sheets. */
  exportPdf(window: DrivenWindow, path: string): Promise<Result<undefined, string>> {
    this.chosenPath = resolve(path);
    return this.#attempt(
      `the export of ${path}`,
      tellsOf("Unable to export the document"),
      async () => {
        await window.choose("file", "exportPdf");
        if (window instanceof DrivenWorkbook) await window.confirmPdf();
      },
      () => existsSync(path),
    );
  }

  async #attempt(
    what: string,
    concerns: (complaint: string) => boolean,
    begin: () => unknown,
    isDone: () => boolean | Promise<boolean>,
  ): Promise<Result<undefined, string>> {
    const known = this.errors.length;
    await begin();
    return waitFor(what, async () => {
      if (await isDone()) return ok(undefined);
      const complaint = this.errors.slice(known).find(concerns);
      return complaint !== undefined && err(complaint);
    });
  }
}

const isFailure = (complaint: string) => complaint.startsWith(PAGE_FAILURE);

/** A renderer that was closed a moment ago can still report other errors. */
const tellsOf = (failure: string) => (complaint: string) => !isFailure(complaint) || complaint.includes(failure);
