import { editorSettings } from "@zorvy/editor-shared";
import { event, observable } from "@zorvy/signals";
import { expose, type Remote, wrap } from "comlink";
import { appSettings } from "../settings/AppSettings.ts";
import "./BridgeError.ts";
import type { FrameApi, HostApi } from "./HostApi.ts";
import { windowEndpoint } from "./windowEndpoint.ts";

/** The page in whose frame this one is shown. It is there as long as the page, whatever becomes of the services. */
export class HostFrame {
  /** The host shows a dialog over the page. */
  @observable.ref accessor isShareDialogOpen = false;
  readonly onRestart = event();
  /** Nothing for a page without a frame, and in the frame of a page that isn't trusted. */
  readonly api: Remote<HostApi> | undefined = this.#connect();

  #connect(): Remote<HostApi> | undefined {
    const origin = location.ancestorOrigins?.[0];
    if (!origin || !appSettings().hostOrigins?.includes(origin)) return undefined;
    const frameApi: FrameApi = {
      postSettings: (settings) => editorSettings.change(settings),
      postIsShareDialogOpen: (isOpen) => void (this.isShareDialogOpen = isOpen),
      postRestart: () => this.onRestart.fire(),
      // Hosts send these to all pages; this one has nothing that depends on them.
      postIsAdmin() {},
      postDiscoveryServices() {},
    };
    const endpoint = windowEndpoint(window.parent, origin, frameApi);
    expose(frameApi, endpoint);
    return wrap<HostApi>(endpoint);
  }
}

let frame: HostFrame | undefined;

/** Returns the `HostFrame` of this page. */
export const hostFrame = () => (frame ??= new HostFrame());
