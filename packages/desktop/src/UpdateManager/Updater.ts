import type { DesktopStatus } from "@zorvy/desktop-ipc/devtools";
import { app } from "@zorvy/desktop-shell";
import type { QuitIntent } from "../appSession.ts";

/** The arguments with which the coordinator starts a newly installed version, to check that it works. */
export interface HealthLaunch {
  endpoint: string;
  operation: { operationId: string; requestDigest: string } | null;
}

/** How the application was started, as far as the updater is concerned. */
export type UpdaterLaunch =
  | { kind: "ordinary" }
  | { kind: "health"; launch: HealthLaunch }
  | { kind: "reject"; reason: "invalidArguments" | "unsupportedBuild" };

/**
 * "ready": this process is now the application. "secondary": another process already was. "owned": a coordinator is
 * installing an update, and will open the requested files.
 */
export type StartOutcome = "ready" | "secondary" | "owned";

/** The state of the updates, for developers. */
export type UpdaterDescription = Omit<DesktopStatus["updater"], "enabled" | "files" | "truncated"> & {
  /** The versions of the cached installers, by file name. */
  versions: Readonly<Record<string, string>>;
};

/** The update hooks of the application. */
export interface Updater {
  /** Whether it can confirm to an installer that a new version works. */
  supportsHealthLaunch: boolean;
  /** Makes this process the application, unless another one already is. */
  runUpdaterStartup(launch: UpdaterLaunch): StartOutcome | Promise<StartOutcome>;
  /** Starts looking for updates. Called when the application is ready. */
  start(): void;
  /** Missing in builds without their own updates. */
  describe?(): Promise<UpdaterDescription>;
  /** Runs before the application closes its documents to quit. `false` cancels quitting. */
  prepareUpdate(intent: QuitIntent): Promise<boolean>;
  /** Runs when all documents are closed. `false` cancels quitting. */
  finishUpdate(intent: QuitIntent): Promise<boolean>;
}

/** For builds that are updated in another way, such as by a package manager. */
export const noUpdater: Updater = {
  supportsHealthLaunch: false,
  runUpdaterStartup: () => (app.acquireInstanceLock({ opensWindow: true }) ? "ready" : "secondary"),
  start: () => {},
  prepareUpdate: async () => true,
  finishUpdate: async () => true,
};
