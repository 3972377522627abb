import { randomUUID } from "node:crypto";
import { type DesktopUpdate, type EditorWindowChannels, registerHandlers } from "@zorvy/desktop-ipc";
import { app } from "@zorvy/desktop-shell";
import {
  AtomSet,
  collectUnsubscribe,
  compareStructural,
  computed,
  observable,
  reaction,
  service,
} from "@zorvy/signals";
import { isMajorUpgrade } from "@zorvy/utils";
import { appSession } from "../appSession.ts";

/** The result of an installation, which the user is told once. */
export type UpdateNotice = { kind: "installed"; version: string } | { kind: "failed" };

/** The current state of the updates. */
export interface UpdateSource {
  /** The version that is ready to be installed. */
  readonly readyVersion: string | undefined;
  readonly canStartInstallation: boolean;
  readonly hasFailedInstallation: boolean;
}

type Channels = Pick<
  EditorWindowChannels,
  "GetDesktopUpdateSnapshot" | "InstallDesktopUpdate" | "AcknowledgeDesktopUpdateOutcome" | "DesktopUpdateChanged"
>;

/** The update state that all windows show, and their requests to install an update. */
export class UpdateFeedback {
  /** Quits the application to install the update. Returns whether that has started. */
  install: (() => boolean) | undefined;
  @observable.ref accessor source: UpdateSource | undefined;
  @observable.ref accessor #outcome: DesktopUpdate["outcome"] = null;
  readonly #dirtyDocuments = new AtomSet<object>();

  @computed get snapshot(): DesktopUpdate {
    const outcome = this.#outcome;
    const version = this.source?.readyVersion;
    if (!this.source || !version) return { kind: "idle", outcome };
    const mandatory = isMajorUpgrade(version, app.version);
    if (appSession.quit.intent === "update") return { kind: "installing", version, mandatory, outcome };
    const { canStartInstallation, hasFailedInstallation } = this.source;
    return {
      kind: "ready",
      version,
      mandatory,
      canInstall: canStartInstallation && !appSession.isQuitting,
      // Users without the administrator's password must be able to continue working.
      blocksInteraction: mandatory && !this.#dirtyDocuments.size && !hasFailedInstallation,
      outcome,
    };
  }

  /** Shows the result of an installation in all windows until the user has dismissed it in one of them. */
  show(notice: UpdateNotice | undefined): void {
    if (notice) this.#outcome = { ...notice, notificationId: randomUUID() };
  }

  /**
   * Sends the update state to a renderer until the current owner is destroyed. Editors pass `isDirty`, as unsaved
   * documents postpone a mandatory update.
   */
  serve(api: Channels, isDirty?: () => boolean): void {
    registerHandlers(api, {
      GetDesktopUpdateSnapshot: (_, ok) => ok(this.snapshot),
      InstallDesktopUpdate: (_, ok, fail) => {
        const { snapshot } = this;
        return snapshot.kind === "ready" && snapshot.canInstall && this.install?.() ? ok() : fail("not-ready");
      },
      AcknowledgeDesktopUpdateOutcome: (notificationId, ok) => {
        if (this.#outcome?.notificationId === notificationId) this.#outcome = null;
        return ok();
      },
    });
    reaction(
      () => this.snapshot,
      (snapshot) => api.DesktopUpdateChanged.ask(snapshot).catch(() => {}),
      { equals: compareStructural },
    );
    if (!isDirty) return;
    reaction(isDirty, (dirty) => this.#dirtyDocuments[dirty ? "add" : "delete"](api), { fireImmediately: true });
    collectUnsubscribe(() => this.#dirtyDocuments.delete(api));
  }
}

export const updateFeedback = service(UpdateFeedback);
