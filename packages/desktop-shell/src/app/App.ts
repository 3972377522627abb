import { release } from "node:os";
import { basename, dirname, extname, join, resolve } from "node:path";
import { documentTypes } from "@zorvy/constants";
import type { ChannelListener, LogLine } from "@zorvy/desktop-ipc";
import { toFileOperationError } from "@zorvy/files";
import { createMessages } from "@zorvy/i18n";
import { toError, withExtension, withResolvers } from "@zorvy/utils";
import { dialogs } from "../dialogs/dialogs.ts";
import { BrowserEngine } from "../engine/BrowserEngine.ts";
import { EarlyBrowser } from "../engine/EarlyBrowser.ts";
import { pageAddress } from "../engine/PageServer.ts";
import { Emitter } from "../events/Emitter.ts";
import { PreventableEvent } from "../events/PreventableEvent.ts";
import { userFiles } from "../files/UserFiles.ts";
import type { FileChoiceRequest } from "../page/chooseFiles.ts";
import { installDesktopEntry } from "../system/desktopEntry.ts";
import type { RecentDocuments } from "../system/RecentDocuments.ts";
import { registerUrlScheme } from "../system/registerUrlScheme.ts";
import type { Size } from "../window/fitToScreen.ts";
import { Window, type WindowOptions } from "../window/Window.ts";
import { createFallbackFolder } from "./createFallbackFolder.ts";
import { ensureFreeSpace } from "./ensureFreeSpace.ts";
import { type FolderName, findFolder, settingsFolder, sharedDataFolder } from "./folders.ts";
import type { SecondLaunch } from "./forwardLaunch.ts";
import { KeyboardFocus } from "./KeyboardFocus.ts";
import { SingleInstance } from "./SingleInstance.ts";

const { t } = createMessages({
  choose_file: { ru: "Выберите файл", en: "Choose a file", tr: "Bir dosya seçin", kk: "Файлды таңдаңыз" },
  choose_files: { ru: "Выберите файлы", en: "Choose files", tr: "Dosyaları seçin", kk: "Файлдарды таңдаңыз" },
});

export interface AppEvents {
  /** The application was launched again, with these arguments (without the program itself) and this working folder. */
  "second-instance": [commandLine: string[], workingFolder: string];
  /** The last visible window has closed, and no other has opened since. */
  "window-all-closed": [];
  /** The system is about to end the application, for example because the user logs out. "before-quit" follows. */
  "session-end": [];
  /**
   * The user or the system wants to end the application. Unless a listener prevents it, the application ends without
   * asking its windows.
   */
  "before-quit": [event: PreventableEvent];
  quit: [];
  /** The browser has crashed, and all windows with it. Windows that listeners create open in a new browser. */
  "browser-lost": [];
  "window-created": [window: Window];
  "window-focus": [window: Window];
  /** A line of a renderer's logger. */
  "page-log": [line: LogLine];
}

/** With less free disk space, the browser may not even start. */
const STARTING_BYTES = 8 * 1024 * 1024;

/** Linux desktops list the languages in the environment, as in "ru_RU:en". */
function preferredLanguages(locale: string): string[] {
  const listed = process.env.LANGUAGE?.split(":").filter(Boolean) ?? [];
  return [...new Set([...listed.map((name) => name.replace(/\..*$/, "").replace("_", "-")), locale])];
}

/** The application as a whole: its single instance, folders, windows and end. */
export class App extends Emitter<AppEvents> {
  /** The name of the application's folders. Must be set first. */
  name = "zorvy";
  /** The title of its windows until their pages have set their own. */
  title = "";
  version = "0.0.0";
  /** The folder with the built pages. Pages can't read any other part of the disk. */
  pageFolder = join(findFolder("appFolder", ""), "renderer");
  /** The only web hosts that windows can reach. Must be set before the browser starts. */
  webHosts: readonly string[] = [];
  /**
   * The folder for the user's data in helper processes. The browser's profile in it is deleted when the helper ends.
   */
  temporaryFolder: string | undefined;
  /** Why the folder for the user's data isn't writable, if that is the case. Nothing written there is kept then. */
  storageFailure: Error | undefined;
  readonly osVersion = release();
  /** The folder used instead for the lock and the browser's profile. */
  #standInFolder: string | undefined;
  readonly #instance = new SingleInstance((start) => this.#receiveSecondLaunch(start));
  /** Second launches that no listener has received yet. */
  readonly #secondLaunches: { start: SecondLaunch; confirm: () => void }[] = [];
  #holdsSecondLaunches = false;
  #hasStartListener = false;
  readonly #channels = new Map<string, Set<ChannelListener>>();
  readonly #windows = new Set<Window>();
  readonly #focus = new KeyboardFocus();
  readonly #ready = withResolvers<void>();
  #engine: Promise<BrowserEngine> | undefined;
  #workArea: Size = { width: 1280, height: 800 };
  #browserVersion = "";
  /** The last file that was chosen for a page. */
  #lastChosen: string | undefined;
  #isEnding = false;
  #recent: RecentDocuments | undefined;

  /** `false` if the application runs from source, for example on a developer's machine. */
  get packaged(): boolean {
    return !process.env.ZORVY_UNPACKAGED;
  }

  get locale(): string {
    // Every `Intl` class reports the locale, but the others load the data of all languages first.
    return new Intl.PluralRules().resolvedOptions().locale;
  }

  /** The user's languages, the preferred one first. */
  get preferredLanguages(): string[] {
    return preferredLanguages(this.locale);
  }

  /** Resolves when windows can be opened: after `startBrowser`, or after `releaseInstanceLock`. */
  whenReady(): Promise<void> {
    return this.#ready.promise;
  }

  /** Returns the path of one of the system's or the application's folders. */
  path(folder: FolderName): string {
    return findFolder(folder, this.name, this.temporaryFolder);
  }

  /** Returns the address at which windows load a file of the page folder. It is the same after every start. */
  pageAddress(file: string): string {
    return pageAddress(this.pageFolder, file);
  }

  get versions(): { browserEngine: string; scriptRuntime: string } {
    return { browserEngine: this.#browserVersion, scriptRuntime: process.versions.node };
  }

  /**
   * Makes this process the application's only instance. Returns `false` if there is already another one, which should
   * then get this launch through `forwardLaunch`.
   *
   * The browser starts immediately, in parallel to the rest, unless `startsBrowser` is `false`: `startBrowser` must
   * then be called later. With `opensWindow`, the first window appears sooner, but stays empty until the application
   * opens one. Throws if no disk has space for the lock.
   */
  acquireInstanceLock({ opensWindow = false, startsBrowser = true } = {}): boolean {
    const isOwn = this.#acquireLock();
    if (isOwn && startsBrowser) this.startBrowser({ opensWindow });
    // A browser that was started early would block the profile for the running instance.
    else EarlyBrowser.take()?.dismiss();
    return isOwn;
  }

  /**
   * Passes the user's request on to the running instance. Returns `false` if that has ended instead, so that the lock
   * is free.
   */
  forwardLaunch(): Promise<boolean> {
    return this.#instance.forward({ commandLine: process.argv.slice(2), workingFolder: process.cwd() });
  }

  /**
   * Delays second launches while the application may be about to end. If it continues, it handles them afterwards.
   * Otherwise, the first of them replaces it.
   */
  holdSecondLaunches(holds: boolean): void {
    this.#holdsSecondLaunches = holds;
    this.#emitSecondLaunches();
  }

  /** Helpers can call this without a lock, because they have their own folder. */
  startBrowser({ opensWindow = false } = {}): void {
    void this.#startEngine(opensWindow);
  }

  #acquireLock(): boolean {
    const folder = this.path("userData");
    this.#standInFolder = this.storageFailure = undefined;
    let isOwn: boolean | undefined;
    try {
      isOwn = this.#instance.acquire(folder);
      if (isOwn) ensureFreeSpace(folder, STARTING_BYTES);
      return isOwn;
    } catch (error) {
      // A full or read-only disk must not prevent the user from opening files.
      this.storageFailure = toError(error);
      this.#standInFolder = createFallbackFolder(this.name);
      return isOwn ?? this.#instance.acquire(this.#standInFolder);
    }
  }

  /** Whether another process has got the lock that this one released. `quit` passes this launch on to it. */
  findOtherInstance(): boolean {
    return this.#instance.findOther();
  }

  releaseInstanceLock(): void {
    this.#instance.release();
    this.#ready.resolve();
  }

  /** Registers the application for the addresses of a URL scheme. They arrive as arguments of a second launch. */
  registerUrlScheme(scheme: string): Promise<void> {
    return registerUrlScheme(scheme, {
      application: this.name,
      command: this.#command,
      dataFolder: sharedDataFolder(),
    });
  }

  /**
   * Adds the application to the menus of a Linux desktop, also for opening documents. On other systems, the installer
   * does this.
   */
  async addToDesktopMenus(title: string): Promise<void> {
    if (process.platform !== "linux") return;
    const icon = join(this.pageFolder, "icon.svg");
    const mediaTypes = Object.values(documentTypes);
    const entry = { application: this.name, title, icon, command: this.#command, mediaTypes };
    const folders = { dataFolder: sharedDataFolder(), settingsFolder: settingsFolder() };
    await installDesktopEntry(entry, resolve(process.argv[1]!), folders);
  }

  /** The command that starts the application in its current form. */
  get #command(): string[] {
    const command = [process.execPath, resolve(process.argv[1]!)];
    return this.packaged || process.platform === "win32" ? command : ["env", "ZORVY_UNPACKAGED=1", ...command];
  }

  /**
   * Adds a document to the list of recent documents that Linux programs share. Other systems update theirs themselves.
   */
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

  /** The open windows in the order of their creation. */
  windows(): Window[] {
    return [...this.#windows];
  }

  focusedWindow(): Window | null {
    return this.#focus.window;
  }

  /** The part of the first screen that windows can cover. */
  primaryWorkArea(): Size {
    return this.#workArea;
  }

  /** Returns the processes of the browser: "browser", "renderer" for those of pages, and others. */
  async processMetrics(): Promise<{ pid: number; type: string }[]> {
    return (await this.#startEngine()).processes();
  }

  /** Returns the model of the first graphics card, or `undefined` if the browser uses none. */
  async graphicsCard(): Promise<string | undefined> {
    return (await this.#startEngine()).graphicsCard();
  }

  /** Calls `listener` for the ports that any page's bridge script sends on a channel. */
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
      queueMicrotask(() => this.#emitSecondLaunches());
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
    await this.forwardLaunch();
    // The lock is released last, because the browser uses the profile until it has ended.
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

  #startEngine(opensWindow = false): Promise<BrowserEngine> {
    this.#engine ??= this.#launch(opensWindow);
    return this.#engine;
  }

  async #launch(opensWindow: boolean): Promise<BrowserEngine> {
    for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const)
      process.off(signal, this.#obey).on(signal, this.#obey);
    try {
      const engine = await BrowserEngine.start({
        name: this.name,
        title: this.title || this.name,
        profile: join(this.#standInFolder ?? this.path("userData"), "browser"),
        crashDumps: this.path("crashDumps"),
        pages: this.pageFolder,
        isPackaged: this.packaged,
        opensWindow,
        // A helper's folder is deleted as soon as the helper has ended, and a browser that is still starting would
        // create it again.
        sharesGroup: this.temporaryFolder !== undefined,
        webHosts: this.webHosts,
        onLog: (record) => this.emit("page-log", record),
        downloads: {
          choosePath: (targetId, name) => this.#chooseDownloadPath(targetId, name),
          onFailure: explainLostDownload,
        },
      });
      // A crashed browser takes all windows with it. If the application continues, the next window starts another
      // browser.
      void engine.exited.then(() => {
        this.#engine = undefined;
        if (!this.#isEnding) this.emit("browser-lost");
      });
      this.#workArea = engine.workArea;
      this.#browserVersion = engine.version;
      this.#ready.resolve();
      return engine;
    } catch (error) {
      // Until then, requests for other windows wait for this start and don't repeat it.
      await dialogs.errorBox(this.name, toError(error).message);
      return this.#exit(1);
    }
  }

  /** Starts in the folder of the last chosen file. */
  async #chooseFiles(window: Window, { extensions, multiple }: FileChoiceRequest): Promise<string[]> {
    // The window may have closed just after its request, and then nothing would close the dialog.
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
      // The dialog has only checked the name as typed, so it is shown again with the complete one.
      defaultPath = path!;
    }
  }

  async #recentDocuments(): Promise<RecentDocuments | undefined> {
    if (process.platform !== "linux") return;
    // Loaded later, because the first window doesn't need it.
    const { RecentDocuments } = await import("../system/RecentDocuments.ts");
    this.#recent ??= new RecentDocuments(join(sharedDataFolder(), "recently-used.xbel"), this.name, this.#command);
    return this.#recent;
  }

  #receiveSecondLaunch(start: SecondLaunch): Promise<void> {
    return new Promise((confirm) => {
      this.#secondLaunches.push({ start, confirm });
      this.#emitSecondLaunches();
    });
  }

  #emitSecondLaunches(): void {
    if (this.#holdsSecondLaunches || !this.#hasStartListener) return;
    for (const { start, confirm } of this.#secondLaunches.splice(0)) {
      confirm();
      this.emit("second-instance", start.commandLine, start.workingFolder);
    }
  }

  #takeFocus(window: Window, focused: boolean): void {
    const newlyFocused = this.#focus.update(window, focused);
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
    // Closing a window often opens another one.
    setImmediate(() => {
      if (this.windows().every(({ isOffscreen }) => isOffscreen) && !this.#isEnding) this.emit("window-all-closed");
    });
  }
}

function explainLostDownload(path: string, error: Error): void {
  const { title, description } = toFileOperationError(error, { path, operation: "write" }).getErrorEntry();
  void dialogs.errorBox(title, `${basename(path)}\n\n${description}`);
}
