import { type EditorSettings, editorSettings } from "@zorvy/editor-shared";
import { EventEmitter, observable } from "@zorvy/signals";
import { expose, type Remote, releaseProxy, wrap } from "comlink";
import { appSettings } from "../settings/AppSettings.ts";
import "./BridgeError.ts";
import { createWindowEndpoint } from "./createWindowEndpoint.ts";
import type { FrameApi, HostApi } from "./HostApi.ts";

/** The calls of the host, with their arguments. */
interface FrameEvents {
  settings: [settings: EditorSettings];
  /** Whether the host shows its dialog for sharing over the web page. */
  isShareDialogOpen: [isOpen: boolean];
  isAdmin: [isAdmin: boolean];
  discoveryServices: [services: unknown];
  restart: [];
}

/**
 * The connection to the host, the page that embeds this web page in a frame. It lasts as long as the web page, even if
 * the services are recreated.
 */
export class HostFrame {
  @observable.ref accessor isShareDialogOpen = false;
  readonly #events = new EventEmitter<FrameEvents>();
  /** `undefined` if the web page isn't in a frame, or the embedding page isn't trusted. */
  readonly api: Remote<HostApi> | undefined = this.#connect();

  constructor() {
    this.#events.on("settings", (settings) => editorSettings.change(settings));
    this.#events.on("isAdmin", (isAdmin) => editorSettings.change({ isAdmin }));
    this.#events.on("isShareDialogOpen", (isOpen) => (this.isShareDialogOpen = isOpen));
  }

  /** Listens until the returned function is called or the current destroy scope ends. */
  on<Name extends keyof FrameEvents>(name: Name, listener: (...args: FrameEvents[Name]) => void): () => void {
    return this.#events.subscribe(name, listener);
  }

  emit<Name extends keyof FrameEvents>(name: Name, ...args: FrameEvents[Name]): void {
    this.#events.emit(name, ...args);
  }

  #connect(): Remote<HostApi> | undefined {
    const origin = location.ancestorOrigins?.[0];
    if (!origin || !appSettings().hostOrigins?.includes(origin)) return undefined;
    const frameApi: FrameApi = {
      postSettings: (settings) => this.emit("settings", settings),
      postIsShareDialogOpen: (isOpen) => this.emit("isShareDialogOpen", isOpen),
      postIsAdmin: (isAdmin) => this.emit("isAdmin", isAdmin),
      postDiscoveryServices: (services) => this.emit("discoveryServices", services),
      postRestart: () => this.emit("restart"),
    };
    const ended = new AbortController();
    const endpoint = createWindowEndpoint(window.parent, origin, frameApi, { signal: ended.signal });
    expose(frameApi, endpoint);
    const api = wrap<HostApi>(endpoint);
    window.addEventListener("pagehide", ({ persisted }) => {
      // The browser keeps the web page in its back/forward cache and may show it again.
      if (persisted) return;
      try {
        api[releaseProxy]();
      } finally {
        ended.abort();
      }
    });
    return api;
  }
}

let frame: HostFrame | undefined;

export const hostFrame = () => (frame ??= new HostFrame());
