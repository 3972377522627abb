import { observable, service } from "@zorvy/signals";

/** Why the application quits: the user quits it, the system ends the session, or an update is installed. */
export type QuitIntent = "normal" | "system" | "update";

export interface QuitState {
  intent: QuitIntent | undefined;
  phase:
    | "idle"
    | "requested"
    | "authorizing-update"
    | "preparing-update-source"
    | "resolving-documents"
    | "preparing-handoff"
    | "cancelling-update-check"
    | "persisting"
    | "ready-to-quit";
}

/** The state of the whole application. Values are replaced, never modified. */
export class AppSession {
  /** The name of the system's user, once it is known. */
  @observable.ref accessor userName: string | undefined;
  /** Whether the first window is open. */
  @observable.ref accessor ready = false;
  /** No new work starts unless the phase is "idle". */
  @observable.ref accessor quit: QuitState = { intent: undefined, phase: "idle" };
  get isQuitting(): boolean {
    return this.quit.phase !== "idle";
  }
}

export const appSession = service(AppSession);
