import type { ChannelListener, NavigationStart, PageHost } from "@zorvy/desktop-ipc";
import { withResolvers } from "@zorvy/utils";
import { BRIDGE_BINDING, BRIDGE_WORLD, type BridgeMessage, EXPOSE_EVENT } from "../bridge/BridgeMessage.ts";
import guardBrowserShortcuts from "../bridge/guardBrowserShortcuts.ts?script";
import startBridge from "../bridge/startBridge.ts?script";
import type { DevtoolsSession } from "../engine/DevtoolsConnection.ts";
import type { Engine, NewPage, Target } from "../engine/Engine.ts";
import { Emitter } from "../events/Emitter.ts";
import { PreventableEvent } from "../events/PreventableEvent.ts";
import { chooseFiles, type FileRequest } from "./chooseFiles.ts";
import { Frame } from "./Frame.ts";
import { FrameTree } from "./FrameTree.ts";
import { type Destination, judgeNavigations } from "./judgeNavigations.ts";
import { keepAtAddress } from "./keepAtAddress.ts";

export interface PageEvents {
  /** A new document, or a new address within the same one. Comes before anything that the next document sends. */
  "navigation-started": [navigation: NavigationStart];
  "load-started": [];
  "document-ready": [];
  "load-failed": [failure: { isMainFrame: boolean }];
  /**
   * A page of the web wants to show another document. Nothing is sent there yet, and nothing is when it is prevented.
   */
  navigating: [event: PreventableEvent, destination: Destination];
  /** A server sends a page of the web on. */
  redirecting: [event: PreventableEvent, destination: Destination];
  /** A server has answered a page of the web with a document. */
  navigated: [answer: { httpStatus: number }];
  /** A page of the web wanted to save a file. */
  "download-refused": [];
  "process-lost": [loss: { reason: string; exitCode: number }];
  destroyed: [];
}

export interface PageOptions {
  /** The text of a script with a default export that takes a `BridgeHost`: `import text from "./x.ts?script"`. */
  bridgeScript?: string;
  /** What the bridge script finds as its arguments. */
  pageArguments?: readonly string[];
  /**
   * Whether it shows the web, and not the application's own pages. Such a page has no bridge and no permissions, opens
   * no windows and saves no files, and its user gets none of the browser's tools. What it stores is gone with the last
   * window of this kind.
   */
  isForeign?: boolean;
  /** What a foreign page says until there is something from the web to show. */
  waitingText?: string;
}

/** What a page needs of the window around it. */
export interface PageOwner {
  engine(): Promise<Engine>;
  /** Makes the place where the page is shown. */
  place(engine: Engine): Promise<NewPage>;
  /** Settles as soon as the browser has another window, if one is on its way. It ends with its last one. */
  findOtherWindow(): Promise<unknown>;
  /** The browser is about to close the window. Returns whether it may. */
  mayClose(): boolean;
  /** Lets the user choose files for the page. */
  chooseFiles(request: FileRequest): Promise<string[]>;
  /** What the bridge tells of the window. */
  hear(message: BridgeMessage): void;
  /** Hears the ports of all channels, after the page's own listeners. */
  onChannel(name: string, ...event: Parameters<ChannelListener>): void;
}

let lastId = 0;

/** Loads and runs what a window shows. */
export class Page extends Emitter<PageEvents> implements PageHost {
  readonly id = ++lastId;
  readonly mainFrame = new Frame();
  readonly #owner: PageOwner;
  readonly #script: string;
  readonly #isForeign: boolean;
  readonly #waitingText: string;
  readonly #channels = new Map<string, Set<ChannelListener>>();
  readonly #windowOpenListeners = new Set<(address: string) => void>();
  readonly #firstAddress = withResolvers<string>();
  #target: Promise<Target> | undefined;
  #targetId: string | undefined;
  /** The page that was asked for. No other may take its place. */
  #address: URL | undefined;
  /** The address that the browser was just told to show. */
  #requested: string | undefined;
  #loading = withResolvers<void>();
  /** Whether the document in the page is the one that was last asked for. */
  #isCurrent = false;
  #isCrashed = false;
  #isDestroyed = false;

  constructor(options: PageOptions, owner: PageOwner) {
    super();
    const { bridgeScript, pageArguments = [], isForeign = false, waitingText = "" } = options;
    this.#owner = owner;
    this.#isForeign = isForeign;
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

  /** Shows a page, given by its address or its file. Resolves when it has loaded, and rejects when it doesn't. */
  async load(addressOrFile: string, { query = {} }: { query?: Record<string, string> } = {}): Promise<void> {
    const { server } = await this.#owner.engine();
    // It was closed while the browser was still starting, and must not open a window now.
    if (this.#isDestroyed) throw new Error("The page was closed");
    const address = new URL(server.addressOf(addressOrFile));
    for (const [name, value] of Object.entries(query)) address.searchParams.set(name, value);
    const isFirst = !this.#address;
    this.#address = address;
    this.#loading.reject(new Error("Another page was loaded instead"));
    const loading = withResolvers<void>();
    // Whoever doesn't wait for the page hears of its failure by event.
    loading.promise.catch(() => {});
    this.#loading = loading;
    this.#isCurrent = false;
    const target = this.open();
    if (isFirst && !this.#isForeign) this.#firstAddress.resolve(address.href);
    else {
      this.#requested = address.href;
      const { errorText } = await (await target).session.ask("Page.navigate", { url: address.href });
      if (errorText) loading.reject(new Error(`${withoutQuery(address.href)}: ${errorText}`));
    }
    return loading.promise;
  }

  /** Makes the page exist; it stays empty until something is loaded. */
  open(): Promise<Target> {
    if (!this.#target) {
      this.#target = this.#open();
      // It was closed before it had opened.
      this.#target.catch(() => this.#end());
    }
    return this.#target;
  }

  /**
   * The number of the page's process. The browser doesn't tell that, but how long each process has worked, and the page
   * how long its own has. Nothing when several have worked as long.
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

  /** Brings the page's window before all others. */
  bringToFront(): void {
    this.#withTarget(({ session }) => session.tell("Page.bringToFront"));
  }

  /** Ends the page without asking it. */
  close(): void {
    if (this.#target) {
      this.#withTarget((target, engine) => this.#owner.findOtherWindow().then(() => engine.closeTarget(target)));
    } else this.#end();
  }

  /** Whether the browser knows this page by that name. */
  hasTarget(id: string): boolean {
    return this.#targetId === id;
  }

  /** Hears the ports that the bridge script sends on a channel. */
  onChannel(name: string, listener: ChannelListener): () => void {
    let listeners = this.#channels.get(name);
    if (!listeners) this.#channels.set(name, (listeners = new Set()));
    listeners.add(listener);
    return () => listeners.delete(listener);
  }

  /** Hears the addresses that the page wants to open in windows of their own. That is always refused. */
  onWindowOpen(listener: (address: string) => void): () => void {
    this.#windowOpenListeners.add(listener);
    return () => this.#windowOpenListeners.delete(listener);
  }

  /** Opens the developer tools, or closes them when they are open. */
  toggleDevtools(): void {
    this.#withTarget((target, engine) => engine.toggleDevtools(target));
  }

  /** While this holds, the page hears no key and no click. */
  ignoreInput(ignore: boolean): void {
    this.#withTarget(({ session }) => session.tell("Input.setIgnoreInputEvents", { ignore }));
  }

  /** Acts as soon as the page exists, and not at all when it never does. */
  #withTarget(act: (target: Target, engine: Engine) => void): void {
    if (this.#isDestroyed) return;
    Promise.all([this.open(), this.#owner.engine()]).then(
      ([target, engine]) => act(target, engine),
      () => {},
    );
  }

  async #open(): Promise<Target> {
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
    if (!this.#isForeign) {
      this.#stay(session, frames, opening.address);
      session.on("Page.frameStoppedLoading", ({ frameId }) => {
        if (!isEmpty || !frames.isMainFrame(frameId)) return;
        // The user has pressed the browser's key for that before there was a page to take it.
        void this.#firstAddress.promise.then((url) => session.tell("Page.navigate", { url }));
      });
    }
    if (process.platform === "linux") chooseFiles(session, (request) => this.#owner.chooseFiles(request));
    const prepared = this.#prepare(session);
    if (this.#isForeign) {
      await prepared;
      // Nobody watches the way to the first document, so it never comes from the web.
      opening.say(this.#waitingText);
      await firstDocument.promise;
      this.#judge(session, frames);
      return target;
    }
    // The page's process is still starting. The browser keeps the order of what it is told, so once it has admitted the
    // page, the first document may set out.
    const admitted = engine.admitPages().then(() => void this.#firstAddress.promise.then(opening.leadTo));
    await Promise.all([prepared, admitted]);
    return target;
  }

  /** Everything that must hold before the first document starts. */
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
      ...(this.#isForeign ? guard() : bridge()),
      session.ask("Runtime.runIfWaitingForDebugger"),
    ]);
  }

  #follow(session: DevtoolsSession, frames: FrameTree, engine: Engine): void {
    session.on("Page.domContentEventFired", () => {
      // A new window begins with an empty document, which nobody has asked for.
      if (!this.#isCurrent) return;
      // The browser asks only pages that the user has touched whether they may close.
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
      if (message.kind !== "port") return this.#owner.hear(message);
      void engine.server.acceptPort(message.id).then((port) => {
        const isAlive = frame && frames.frameOfBridge(executionContextId) === frame;
        const event = { page: this, frame: isAlive ? frame : null, ports: [port] };
        for (const listener of this.#channels.get(message.channel) ?? []) listener(event, message.message);
        this.#owner.onChannel(message.channel, event, message.message);
      });
    });
  }

  #stay(session: DevtoolsSession, frames: FrameTree, opening: string): void {
    keepAtAddress(session, frames, {
      isOwn: (address) => address === opening || this.#isOwn(address),
      hasCome: () => this.#isCurrent,
      mayClose: () => this.#owner.mayClose(),
    });
  }

  #judge(session: DevtoolsSession, frames: FrameTree): void {
    const judge = (name: "navigating" | "redirecting", destination: Destination) => {
      const event = new PreventableEvent();
      this.emit(name, event, destination);
      return !event.isPrevented;
    };
    judgeNavigations(session, frames, {
      mayNavigate: (destination) => {
        // What the application itself loads is no question.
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

/** For errors, which reach the log. A query may hold secrets. */
function withoutQuery(address: string): string {
  return address.replace(/[?#].*$/s, "");
}
