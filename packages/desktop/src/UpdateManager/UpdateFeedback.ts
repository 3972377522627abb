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

/** What the user is told once about an installation that has ended. */
export type UpdateNotice = { kind: "installed"; version: string } | { kind: "failed" };

/** The updates as they stand. */
export interface UpdateSource {
  /** The version that can be installed. */
  readonly readyVersion: string | undefined;
  readonly canStartInstallation: boolean;
  readonly hasFailedInstallation: boolean;
}

type Channels = Pick<
  EditorWindowChannels,
  "GetDesktopUpdateSnapshot" | "InstallDesktopUpdate" | "AcknowledgeDesktopUpdateOutcome" | "DesktopUpdateChanged"
>;

/** What all windows show of the updates, and how they ask for an installation. */
export class UpdateFeedback {
  /** Begins to quit for an installation. */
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
      // Whoever lacks the administrator's password must be able to work.
      blocksInteraction: mandatory && !this.#dirtyDocuments.size && !hasFailedInstallation,
      outcome,
    };
  }

  /** Tells all windows how an installation has ended, until the user has seen it in one of them. */
  show(notice: UpdateNotice | undefined): void {
    if (notice) this.#outcome = { ...notice, notificationId: randomUUID() };
  }

  /**
   * Keeps a page informed, for the life of the running code's owner. An editor says whether its document has changes.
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
