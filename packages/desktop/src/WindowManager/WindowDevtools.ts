import type { InitialState } from "@zorvy/desktop-ipc";
import type { Window } from "@zorvy/desktop-shell";
import type { WindowKind } from "../config/desktopConfig.ts";

/** The developer tools, as used by every window. */
export interface WindowDevtools {
  /** The state of the tools that a renderer starts with. */
  readonly firstState: InitialState["devtools"];
  /** Handles requests of a renderer's developer tools, and sends them changes. */
  serve(window: Window, kind: WindowKind): void;
}
