import { existsSync, mkdtempSync, statSync, writeFileSync } from "node:fs";
import { basename, extname, join, resolve } from "node:path";
import type { DocumentKind, FeatureFlagKey } from "@zorvy/constants";
import { startApplication } from "@zorvy/desktop";
import { type ApplicationConfig, featureFlagsSettings, MainLogger } from "@zorvy/desktop/testing";
import { app, dialogs, type Window } from "@zorvy/desktop-shell";
import { type MessageBoxOptions, prepareDesktop, startAgain } from "@zorvy/desktop-shell/testing";
import { err, ok, type Result, unwrap } from "@zorvy/utils";
import { config } from "../config.ts";
import { buildApplication } from "./buildApplication.ts";
import { DrivenWindow } from "./DrivenWindow.ts";
import { DrivenWorkbook } from "./DrivenWorkbook.ts";
import { waitFor } from "./waitFor.ts";

/** How a line of the log begins when a page has failed at its file. */
const PAGE_FAILURE = "[desktop] Unable to";

/**
 * The application with its built pages and worker, run by this process on a virtual display. It ends with the process,
 * and leaves nothing behind. Its first window, the start window, must stay open: the application quits with its last.
 *
 *     const application = await DrivenApplication.start();
 *     const window = await application.openFile("letter.docx", makeDocument(["Dear reader"]));
 *     await window.evaluate("document.title");
 *     await window.close();
 */
export class DrivenApplication {
  static #started: Promise<DrivenApplication> | undefined;
  readonly #userFolder = prepareDesktop();
  /** For files that need not outlast the process. */
  folder = this.#userFolder;
  /** What went wrong, oldest first: the boxes, which are dismissed at once, and what kept a page from its file. */
  readonly complaints: string[] = [];
  /** The path that the user chooses in the next dialog for a file; none when they cancel it. */
  chosenPath: string | null = null;

  private constructor(readonly tools: ApplicationConfig["devtools"]) {
    dialogs.messageBox = async ({ message, detail, buttons, cancelIndex = buttons.length - 1 }: MessageBoxOptions) => {
      this.complaints.push(`${message}: ${detail}`);
      return cancelIndex;
    };
    dialogs.openFile = dialogs.saveFile = async () => this.chosenPath;
    app.on("page-log", ({ text, record }) => {
      const complaint = `${text} ${JSON.stringify(record)}`;
      // A page whose file is refused loses its connection. The box that says why is the complaint.
      if (text.startsWith(PAGE_FAILURE) && !complaint.includes("ChannelClosedError")) this.complaints.push(complaint);
    });
  }

  /**
   * A process has one application: later calls return the same, whatever they would change of its configuration. The
   * pages are those of the build, unless there is another folder with all of them.
   */
  static start(changes: Partial<ApplicationConfig> = {}, pageFolder?: string): Promise<DrivenApplication> {
    return (DrivenApplication.#started ??= DrivenApplication.#start(changes, pageFolder));
  }

  /**
   * Leaves the application, if there is one, to the next file of tests as the first one found it. Only its start window
   * is open.
   */
  static async tidy(): Promise<void> {
    const application = await DrivenApplication.#started?.catch(() => undefined);
    if (!application) return;
    // What pages remember of the user's choices.
    await application.startWindow.evaluate("localStorage.clear()");
    await application.tools?.settings.setEnabled(false);
    await application.tools?.settings.reset();
    application.setFlags();
    application.complaints.length = 0;
    application.chosenPath = null;
    // Files give their documents the same names.
    application.folder = mkdtempSync(join(application.#userFolder, "documents-"));
  }

  static async #start(changes: Partial<ApplicationConfig>, pageFolder?: string): Promise<DrivenApplication> {
    const built = await buildApplication();
    const application = new DrivenApplication(changes.devtools);
    MainLogger.shown = "nothing";
    app.pageFolder = pageFolder ?? join(built, "renderer");
    // The words of a script's own command line name no document.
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

  /** Switches features on in the windows that open from now on, and all others off. */
  setFlags(...flags: FeatureFlagKey[]): void {
    featureFlagsSettings.snapshot = { flags, revision: 0 };
  }

  /** In the order in which they were opened. One that is about to close hears no keys, and may still answer. */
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

  /** Begins a new document, as the user does in the start window. Returns its window once that is ready. */
  async create(kind: keyof typeof DocumentKind = "DOC"): Promise<DrivenWindow> {
    return this.windowOpenedBy(() =>
      this.startWindow.evaluate(`document.querySelector('[data-testid="create-${kind}"]').click()`),
    );
  }

  /** Does something that opens a window, and returns that window once it is ready. One at a time. */
  async windowOpenedBy(act: () => unknown): Promise<DrivenWindow> {
    const earlier = new Set(app.windows());
    await act();
    return waitFor("a new window", async () => {
      const opened = this.windows.findLast(({ window }) => !earlier.has(window));
      return (await opened?.isReady()) && opened;
    });
  }

  /** Opens a file as a second start does. Returns its window once that is ready, or the complaint. One at a time. */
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
      // A file that isn't what its name says gets a second window, and the page of the first may still say that it has
      // failed.
      (complaint) => !isFailure(complaint) || (opened.size < 2 && complaint.includes("Unable to open the document")),
      () => startAgain(app, [path]),
      async () => (await newest()?.isReady()) ?? false,
    );
    if (outcome.ok) return ok(newest()!);
    await newest()?.close();
    return outcome;
  }

  /** Writes a file into the folder, and opens it. */
  async openFile(name: string, bytes: Uint8Array): Promise<DrivenWindow> {
    const path = join(this.folder, name);
    writeFileSync(path, bytes);
    return unwrap(await this.open(path), (reason) => new Error(reason));
  }

  /** Saves a window's document under another name, as the user does. */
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
        // The page hears of it last.
        (await window.evaluate(`!!document.querySelector('[data-testid="save-state"][aria-busy="false"]')`)),
    );
  }

  /** Exports a window's document into a new PDF file, as the user does. Of a workbook, all sheets. */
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
    const known = this.complaints.length;
    await begin();
    return waitFor(what, async () => {
      if (await isDone()) return ok(undefined);
      const complaint = this.complaints.slice(known).find(concerns);
      return complaint !== undefined && err(complaint);
    });
  }
}

const isFailure = (complaint: string) => complaint.startsWith(PAGE_FAILURE);

/** A page that was closed a moment ago may still have something to say about other things. */
const tellsOf = (failure: string) => (complaint: string) => !isFailure(complaint) || complaint.includes(failure);
