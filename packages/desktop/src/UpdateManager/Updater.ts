import type { DesktopStatus } from "@zorvy/desktop-ipc/devtools";
import { app } from "@zorvy/desktop-shell";
import type { QuitIntent } from "../appSession.ts";

/** The updater starts a version that it has just installed like this, to hear that it works. */
export interface HealthLaunch {
  endpoint: string;
  operation: { operationId: string; requestDigest: string } | null;
}

/** How the application was started, as far as the updater is concerned. */
export type Launch =
  | { kind: "ordinary" }
  | { kind: "health"; launch: HealthLaunch }
  | { kind: "reject"; reason: "invalidArguments" | "unsupportedBuild" };

/**
 * With "ready" this process is the application, and with "secondary" another one was. With "owned" a coordinator
 * installs an update, and knows what the user wants.
 */
export type StartOutcome = "ready" | "secondary" | "owned";

/** Where the updates stand, for developers. */
export type UpdaterDescription = Omit<DesktopStatus["updater"], "enabled" | "files" | "truncated"> & {
  /** Of the installers that the cache has, by the names of their files. */
  versions: Readonly<Record<string, string>>;
};

/** The updater's part in the life of the application. */
export interface Updater {
  /** Whether it can tell an installer that a new version works. */
  supportsHealthLaunch: boolean;
  /** Makes this process the application, unless another one is. */
  runUpdaterStartup(launch: Launch): StartOutcome | Promise<StartOutcome>;
  /** Begins to look for updates. The application is ready. */
  start(): void;
  /** Nothing answers where the build has no updates of its own. */
  describe?(): Promise<UpdaterDescription>;
  /** Runs before the application closes its documents to quit. False calls it off. */
  prepareUpdate(intent: QuitIntent): Promise<boolean>;
  /** Runs when all documents are closed. False calls the quitting off. */
  finishUpdate(intent: QuitIntent): Promise<boolean>;
}

/** For builds that update in another way, as by a system's package manager. */
export const noUpdater: Updater = {
  supportsHealthLaunch: false,
  runUpdaterStartup: () => (app.acquireInstanceLock({ opensWindow: true }) ? "ready" : "secondary"),
  start: () => {},
  prepareUpdate: async () => true,
  finishUpdate: async () => true,
};
