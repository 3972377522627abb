import { randomUUID } from "node:crypto";
import { rm } from "node:fs/promises";
import { homedir } from "node:os";
import { basename, dirname, join } from "node:path";
import type { LogLine } from "@zorvy/desktop-ipc";
import { type Resolvers, sleep, withResolvers } from "@zorvy/utils";
import type { Protocol } from "devtools-protocol";
import { lacksGraphicsCard } from "../system/lacksGraphicsCard.ts";
import { type BrowserOptions, BrowserProcess } from "./BrowserProcess.ts";
import type { DevtoolsSession } from "./DevtoolsConnection.ts";
import { type DownloadOwner, Downloads } from "./Downloads.ts";
import { EarlyBrowser, recordBrowserStart } from "./EarlyBrowser.ts";
import { ensureDisplay } from "./ensureDisplay.ts";
import { findBrowser, launcherFlags } from "./findBrowser.ts";
import { t } from "./messages.ts";
import { PAGE_ORIGIN, PageServer, type WindowOpening } from "./PageServer.ts";

export interface EngineOptions {
  /** The name of the application, by which the desktop distinguishes its windows from those of the browser. */
  name: string;
  /** The title of a window until its page has loaded. */
  title: string;
  /** The folder with the browser's profile. */
  profile: string;
  crashDumps: string;
  /** The folder with the built pages. */
  pages: string;
  /** If `false`, the browser may run as root and without a display. */
  isPackaged: boolean;
  /** Whether a window will certainly be opened. It then opens together with the browser. */
  opensWindow: boolean;
  /** Whether the browser ends when the process group of this process is killed. */
  sharesGroup: boolean;
  /** The only web hosts that can be resolved. The browser itself would contact some others at every start. */
  webHosts: readonly string[];
  onLog: (line: LogLine) => void;
  downloads: DownloadOwner;
}

/** After an application was killed, its browser still uses the profile for a moment. */
const PROFILE_LIMIT_MS = 5000;
const PROFILE_PAUSE_MS = 200;

const CLOSE_PAUSE_MS = 1000;

/** A file in the profile's folder, where the launcher looks for it. */
const START_NOTE = "next-start";

export interface WorkArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** A page in the browser. */
export interface BrowserTarget {
  id: string;
  /** Pages with the same id share their stored data. */
  storageId: string | undefined;
  session: DevtoolsSession;
  onCrash: (crash: { status: string; errorCode: number }) => void;
  onGone: () => void;
}

/** A page that waits for its first address. */
export interface NewPage {
  target: BrowserTarget;
  opening: WindowOpening;
}

/** Shows pages: controls an installed browser, and runs the server for the pages' files. */
export class BrowserEngine {
  readonly server: PageServer;
  readonly version: string;
  /** The part of the first screen that windows can cover. */
  readonly workArea: WorkArea;
  readonly exited: Promise<void>;
  readonly #browser: BrowserProcess;
  readonly #title: string;
  readonly #downloads: Downloads;
  readonly #targets = new Map<string, BrowserTarget>();
  /** Whether the application has ever opened the developer tools. Any others are closed. */
  #wantsDevtools = false;
  /** Requested windows, by the address that they start with. */
  readonly #awaited = new Map<string, Resolvers<BrowserTarget>>();
  /** The window that opened together with the browser, until the application uses it. */
  #firstWindow: { opening: WindowOpening; target: Promise<BrowserTarget> } | undefined;

  private constructor(
    server: PageServer,
    browser: BrowserProcess,
    version: string,
    screen: Protocol.Emulation.ScreenInfo,
    downloads: Downloads,
    title: string,
  ) {
    this.#title = title;
    this.#downloads = downloads;
    this.server = server;
    this.version = version;
    this.workArea = workAreaOf(screen);
    this.#browser = browser;
    this.exited = browser.exited;
    void browser.exited.then(() => {
      for (const target of this.#targets.values()) target.onGone();
      for (const { reject } of this.#awaited.values()) reject(new Error("The browser has ended"));
      server.close();
    });
  }

  /** Rejects with a message for the user if there is no browser, or none that starts. */
  static async start(options: EngineOptions): Promise<BrowserEngine> {
    const early = EarlyBrowser.take();
    const executable = await findUsableBrowser(options.isPackaged).catch((error) => {
      // Its window would show the browser's own error page.
      early?.dismiss();
      throw error;
    });
    const server = await PageServer.start(options.pages, options.onLog, early?.server);
    const hosts = ["127.0.0.1", ...options.webHosts].map((host) => `EXCLUDE ${host}`);
    const rules = [server.resolverRule, ...hosts, "MAP * ~NOTFOUND"];
    const flags = [`--class=${options.name}`, `--host-resolver-rules=${rules.join(",")}`];
    // A proxy would resolve the blocked hosts.
    if (!options.webHosts.length) flags.push("--no-proxy-server");
    flags.push(...launcherFlags(executable));
    // The browser would load a software implementation of a graphics card, only to find that drawing without it is
    // faster.
    if (lacksGraphicsCard()) flags.push("--disable-gpu", "--disable-software-rasterizer");
    // The sandbox doesn't work for root.
    if (isRoot()) flags.push("--no-sandbox");
    const { name, crashDumps, sharesGroup } = options;
    const profile = reachableProfile(executable, options);
    const places = { port: server.port, opening: early?.opening ?? randomUUID() };
    const opening = options.opensWindow ? server.prepareOpening(places.opening) : undefined;
    const { browser, version, screen } = await startBrowser({
      executable,
      name,
      profile,
      crashDumps,
      flags,
      sharesGroup,
      firstWindow: opening?.address,
      early: early && { browser: early, places },
    });
    // `profile` may be another folder, which the launcher doesn't know.
    if (opening) void recordBrowserStart(join(options.profile, START_NOTE), browser.command, places).catch(() => {});
    const { browser: session } = browser.connection;
    const downloads = new Downloads(session, join(profile, "Downloads"), options.downloads);
    const engine = new BrowserEngine(server, browser, version, screen, downloads, options.title);
    if (opening) engine.#firstWindow = { opening, target: engine.#await(opening.address) };
    await engine.#watchTargets(session);
    return engine;
  }

  /** Opens a window. A private one stores no data, and fails if an organisation's policy forbids private windows. */
  async openWindow(isPrivate = false): Promise<NewPage> {
    const first = this.#firstWindow;
    if (first && !isPrivate) {
      this.#firstWindow = undefined;
      return { opening: first.opening, target: await first.target };
    }
    const opening = this.server.prepareOpening();
    const target = this.#await(opening.address);
    void this.#browser.openWindow(opening.address, isPrivate);
    const page = { opening, target: await target };
    if (isPrivate) await this.#checkPrivacy(page.target);
    return page;
  }

  /** Opens a page that is never visible. */
  async openHidden(): Promise<NewPage> {
    const opening = this.server.prepareOpening();
    const { targetId } = await this.#browser.connection.browser.ask("Target.createTarget", {
      url: opening.address,
      hidden: true,
    });
    return { opening, target: this.#targets.get(targetId)! };
  }

  /**
   * Grants pages their cookies, permissions and downloads. Must be repeated for every new page, because the browser
   * resets them with the last window. Requested in the browser's session, because permissions from a page's own session
   * would end for all pages when that page closes.
   */
  async grantPageAccess(): Promise<void> {
    const { browser } = this.#browser.connection;
    await Promise.all([
      this.#downloads.enable(),
      browser.ask("Storage.setCookies", {
        cookies: [{ name: "key", value: this.server.key, url: PAGE_ORIGIN, httpOnly: true, sameSite: "Strict" }],
      }),
      browser.ask("Browser.grantPermissions", {
        origin: PAGE_ORIGIN,
        permissions: ["clipboardReadWrite", "clipboardSanitizedWrite", "durableStorage", "localFonts"],
      }),
    ]);
  }

  /**
   * Returns the area that windows can cover on the screen with this point, or on the first screen. Screens can be added
   * and removed.
   */
  async findWorkArea(point?: { x: number; y: number }): Promise<WorkArea> {
    if (!point) return this.workArea;
    const { screenInfos } = await this.#browser.connection.browser.ask("Emulation.getScreenInfos");
    const screen = screenInfos.find(
      ({ left, top, width, height }) =>
        point.x >= left && point.x < left + width && point.y >= top && point.y < top + height,
    );
    return screen ? workAreaOf(screen) : this.workArea;
  }

  /** `work` is the processor time of each process, in seconds. */
  async processes(): Promise<{ pid: number; type: string; work: number }[]> {
    const { processInfo } = await this.#browser.connection.browser.ask("SystemInfo.getProcessInfo");
    return processInfo.map(({ id, type, cpuTime }) => ({ pid: id, type, work: cpuTime }));
  }

  async graphicsCard(): Promise<string | undefined> {
    const { gpu } = await this.#browser.connection.browser.ask("SystemInfo.getInfo");
    return gpu.devices[0]?.deviceString;
  }

  async toggleDevtools({ id: targetId }: BrowserTarget): Promise<void> {
    this.#wantsDevtools = true;
    const { browser } = this.#browser.connection;
    const { targetId: devtoolsId } = await browser.ask("Target.getDevToolsTarget", { targetId });
    if (devtoolsId) browser.tell("Target.closeTarget", { targetId: devtoolsId });
    else browser.tell("Target.openDevTools", { targetId });
  }

  /** Closes a page without asking it. */
  closeTarget(target: BrowserTarget): void {
    const targetId = target.id;
    this.#browser.connection.browser.tell("Target.closeTarget", { targetId });
    // The browser ignores the request while the page is loading another document.
    setTimeout(() => this.#targets.has(targetId) && this.closeTarget(target), CLOSE_PAUSE_MS).unref();
  }

  async close({ keepsProfile }: { keepsProfile: boolean }): Promise<void> {
    await this.#browser.close();
    if (!keepsProfile) await rm(this.#browser.profile, { recursive: true, force: true, maxRetries: 3 });
  }

  /** If private windows are forbidden, the browser opens an ordinary one instead. */
  async #checkPrivacy(target: BrowserTarget): Promise<void> {
    const { defaultBrowserContextId } = await this.#browser.connection.browser.ask("Target.getBrowserContexts");
    if (target.storageId && target.storageId !== defaultBrowserContextId) return;
    this.closeTarget(target);
    throw new Error("The browser opens no private windows");
  }

  #await(address: string): Promise<BrowserTarget> {
    const awaited = withResolvers<BrowserTarget>();
    this.#awaited.set(address, awaited);
    // The browser may end before its first window is used.
    awaited.promise.catch(() => {});
    return awaited.promise;
  }

  async #watchTargets(session: DevtoolsSession): Promise<void> {
    session.on("Target.attachedToTarget", (event) => this.#attach(event));
    session.on("Target.detachedFromTarget", ({ sessionId, targetId }) => {
      this.#browser.connection.closeSession(sessionId);
      this.#targets.get(targetId!)?.onGone();
      this.#targets.delete(targetId!);
    });
    session.on("Target.targetCrashed", (event) => this.#targets.get(event.targetId)?.onCrash(event));
    const filter = [{ type: "page" }, { type: "other" }, { exclude: true }];
    await Promise.all([
      session.ask("Target.setDiscoverTargets", { discover: true, filter }),
      session.ask("Target.setAutoAttach", { autoAttach: true, waitForDebuggerOnStart: true, flatten: true, filter }),
    ]);
  }

  #attach({ sessionId, targetInfo }: Protocol.Target.AttachedToTargetEvent): void {
    const { targetId: id, type, url, browserContextId: storageId } = targetInfo;
    const target: BrowserTarget = {
      id,
      storageId,
      session: this.#browser.connection.openSession(sessionId),
      onCrash: () => {},
      onGone: () => {},
    };
    this.#targets.set(id, target);
    const opening = this.#awaited.get(url);
    if (opening) {
      this.#awaited.delete(url);
      // Otherwise, the browser would use the address as the title.
      target.session.tell("Runtime.evaluate", { expression: `document.title = ${JSON.stringify(this.#title)}` });
      opening.resolve(target);
    } else if (url.startsWith("devtools:") && this.#wantsDevtools) {
      target.session.tell("Runtime.runIfWaitingForDebugger");
    } else if (type === "page" || url.startsWith("devtools:")) {
      // A window that the browser opened by itself, for example after a keyboard shortcut. It must continue before it
      // can close, or it would block the window that opened it.
      target.session.tell("Runtime.runIfWaitingForDebugger");
      this.closeTarget(target);
    }
  }
}

const isRoot = () => process.getuid?.() === 0;

/** Returns the browser's executable. Rejects with a message for the user if it can't show windows. */
async function findUsableBrowser(isPackaged: boolean): Promise<string> {
  const executable = findBrowser();
  if (!executable) throw new Error(t("no_browser"));
  // For root, the browser has no sandbox, which isn't safe for documents from others.
  if (isPackaged && isRoot()) throw new Error(t("started_as_root"));
  await ensureDisplay(!isPackaged);
  return executable;
}

function workAreaOf({ availLeft, availTop, availWidth, availHeight }: Protocol.Emulation.ScreenInfo): WorkArea {
  return { x: availLeft, y: availTop, width: availWidth, height: availHeight };
}

/** Snap packages can't access hidden folders, but have their own folder for each user. */
function reachableProfile(executable: string, { profile }: EngineOptions): string {
  if (!executable.startsWith("/snap/")) return profile;
  return join(homedir(), "snap", basename(executable), "common", basename(dirname(profile)));
}

async function startBrowser({ early, ...options }: BrowserOptions) {
  const deadline = performance.now() + PROFILE_LIMIT_MS;
  for (let browser = new BrowserProcess({ ...options, early }); ; browser = new BrowserProcess(options)) {
    const description = await describeBrowser(browser.connection.browser).catch(() => undefined);
    if (description) return { browser, ...description };
    // Its last error messages may arrive after it has ended.
    await sleep(PROFILE_PAUSE_MS);
    if (performance.now() < deadline) continue;
    throw new Error(`${t("browser_ended", { browser: options.executable })}\n\n${browser.lastWords}`.trim());
  }
}

async function describeBrowser(session: DevtoolsSession) {
  const [{ product }, { screenInfos }] = await Promise.all([
    session.ask("Browser.getVersion"),
    session.ask("Emulation.getScreenInfos"),
  ]);
  const screen = screenInfos.find(({ isPrimary }) => isPrimary) ?? screenInfos[0]!;
  return { version: product.replace(/^.*\//, ""), screen };
}
