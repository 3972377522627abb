import { release } from "node:os";
import { basename, dirname, extname, join, resolve } from "node:path";
import { documentTypes } from "@zorvy/constants";
import type { ChannelListener, LogLine } from "@zorvy/desktop-ipc";
import { toFileOperationError } from "@zorvy/files";
import { createMessages } from "@zorvy/i18n";
import { toError, withExtension, withResolvers } from "@zorvy/utils";
import { dialogs } from "../dialogs/dialogs.ts";
import { EarlyBrowser } from "../engine/EarlyBrowser.ts";
import { Engine } from "../engine/Engine.ts";
import { pageAddress } from "../engine/PageServer.ts";
import { Emitter } from "../events/Emitter.ts";
import { PreventableEvent } from "../events/PreventableEvent.ts";
import { userFiles } from "../files/UserFiles.ts";
import type { FileRequest } from "../page/chooseFiles.ts";
import { claimScheme } from "../system/claimScheme.ts";
import { installDesktopEntry } from "../system/desktopEntry.ts";
import type { RecentDocuments } from "../system/RecentDocuments.ts";
import type { Size } from "../window/fitScreen.ts";
import { Window, type WindowOptions } from "../window/Window.ts";
import { ensureRoom } from "./ensureRoom.ts";
import { type FolderName, findFolder, settingsFolder, sharedDataFolder } from "./folders.ts";
import type { LaterStart } from "./handOver.ts";
import { KeyboardFocus } from "./KeyboardFocus.ts";
import { makeStandInFolder } from "./makeStandInFolder.ts";
import { SingleInstance } from "./SingleInstance.ts";

const { t } = createMessages({
  choose_file: { ru: "Выберите файл", en: "Choose a file", tr: "Bir dosya seçin", kk: "Файлды таңдаңыз" },
  choose_files: { ru: "Выберите файлы", en: "Choose files", tr: "Dosyaları seçin", kk: "Файлдарды таңдаңыз" },
});

export interface AppEvents {
  /** The application was started again: with these arguments, the program itself left out, in this folder. */
  "second-instance": [commandLine: string[], workingFolder: string];
  /** The last window that a user can see has closed, and no other has opened since. */
  "window-all-closed": [];
  /** The system is about to end the application, as when the user logs out. "before-quit" follows. */
  "session-end": [];
  /**
   * The user or the system wants to end the application. Unless that is prevented, it ends, and no window is asked.
   */
  "before-quit": [event: PreventableEvent];
  quit: [];
  /** The browser has broken down, and all windows with it. One that a listener makes opens in a new browser. */
  "browser-lost": [];
  "window-created": [window: Window];
  "window-focus": [window: Window];
  /** A line of a page's logger. */
  "page-log": [line: LogLine];
}

/** With less on its disk, the browser may not even start. */
const STARTING_BYTES = 8 * 1024 * 1024;

/** A Linux desktop lists them in the environment, as "ru_RU:en". */
function preferredLanguages(locale: string): string[] {
  const listed = process.env.LANGUAGE?.split(":").filter(Boolean) ?? [];
  return [...new Set([...listed.map((name) => name.replace(/\..*$/, "").replace("_", "-")), locale])];
}

/** The application as the system sees it: one instance, its folders, its windows and its end. */
export class App extends Emitter<AppEvents> {
  /** Names the application's folders. Set it before anything else. */
  name = "zorvy";
  /** What its windows are called until their pages have titles. */
  title = "";
  version = "0.0.0";
  /** The folder with the built pages, which is all of the disk that pages can read. */
  pageFolder = join(findFolder("appFolder", ""), "renderer");
  /** The only hosts of the web that windows find. Set them before the browser starts. */
  webHosts: readonly string[] = [];
  /** A helper names a folder here that stands for the user's data. Its browser's profile goes when it ends. */
  temporaryFolder: string | undefined;
  /** Why the folder with the user's data takes no files, if it doesn't. Nothing that is written there is kept then. */
  storageFailure: Error | undefined;
  readonly osVersion = release();
  /** Where the lock and the browser's profile are then. */
  #standInFolder: string | undefined;
  readonly #instance = new SingleInstance((start) => this.#hearLaterStart(start));
  /** Later starts that haven't been heard yet. */
  readonly #laterStarts: { start: LaterStart; confirm: () => void }[] = [];
  #holdsLaterStarts = false;
  #hasStartListener = false;
  readonly #channels = new Map<string, Set<ChannelListener>>();
  readonly #windows = new Set<Window>();
  readonly #focus = new KeyboardFocus();
  readonly #ready = withResolvers<void>();
  #engine: Promise<Engine> | undefined;
  #workArea: Size = { width: 1280, height: 800 };
  #browserVersion = "";
  /** A file that was chosen for a page. */
  #lastChosen: string | undefined;
  #isEnding = false;
  #recent: RecentDocuments | undefined;

  /** False when it runs from its source, on a developer's machine or a build server. */
  get packaged(): boolean {
    return !process.env.ZORVY_UNPACKAGED;
  }

  get locale(): string {
    // All of these know it. The others load the tables of every language first.
    return new Intl.PluralRules().resolvedOptions().locale;
  }

  /** The user's languages, the most wanted first. */
  get preferredLanguages(): string[] {
    return preferredLanguages(this.locale);
  }

  /** Resolves when windows can open: after `startBrowser`, or after `releaseInstanceLock`. */
  whenReady(): Promise<void> {
    return this.#ready.promise;
  }

  /** Where things are on this machine. */
  path(folder: FolderName): string {
    return findFolder(folder, this.name, this.temporaryFolder);
  }

  /** The address at which a window shows a file of the page folder. It is the same at every start. */
  pageAddress(file: string): string {
    return pageAddress(this.pageFolder, file);
  }

  get versions(): { browserEngine: string; scriptRuntime: string } {
    return { browserEngine: this.#browserVersion, scriptRuntime: process.versions.node };
  }

  /**
   * Makes this process the application's only one, unless another is: then this one should let `passStartOn` tell that
   * what the user wants. The holder starts the browser at once, while it prepares the rest. One that says that it
   * `opensWindow` gets its first window sooner, and an empty one stands on the screen until it does. Without
   * `startsBrowser` that is left to a call of `startBrowser`. Throws when there is no room for the lock on any disk.
   */
  acquireInstanceLock({ opensWindow = false, startsBrowser = true } = {}): boolean {
    const isOwn = this.#acquireLock();
    if (isOwn && startsBrowser) this.startBrowser({ opensWindow });
    // Whoever uses the profile meanwhile would find it taken.
    else EarlyBrowser.take()?.dismiss();
    return isOwn;
  }

  /**
   * Lets the instance that runs do what the user wants of this one. Returns false when that has ended instead, so that
   * the lock is free.
   */
  passStartOn(): Promise<boolean> {
    return this.#instance.passOn({ commandLine: process.argv.slice(2), workingFolder: process.cwd() });
  }

  /**
   * Lets later starts wait while the application may be about to end. If it stays they are heard then, and if not, the
   * first of them takes its place.
   */
  holdLaterStarts(holds: boolean): void {
    this.#holdsLaterStarts = holds;
    this.#tellLaterStarts();
  }

  /** A helper needs no lock for this: it has a folder of its own. */
  startBrowser({ opensWindow = false } = {}): void {
    void this.#startEngine(opensWindow);
  }

  #acquireLock(): boolean {
    const folder = this.path("userData");
    this.#standInFolder = this.storageFailure = undefined;
    let isOwn: boolean | undefined;
    try {
      isOwn = this.#instance.acquire(folder);
      if (isOwn) ensureRoom(folder, STARTING_BYTES);
      return isOwn;
    } catch (error) {
      // People want to look at their files just when a disk is full, or can only be read.
      this.storageFailure = toError(error);
      this.#standInFolder = makeStandInFolder(this.name);
      return isOwn ?? this.#instance.acquire(this.#standInFolder);
    }
  }

  /** Whether another process has got the lock that this one has released. `quit` passes this start on to it. */
  findOtherInstance(): boolean {
    return this.#instance.findOther();
  }

  releaseInstanceLock(): void {
    this.#instance.release();
    this.#ready.resolve();
  }

  /** Makes this application the one that opens addresses of a scheme. They come as arguments of a later start. */
  claimScheme(scheme: string): Promise<void> {
    return claimScheme(scheme, { application: this.name, command: this.#command, dataFolder: sharedDataFolder() });
  }

  /** Lets a Linux desktop offer the application under this title, also for documents. Elsewhere an installer does. */
  async offerToDesktop(title: string): Promise<void> {
    if (process.platform !== "linux") return;
    const icon = join(this.pageFolder, "icon.svg");
    const mediaTypes = Object.values(documentTypes);
    const entry = { application: this.name, title, icon, command: this.#command, mediaTypes };
    const folders = { dataFolder: sharedDataFolder(), settingsFolder: settingsFolder() };
    await installDesktopEntry(entry, resolve(process.argv[1]!), folders);
  }

  /** What starts the application as it runs now. */
  get #command(): string[] {
    const command = [process.execPath, resolve(process.argv[1]!)];
    return this.packaged || process.platform === "win32" ? command : ["env", "ZORVY_UNPACKAGED=1", ...command];
  }

  /** Puts a document into the list that the programs of a Linux desktop share. Other systems watch what is opened. */
  async addRecentDocument(path: string): Promise<void> {
    await (await this.#recentDocuments())?.add(path);
  }

  async clearRecentDocuments(): Promise<void> {
    await (await this.#recentDocuments())?.clear();
  }

  createWindow(options: WindowOptions): Window {
    const window = new Window(options, {
      engine: () => this.#startEngine(),
      onChannel: (name, ...event) => {
        for (const listener of this.#channels.get(name) ?? []) listener(...event);
      },
      onFocus: (window, focused) => this.#takeFocus(window, focused),
      findOtherWindow: (window) => this.#findOtherWindow(window),
      chooseFiles: (window, request) => this.#chooseFiles(window, request),
    });
    this.#windows.add(window);
    window.on("closed", () => this.#forget(window));
    this.emit("window-created", window);
    return window;
  }

  /** In the order in which they were made. */
  windows(): Window[] {
    return [...this.#windows];
  }

  focusedWindow(): Window | null {
    return this.#focus.window;
  }

  /** The part of the first screen that windows may cover. */
  primaryWorkArea(): Size {
    return this.#workArea;
  }

  /** The processes of the browser: "browser", "renderer" for those of pages, and others that serve it. */
  async processMetrics(): Promise<{ pid: number; type: string }[]> {
    return (await this.#startEngine()).processes();
  }

  /** The model of the first one, where the browser uses any. */
  async graphicsCard(): Promise<string | undefined> {
    return (await this.#startEngine()).graphicsCard();
  }

  /** Hears the ports that any page's bridge script sends on a channel. */
  onChannel(name: string, listener: ChannelListener): () => void {
    let listeners = this.#channels.get(name);
    if (!listeners) this.#channels.set(name, (listeners = new Set()));
    listeners.add(listener);
    return () => listeners.delete(listener);
  }

  override on<Name extends keyof AppEvents>(name: Name, listener: (...args: AppEvents[Name]) => void): () => void {
    const end = super.on(name, listener);
    if (name === "second-instance") {
      this.#hasStartListener = true;
      queueMicrotask(() => this.#tellLaterStarts());
    }
    return end;
  }

  /** Ends the application, unless a listener of "before-quit" prevents it. */
  quit(): void {
    if (this.#isEnding) return;
    const event = new PreventableEvent();
    this.emit("before-quit", event);
    if (!event.isPrevented) void this.#end();
  }

  async #end(): Promise<void> {
    this.#isEnding = true;
    this.emit("quit");
    await this.passStartOn();
    // The lock goes last: the browser's profile is free again only when the browser has ended.
    const keepsProfile = !this.temporaryFolder && !this.#standInFolder;
    await this.#engine?.then((engine) => engine.close({ keepsProfile })).catch(() => {});
    this.#exit(0);
  }

  #exit(exitCode: number): never {
    this.#instance.release();
    process.exit(exitCode);
  }

  readonly #obey = (signal: NodeJS.Signals) => {
    if (signal !== "SIGINT") this.emit("session-end");
    this.quit();
  };

  #startEngine(opensWindow = false): Promise<Engine> {
    this.#engine ??= this.#launch(opensWindow);
    return this.#engine;
  }

  async #launch(opensWindow: boolean): Promise<Engine> {
    for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const)
      process.off(signal, this.#obey).on(signal, this.#obey);
    try {
      const engine = await Engine.start({
        name: this.name,
        title: this.title || this.name,
        profile: join(this.#standInFolder ?? this.path("userData"), "browser"),
        crashDumps: this.path("crashDumps"),
        pages: this.pageFolder,
        isPackaged: this.packaged,
        opensWindow,
        // Its folder is removed as soon as a helper has ended, and a browser that is still starting would make it anew.
        sharesGroup: this.temporaryFolder !== undefined,
        webHosts: this.webHosts,
        onLog: (record) => this.emit("page-log", record),
        downloads: {
          choosePath: (targetId, name) => this.#chooseDownloadPath(targetId, name),
          onFailure: explainLostDownload,
        },
      });
      // Its windows go with a browser that breaks down. Where the application lives on without any, the next needs
      // another.
      void engine.exited.then(() => {
        this.#engine = undefined;
        if (!this.#isEnding) this.emit("browser-lost");
      });
      this.#workArea = engine.workArea;
      this.#browserVersion = engine.version;
      this.#ready.resolve();
      return engine;
    } catch (error) {
      // Windows that are asked for meanwhile wait for this start, and try no other.
      await dialogs.errorBox(this.name, toError(error).message);
      return this.#exit(1);
    }
  }

  /** Begins where the last files were chosen. */
  async #chooseFiles(window: Window, { extensions, multiple }: FileRequest): Promise<string[]> {
    // Its page may have gone just after it had asked, and nobody would ever close the dialog.
    if (window.isDestroyed()) return [];
    const filters = extensions.length ? [{ name: extensions.join(", "), extensions }] : [];
    const lastFolder = this.#lastChosen && dirname(this.#lastChosen);
    const folder = lastFolder && (await userFiles.isFolder(lastFolder)) ? lastFolder : this.path("home");
    const files = await dialogs.openFiles(
      { title: t(multiple ? "choose_files" : "choose_file"), filters, folder, multiple },
      window,
    );
    this.#lastChosen = files[0] ?? this.#lastChosen;
    return files;
  }

  async #chooseDownloadPath(targetId: string, name: string): Promise<string | null> {
    const window = this.windows().find(({ page }) => page.hasTarget(targetId));
    const title = window?.title() ?? this.name;
    let defaultPath = join(this.path("downloads"), name);
    for (;;) {
      const chosen = await dialogs.saveFile({ title, defaultPath, filters: [] }, window);
      const path = chosen && join(dirname(chosen), withExtension(basename(chosen), [extname(name)]));
      if (path === chosen || (await userFiles.isMissing(path!))) return path;
      // The dialog asked about the name as it was typed. It asks about this one when that is proposed.
      defaultPath = path!;
    }
  }

  async #recentDocuments(): Promise<RecentDocuments | undefined> {
    if (process.platform !== "linux") return;
    // Nobody needs it before the first window.
    const { RecentDocuments } = await import("../system/RecentDocuments.ts");
    this.#recent ??= new RecentDocuments(join(sharedDataFolder(), "recently-used.xbel"), this.name, this.#command);
    return this.#recent;
  }

  #hearLaterStart(start: LaterStart): Promise<void> {
    return new Promise((confirm) => {
      this.#laterStarts.push({ start, confirm });
      this.#tellLaterStarts();
    });
  }

  #tellLaterStarts(): void {
    if (this.#holdsLaterStarts || !this.#hasStartListener) return;
    for (const { start, confirm } of this.#laterStarts.splice(0)) {
      confirm();
      this.emit("second-instance", start.commandLine, start.workingFolder);
    }
  }

  #takeFocus(window: Window, focused: boolean): void {
    const newlyFocused = this.#focus.hear(window, focused);
    if (newlyFocused) this.emit("window-focus", newlyFocused);
  }

  #findOtherWindow(window: Window): Promise<unknown> {
    const others = this.windows().filter((other) => other !== window && !other.isOffscreen && !other.isDestroyed());
    return Promise.any(others.map(({ page }) => page.open())).catch(() => {});
  }

  #forget(window: Window): void {
    this.#windows.delete(window);
    this.#takeFocus(window, false);
    if (window.isOffscreen) return;
    // Closing one window often leads to another.
    setImmediate(() => {
      if (this.windows().every(({ isOffscreen }) => isOffscreen) && !this.#isEnding) this.emit("window-all-closed");
    });
  }
}

function explainLostDownload(path: string, error: Error): void {
  const { title, description } = toFileOperationError(error, { path, operation: "write" }).getErrorEntry();
  void dialogs.errorBox(title, `${basename(path)}\n\n${description}`);
}
