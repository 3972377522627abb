import { type EditorSettings, editorSettings } from "@zorvy/editor-shared";
import { EventEmitter, observable } from "@zorvy/signals";
import { expose, type Remote, releaseProxy, wrap } from "comlink";
import { appSettings } from "../settings/AppSettings.ts";
import "./BridgeError.ts";
import type { FrameApi, HostApi } from "./HostApi.ts";
import { windowEndpoint } from "./windowEndpoint.ts";

/** What the host tells the page, each with what comes with it. */
interface FrameEvents {
  settings: [settings: EditorSettings];
  /** The host shows a dialog over the page. */
  isShareDialogOpen: [isOpen: boolean];
  isAdmin: [isAdmin: boolean];
  discoveryServices: [services: unknown];
  restart: [];
}

/** The page in whose frame this one is shown. It is there as long as the page, whatever becomes of the services. */
export class HostFrame {
  @observable.ref accessor isShareDialogOpen = false;
  readonly #events = new EventEmitter<FrameEvents>();
  /** Nothing for a page without a frame, and in the frame of a page that isn't trusted. */
  readonly api: Remote<HostApi> | undefined = this.#connect();

  constructor() {
    this.#events.on("settings", (settings) => editorSettings.change(settings));
    this.#events.on("isAdmin", (isAdmin) => editorSettings.change({ isAdmin }));
    this.#events.on("isShareDialogOpen", (isOpen) => (this.isShareDialogOpen = isOpen));
  }

  /** Listens until the returned function is called or the owner of the running code ends. */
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
    const endpoint = windowEndpoint(window.parent, origin, frameApi, { signal: ended.signal });
    expose(frameApi, endpoint);
    const api = wrap<HostApi>(endpoint);
    window.addEventListener("pagehide", ({ persisted }) => {
      // The browser may show the same page once more.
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

/** Returns the `HostFrame` of this page. */
export const hostFrame = () => (frame ??= new HostFrame());
