import type { FirstState } from "@zorvy/desktop-ipc";
import type { Window } from "@zorvy/desktop-shell";
import type { WindowKind } from "../config/desktopConfig.ts";

/** The developer tools, as far as every window deals with them. */
export interface WindowTools {
  /** What a window's page knows of the tools before it asks. */
  readonly firstState: FirstState["devtools"];
  /** Answers the tools of a window's page, and keeps them informed. */
  serve(window: Window, kind: WindowKind): void;
}
