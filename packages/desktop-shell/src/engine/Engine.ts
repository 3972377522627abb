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
import { EarlyBrowser, noteStart } from "./EarlyBrowser.ts";
import { ensureDisplay } from "./ensureDisplay.ts";
import { findBrowser, launcherFlags } from "./findBrowser.ts";
import { t } from "./messages.ts";
import { type Opening, PAGE_ORIGIN, PageServer } from "./PageServer.ts";

export interface EngineOptions {
  /** The application's, by which the desktop tells its windows from those of the browser. */
  name: string;
  /** What a window is called until its page has come. */
  title: string;
  /** The folder with the browser's profile. */
  profile: string;
  crashDumps: string;
  /** The folder with the built pages. */
  pages: string;
  /** Otherwise it may run as root, and without a display. */
  isPackaged: boolean;
  /** Whether a window will certainly be asked for. It opens together with the browser then. */
  opensWindow: boolean;
  /** Whether whoever ends this process with its group ends the browser, too. */
  sharesGroup: boolean;
  /** The only hosts of the web that are looked up. The browser would ask some for itself at every start. */
  webHosts: readonly string[];
  onLog: (line: LogLine) => void;
  downloads: DownloadOwner;
}

/** The browser of an application that was killed takes a moment to end, and until then holds the profile. */
const PROFILE_LIMIT_MS = 5000;
const PROFILE_PAUSE_MS = 200;

const CLOSE_PAUSE_MS = 1000;

/** Lies in the profile's folder, where the launcher looks for it. */
const START_NOTE = "next-start";

export interface WorkArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** One page as the browser knows it. */
export interface Target {
  id: string;
  /** What it stores, it shares with all pages that have the same one here. */
  storageId: string | undefined;
  session: DevtoolsSession;
  onCrash: (crash: { status: string; errorCode: number }) => void;
  onGone: () => void;
}

/** A page that waits at its opening. */
export interface NewPage {
  target: Target;
  opening: Opening;
}

/** What shows the pages: an installed browser, and the server that gives it the pages' files. */
export class Engine {
  readonly server: PageServer;
  readonly version: string;
  /** The part of the first screen that windows may cover. */
  readonly workArea: WorkArea;
  readonly exited: Promise<void>;
  readonly #browser: BrowserProcess;
  readonly #title: string;
  readonly #downloads: Downloads;
  readonly #targets = new Map<string, Target>();
  /** Whether the application has ever asked for the developer tools. Nobody else may open them. */
  #wantsDevtools = false;
  /** Windows that were asked for, by the address with which they begin. */
  readonly #awaited = new Map<string, Resolvers<Target>>();
  /** The window that has opened with the browser, until the application uses it. */
  #firstWindow: { opening: Opening; target: Promise<Target> } | undefined;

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

  /** Fails with a sentence for the user when there is no browser, or none that starts. */
  static async start(options: EngineOptions): Promise<Engine> {
    const early = EarlyBrowser.take();
    const executable = await findUsableBrowser(options.isPackaged).catch((error) => {
      // Its window would show the browser's own page about a failure.
      early?.dismiss();
      throw error;
    });
    const server = await PageServer.start(options.pages, options.onLog, early?.server);
    const hosts = ["127.0.0.1", ...options.webHosts].map((host) => `EXCLUDE ${host}`);
    const rules = [server.resolverRule, ...hosts, "MAP * ~NOTFOUND"];
    const flags = [`--class=${options.name}`, `--host-resolver-rules=${rules.join(",")}`];
    // A proxy would look up the hosts that are left out here.
    if (!options.webHosts.length) flags.push("--no-proxy-server");
    flags.push(...launcherFlags(executable));
    // The browser would load an imitation of a card, only to find that it draws faster without.
    if (lacksGraphicsCard()) flags.push("--disable-gpu", "--disable-software-rasterizer");
    // It doesn't work for root.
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
    // The browser's own folder may be another, which the launcher doesn't know.
    if (opening) void noteStart(join(options.profile, START_NOTE), browser.command, places).catch(() => {});
    const { browser: session } = browser.connection;
    const downloads = new Downloads(session, join(profile, "Downloads"), options.downloads);
    const engine = new Engine(server, browser, version, screen, downloads, options.title);
    if (opening) engine.#firstWindow = { opening, target: engine.#await(opening.address) };
    await engine.#watchTargets(session);
    return engine;
  }

  /** Opens a window. A private one stores nothing, and fails where an organisation doesn't allow such windows. */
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

  /** Opens a page that is never on the screen. */
  async openHidden(): Promise<NewPage> {
    const opening = this.server.prepareOpening();
    const { targetId } = await this.#browser.connection.browser.ask("Target.createTarget", {
      url: opening.address,
      hidden: true,
    });
    return { opening, target: this.#targets.get(targetId)! };
  }

  /**
   * Gives the pages what they need of the browser. Due for every new one, since the browser forgets it with the last
   * window. It would take back what a page's own session had asked for as soon as that page closes, from all others
   * too.
   */
  async admitPages(): Promise<void> {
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

  /** The part that windows may cover of the screen with this point, or of the first one. Screens come and go. */
  async findWorkArea(point?: { x: number; y: number }): Promise<WorkArea> {
    if (!point) return this.workArea;
    const { screenInfos } = await this.#browser.connection.browser.ask("Emulation.getScreenInfos");
    const screen = screenInfos.find(
      ({ left, top, width, height }) =>
        point.x >= left && point.x < left + width && point.y >= top && point.y < top + height,
    );
    return screen ? workAreaOf(screen) : this.workArea;
  }

  /** `work` is the processor time that each has taken, in seconds. */
  async processes(): Promise<{ pid: number; type: string; work: number }[]> {
    const { processInfo } = await this.#browser.connection.browser.ask("SystemInfo.getProcessInfo");
    return processInfo.map(({ id, type, cpuTime }) => ({ pid: id, type, work: cpuTime }));
  }

  async graphicsCard(): Promise<string | undefined> {
    const { gpu } = await this.#browser.connection.browser.ask("SystemInfo.getInfo");
    return gpu.devices[0]?.deviceString;
  }

  async toggleDevtools({ id: targetId }: Target): Promise<void> {
    this.#wantsDevtools = true;
    const { browser } = this.#browser.connection;
    const { targetId: devtoolsId } = await browser.ask("Target.getDevToolsTarget", { targetId });
    if (devtoolsId) browser.tell("Target.closeTarget", { targetId: devtoolsId });
    else browser.tell("Target.openDevTools", { targetId });
  }

  /** Closes a page without asking it. */
  closeTarget(target: Target): void {
    const targetId = target.id;
    this.#browser.connection.browser.tell("Target.closeTarget", { targetId });
    // The browser forgets it where the page is just changing its document.
    setTimeout(() => this.#targets.has(targetId) && this.closeTarget(target), CLOSE_PAUSE_MS).unref();
  }

  async close({ keepsProfile }: { keepsProfile: boolean }): Promise<void> {
    await this.#browser.close();
    if (!keepsProfile) await rm(this.#browser.profile, { recursive: true, force: true, maxRetries: 3 });
  }

  /** A browser that may not open private windows opens an ordinary one instead. */
  async #checkPrivacy(target: Target): Promise<void> {
    const { defaultBrowserContextId } = await this.#browser.connection.browser.ask("Target.getBrowserContexts");
    if (target.storageId && target.storageId !== defaultBrowserContextId) return;
    this.closeTarget(target);
    throw new Error("The browser opens no private windows");
  }

  #await(address: string): Promise<Target> {
    const awaited = withResolvers<Target>();
    this.#awaited.set(address, awaited);
    // The browser may end before anybody has taken its first window.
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
    const target: Target = {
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
      // The browser would call the window by its address.
      target.session.tell("Runtime.evaluate", { expression: `document.title = ${JSON.stringify(this.#title)}` });
      opening.resolve(target);
    } else if (url.startsWith("devtools:") && this.#wantsDevtools) {
      target.session.tell("Runtime.runIfWaitingForDebugger");
    } else if (type === "page" || url.startsWith("devtools:")) {
      // A window that the browser opened by itself, as for a keyboard shortcut. One that waits would hold up its
      // opener.
      target.session.tell("Runtime.runIfWaitingForDebugger");
      this.closeTarget(target);
    }
  }
}

const isRoot = () => process.getuid?.() === 0;

/** Returns the browser's program. Fails with a sentence for the user where it can't show windows. */
async function findUsableBrowser(isPackaged: boolean): Promise<string> {
  const executable = findBrowser();
  if (!executable) throw new Error(t("no_browser"));
  // For root the browser has no sandbox, which isn't safe for documents from others.
  if (isPackaged && isRoot()) throw new Error(t("started_as_root"));
  await ensureDisplay(!isPackaged);
  return executable;
}

function workAreaOf({ availLeft, availTop, availWidth, availHeight }: Protocol.Emulation.ScreenInfo): WorkArea {
  return { x: availLeft, y: availTop, width: availWidth, height: availHeight };
}

/** Programs from the snap store see no hidden folders, but have one of their own for each user. */
function reachableProfile(executable: string, { profile }: EngineOptions): string {
  if (!executable.startsWith("/snap/")) return profile;
  return join(homedir(), "snap", basename(executable), "common", basename(dirname(profile)));
}

async function startBrowser({ early, ...options }: BrowserOptions) {
  const deadline = performance.now() + PROFILE_LIMIT_MS;
  for (let browser = new BrowserProcess({ ...options, early }); ; browser = new BrowserProcess(options)) {
    const description = await describeBrowser(browser.connection.browser).catch(() => undefined);
    if (description) return { browser, ...description };
    // Its last words may come after its end.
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
