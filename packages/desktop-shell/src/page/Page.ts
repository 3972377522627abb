import type { ChannelListener, NavigationStart, PageHost } from "@zorvy/desktop-ipc";
import { withResolvers } from "@zorvy/utils";
import { BRIDGE_BINDING, BRIDGE_WORLD, type BridgeMessage, EXPOSE_EVENT } from "../bridge/BridgeMessage.ts";
import guardBrowserShortcuts from "../bridge/guardBrowserShortcuts.ts?script";
import startBridge from "../bridge/startBridge.ts?script";
import type { BrowserEngine, BrowserTarget, NewPage } from "../engine/BrowserEngine.ts";
import type { DevtoolsSession } from "../engine/DevtoolsConnection.ts";
import { Emitter } from "../events/Emitter.ts";
import { PreventableEvent } from "../events/PreventableEvent.ts";
import { checkNavigations, type NavigationDestination } from "./checkNavigations.ts";
import { chooseFiles, type FileChoiceRequest } from "./chooseFiles.ts";
import { Frame } from "./Frame.ts";
import { FrameTree } from "./FrameTree.ts";
import { preventNavigation } from "./preventNavigation.ts";

export interface PageEvents {
  /**
   * A new document is loading, or the address has changed within the same one. Fired before anything from the next
   * document arrives.
   */
  "navigation-started": [navigation: NavigationStart];
  "load-started": [];
  "document-ready": [];
  "load-failed": [failure: { isMainFrame: boolean }];
  /**
   * A web page is navigating to another document. Nothing has been requested yet, and nothing is if a listener prevents
   * it.
   */
  navigating: [event: PreventableEvent, destination: NavigationDestination];
  /** A server redirects a web page. */
  redirecting: [event: PreventableEvent, destination: NavigationDestination];
  /** A server has responded with a document. */
  navigated: [answer: { httpStatus: number }];
  /** A web page has tried to download a file. */
  "download-refused": [];
  "process-lost": [loss: { reason: string; exitCode: number }];
  destroyed: [];
}

export interface PageOptions {
  /** The source text of a script whose default export takes a `BridgeHost`: `import text from "./x.ts?script"`. */
  bridgeScript?: string;
  /** The arguments for the bridge script. */
  pageArguments?: readonly string[];
  /**
   * Whether the page comes from the web. Such a page has no bridge and no permissions, can't open windows or download
   * files, and the browser's developer tools are disabled for it. Its stored data is deleted with the last window of
   * this kind.
   */
  isWebPage?: boolean;
  /** The message of a web page until its content arrives. */
  waitingText?: string;
}

/** What a page needs from its window. */
export interface PageOwner {
  engine(): Promise<BrowserEngine>;
  /** Opens the window or hidden page in the browser. */
  place(engine: BrowserEngine): Promise<NewPage>;
  /**
   * Resolves as soon as the browser has another window, if one is being opened. The browser ends with its last window.
   */
  findOtherWindow(): Promise<unknown>;
  /** Called when the browser is about to close the window. Returns whether it may. */
  mayClose(): boolean;
  /** Lets the user choose files for the page. */
  chooseFiles(request: FileChoiceRequest): Promise<string[]>;
  /** Receives the bridge's messages about the window. */
  onBridgeMessage(message: BridgeMessage): void;
  /** Receives the ports of all channels, after the page's own listeners. */
  onChannel(name: string, ...event: Parameters<ChannelListener>): void;
}

let lastId = 0;

/** The contents of a window. */
export class Page extends Emitter<PageEvents> implements PageHost {
  readonly id = ++lastId;
  readonly mainFrame = new Frame();
  readonly #owner: PageOwner;
  readonly #script: string;
  readonly #isWebPage: boolean;
  readonly #waitingText: string;
  readonly #channels = new Map<string, Set<ChannelListener>>();
  readonly #windowOpenListeners = new Set<(address: string) => void>();
  readonly #firstAddress = withResolvers<string>();
  #target: Promise<BrowserTarget> | undefined;
  #targetId: string | undefined;
  /** The address of the requested page. The page can't navigate to any other. */
  #address: URL | undefined;
  /** The address that the browser has just been told to load. */
  #requested: string | undefined;
  #loading = withResolvers<void>();
  /** Whether the page shows the document that was requested last. */
  #isCurrent = false;
  #isCrashed = false;
  #isDestroyed = false;

  constructor(options: PageOptions, owner: PageOwner) {
    super();
    const { bridgeScript, pageArguments = [], isWebPage = false, waitingText = "" } = options;
    this.#owner = owner;
    this.#isWebPage = isWebPage;
    this.#waitingText = waitingText;
    const host = `${startBridge}(${JSON.stringify(pageArguments)})`;
    this.#script = bridgeScript ? `${bridgeScript}(${host})` : host;
    this.#loading.promise.catch(() => {});
  }

  url(): string {
    return this.mainFrame.url;
  }

  isCrashed(): boolean {
    return this.#isCrashed;
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  /** Loads a page, given by its address or file name. Resolves when it has loaded, and rejects if that fails. */
  async load(addressOrFile: string, { query = {} }: { query?: Record<string, string> } = {}): Promise<void> {
    const { server } = await this.#owner.engine();
    // Closed while the browser was still starting: no window must open now.
    if (this.#isDestroyed) throw new Error("The page was closed");
    const address = new URL(server.addressOf(addressOrFile));
    for (const [name, value] of Object.entries(query)) address.searchParams.set(name, value);
    const isFirst = !this.#address;
    this.#address = address;
    this.#loading.reject(new Error("Another page was loaded instead"));
    const loading = withResolvers<void>();
    // Callers that don't await the page are notified of the failure by an event.
    loading.promise.catch(() => {});
    this.#loading = loading;
    this.#isCurrent = false;
    const target = this.open();
    if (isFirst && !this.#isWebPage) this.#firstAddress.resolve(address.href);
    else {
      this.#requested = address.href;
      const { errorText } = await (await target).session.ask("Page.navigate", { url: address.href });
      if (errorText) loading.reject(new Error(`${withoutQuery(address.href)}: ${errorText}`));
    }
    return loading.promise;
  }

  /** Creates the page, which stays empty until something is loaded. */
  open(): Promise<BrowserTarget> {
    if (!this.#target) {
      this.#target = this.#open();
      // Closed before it was created.
      this.#target.catch(() => this.#end());
    }
    return this.#target;
  }

  /**
   * Returns the process id of the page, or `undefined` if it can't be determined. The browser doesn't report it, but
   * the processor time of each process, and the page reports its own, so the two are compared.
   */
  async processId(): Promise<number | undefined> {
    const [{ session }, engine] = await Promise.all([this.open(), this.#owner.engine()]);
    const askForWork = async () => {
      const { metrics } = await session.ask("Performance.getMetrics");
      return metrics.find(({ name }) => name === "ProcessTime")?.value ?? Number.NaN;
    };
    await session.ask("Performance.enable");
    const least = await askForWork();
    const processes = await engine.processes();
    const most = await askForWork();
    const own = processes.filter(({ type, work }) => type === "renderer" && work >= least && work <= most);
    return own.length === 1 ? own[0]!.pid : undefined;
  }

  bringToFront(): void {
    this.#withTarget(({ session }) => session.tell("Page.bringToFront"));
  }

  /** Closes the page without asking it. */
  close(): void {
    if (this.#target) {
      this.#withTarget((target, engine) => this.#owner.findOtherWindow().then(() => engine.closeTarget(target)));
    } else this.#end();
  }

  /** Whether the browser uses this id for the page. */
  hasTarget(id: string): boolean {
    return this.#targetId === id;
  }

  /** Calls `listener` for the ports that the bridge script sends on a channel. */
  onChannel(name: string, listener: ChannelListener): () => void {
    let listeners = this.#channels.get(name);
    if (!listeners) this.#channels.set(name, (listeners = new Set()));
    listeners.add(listener);
    return () => listeners.delete(listener);
  }

  /** Calls `listener` with the addresses that the page tries to open in new windows, which is always refused. */
  onWindowOpen(listener: (address: string) => void): () => void {
    this.#windowOpenListeners.add(listener);
    return () => this.#windowOpenListeners.delete(listener);
  }

  /** Opens or closes the developer tools. */
  toggleDevtools(): void {
    this.#withTarget((target, engine) => engine.toggleDevtools(target));
  }

  /** Blocks or unblocks all keyboard and pointer input of the page. */
  ignoreInput(ignore: boolean): void {
    this.#withTarget(({ session }) => session.tell("Input.setIgnoreInputEvents", { ignore }));
  }

  /** Calls `act` when the page exists. Does nothing if it is never created. */
  #withTarget(act: (target: BrowserTarget, engine: BrowserEngine) => void): void {
    if (this.#isDestroyed) return;
    Promise.all([this.open(), this.#owner.engine()]).then(
      ([target, engine]) => act(target, engine),
      () => {},
    );
  }

  async #open(): Promise<BrowserTarget> {
    const engine = await this.#owner.engine();
    const { target, opening } = await this.#owner.place(engine);
    const { session } = target;
    this.#targetId = target.id;
    const firstDocument = withResolvers<void>();
    let isEmpty = true;
    const frames = new FrameTree(session, target.id, this.mainFrame, (navigation, failed) => {
      firstDocument.resolve();
      if (this.url() === opening.address) return;
      isEmpty = false;
      if (navigation.isMainFrame && !navigation.sameDocument) {
        this.#isCrashed = false;
        this.#isCurrent = true;
      }
      this.emit("navigation-started", navigation);
      if (!failed) return;
      this.emit("load-failed", { isMainFrame: navigation.isMainFrame });
      if (navigation.isMainFrame) this.#loading.reject(new Error(`${withoutQuery(this.url())} could not be loaded`));
    });
    target.onCrash = ({ status, errorCode }) => {
      this.#isCrashed = true;
      frames.forgetDocuments();
      session.abandon();
      this.#loading.reject(new Error("The page's process has ended"));
      this.emit("process-lost", { reason: status, exitCode: errorCode });
    };
    target.onGone = () => {
      frames.detach();
      firstDocument.reject(new Error("The page was closed"));
      this.#end();
    };
    firstDocument.promise.catch(() => {});
    this.#follow(session, frames, engine);
    if (!this.#isWebPage) {
      this.#stay(session, frames, opening.address);
      session.on("Page.frameStoppedLoading", ({ frameId }) => {
        if (!isEmpty || !frames.isMainFrame(frameId)) return;
        // The user has pressed Escape before the page could handle it, which stopped the loading.
        void this.#firstAddress.promise.then((url) => session.tell("Page.navigate", { url }));
      });
    }
    if (process.platform === "linux") chooseFiles(session, (request) => this.#owner.chooseFiles(request));
    const prepared = this.#prepare(session);
    if (this.#isWebPage) {
      await prepared;
      // Navigations to the first document can't be checked, so it never comes from the web.
      opening.showText(this.#waitingText);
      await firstDocument.promise;
      this.#judge(session, frames);
      return target;
    }
    // Runs while the page's process is still starting. The browser processes requests in order, so the first document
    // can load as soon as the page has been admitted.
    const admitted = engine.grantPageAccess().then(() => void this.#firstAddress.promise.then(opening.redirectTo));
    await Promise.all([prepared, admitted]);
    return target;
  }

  /** Applies everything that must be in place before the first document loads. */
  async #prepare(session: DevtoolsSession): Promise<void> {
    const receiveValues = `addEventListener(${JSON.stringify(EXPOSE_EVENT)}, ({ detail }) => {
      const [name, value] = JSON.parse(detail);
      globalThis[name] = value;
    })`;
    const bridge = () => [
      session.ask("Runtime.addBinding", { name: BRIDGE_BINDING, executionContextName: BRIDGE_WORLD }),
      session.ask("Page.addScriptToEvaluateOnNewDocument", { source: receiveValues }),
      session.ask("Page.addScriptToEvaluateOnNewDocument", { source: this.#script, worldName: BRIDGE_WORLD }),
    ];
    const guard = () => [
      session.ask("Page.addScriptToEvaluateOnNewDocument", {
        source: `${guardBrowserShortcuts}()`,
        worldName: BRIDGE_WORLD,
      }),
    ];
    await Promise.all([
      session.ask("Page.enable"),
      session.ask("Runtime.enable"),
      ...(this.#isWebPage ? guard() : bridge()),
      session.ask("Runtime.runIfWaitingForDebugger"),
    ]);
  }

  #follow(session: DevtoolsSession, frames: FrameTree, engine: BrowserEngine): void {
    session.on("Page.domContentEventFired", () => {
      // A new window starts with an empty document, which isn't the requested one.
      if (!this.#isCurrent) return;
      // The browser asks a page whether it may close only after user input, so this simulates some.
      session.tell("Runtime.evaluate", { expression: "0", userGesture: true });
      this.emit("document-ready");
    });
    session.on("Page.loadEventFired", () => this.#isCurrent && this.#loading.resolve());
    session.on("Page.frameStartedLoading", ({ frameId }) => {
      if (frames.isMainFrame(frameId)) this.emit("load-started");
    });
    session.on("Page.windowOpen", ({ url }) => {
      for (const listener of this.#windowOpenListeners) listener(url);
    });
    session.on("Runtime.bindingCalled", ({ payload, executionContextId }) => {
      const frame = frames.frameOfBridge(executionContextId);
      const message: BridgeMessage = JSON.parse(payload);
      if (message.kind !== "port") return this.#owner.onBridgeMessage(message);
      void engine.server.acceptPort(message.id).then((port) => {
        const isAlive = frame && frames.frameOfBridge(executionContextId) === frame;
        const event = { page: this, frame: isAlive ? frame : null, ports: [port] };
        for (const listener of this.#channels.get(message.channel) ?? []) listener(event, message.message);
        this.#owner.onChannel(message.channel, event, message.message);
      });
    });
  }

  #stay(session: DevtoolsSession, frames: FrameTree, opening: string): void {
    preventNavigation(session, frames, {
      isOwn: (address) => address === opening || this.#isOwn(address),
      hasCome: () => this.#isCurrent,
      mayClose: () => this.#owner.mayClose(),
    });
  }

  #judge(session: DevtoolsSession, frames: FrameTree): void {
    const judge = (name: "navigating" | "redirecting", destination: NavigationDestination) => {
      const event = new PreventableEvent();
      this.emit(name, event, destination);
      return !event.isPrevented;
    };
    checkNavigations(session, frames, {
      mayNavigate: (destination) => {
        // Documents that the application itself loads aren't checked.
        const isAskedFor = destination.url === this.#requested;
        this.#requested = undefined;
        return isAskedFor || judge("navigating", destination);
      },
      mayRedirect: (destination) => judge("redirecting", destination),
      onAnswer: (httpStatus) => this.emit("navigated", { httpStatus }),
      onDownload: () => this.emit("download-refused"),
    });
  }

  #isOwn(address: string): boolean {
    const url = new URL(address);
    return url.origin === this.#address?.origin && url.pathname === this.#address.pathname;
  }

  #end(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#loading.reject(new Error("The page was closed"));
    this.emit("destroyed");
  }
}

/** For error messages, which are logged. A query may contain secrets. */
function withoutQuery(address: string): string {
  return address.replace(/[?#].*$/s, "");
}
