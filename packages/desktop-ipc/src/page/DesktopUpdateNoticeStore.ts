import { action, computed, Destroyable, logger, observable, service } from "@zorvy/signals";
import { isEqual } from "@zorvy/utils";
import { registerHandlers } from "../endpoints/endpointTable.ts";
import type { DesktopUpdate } from "../payloads/desktopUpdate.ts";
import type { desktopUpdateChannels } from "../tables/sharedChannels.ts";
import { pageConnection } from "./bindPageTable.ts";

type Api = ReturnType<typeof desktopUpdateChannels>;
/** Whether an update became known while the page was open, or was there before it. */
type Arrival = "runtime" | "initial";

/** What a developer wants to see in place of the updates. */
export interface SimulatedUpdate {
  snapshot: DesktopUpdate;
  arrival: Arrival;
  install(): void;
  acknowledge(): void;
}

/** Knows which update the application offers, and how the last one has ended. */
export class DesktopUpdateNoticeStore extends Destroyable {
  @observable.ref accessor #real: DesktopUpdate = { kind: "idle", outcome: null };
  @observable.ref accessor #realArrival: Arrival = "runtime";
  @observable.ref accessor #simulation: SimulatedUpdate | undefined;
  @observable.ref accessor #dismissedVersion: string | undefined;
  #api: Api | undefined;
  /** Tells whether an answer has been overtaken by news. */
  #stateVersion = 0;

  get snapshot(): DesktopUpdate {
    return this.#simulation ? this.#simulation.snapshot : this.#real;
  }

  /** When it became known that an update must be installed. */
  get mandatoryUpdateArrival(): Arrival {
    return this.#simulation ? this.#simulation.arrival : this.#realArrival;
  }

  /** What there is to show: not an update that the user has put off. */
  @computed get visibleSnapshot(): DesktopUpdate {
    const { snapshot } = this;
    const isDismissed = snapshot.kind === "ready" && !snapshot.mandatory && snapshot.version === this.#dismissedVersion;
    return isDismissed ? { kind: "idle", outcome: snapshot.outcome } : snapshot;
  }

  /** Whether there is anything to tell the user. */
  @computed get hasNews(): boolean {
    return this.visibleSnapshot.kind !== "idle" || !!this.snapshot.outcome;
  }

  /** An update that must be installed and has come up during the work. It is "checking" as long as it can't be yet. */
  @computed get criticalUpdateState(): "none" | "checking" | "ready" | "installing" {
    const { visibleSnapshot: shown } = this;
    if (shown.kind === "idle" || !shown.mandatory || this.mandatoryUpdateArrival === "initial") return "none";
    return shown.kind === "ready" && !shown.canInstall ? "checking" : shown.kind;
  }

  /** Begins to follow the main process. Call it once. */
  connect(api: Api): void {
    this.#api = api;
    const removeHandlers = registerHandlers(api, {
      DesktopUpdateChanged: (snapshot, ok) => {
        this.#apply(snapshot, "runtime");
        return ok();
      },
    });
    this.onDestroy(removeHandlers);
    this.onDestroy(pageConnection.onReconnected(() => this.#load()));
    void this.#load();
  }

  /** Shows something else than the updates, which go on unseen, until it is called without. */
  @action setSimulation(simulation?: SimulatedUpdate): void {
    if (!isEqual(simulation?.snapshot, this.#simulation?.snapshot)) this.#dismissedVersion = undefined;
    this.#simulation = simulation;
  }

  /** Puts an update off until there is another one. */
  @action.bound dismissReady(): void {
    const { snapshot } = this;
    if (snapshot.kind === "ready" && !snapshot.mandatory) this.#dismissedVersion = snapshot.version;
  }

  /** Asks for the installation, for which the application closes. Returns whether that has begun. */
  readonly install = async (): Promise<boolean> => {
    const { snapshot } = this;
    if (!this.#api || snapshot.kind !== "ready" || !snapshot.canInstall) return false;
    if (this.#simulation) {
      this.#simulation.install();
      return true;
    }
    const { version, mandatory, outcome } = snapshot;
    this.#apply({ kind: "installing", version, mandatory, outcome }, this.#realArrival);
    try {
      const answer = await this.#api.InstallDesktopUpdate.ask();
      if (answer.ok) return true;
      const additional = { reason: answer.error };
      logger.warn("Desktop update installation request was rejected", "desktop", { additional });
    } catch (error) {
      logger.warn("Failed to request desktop update installation from the renderer", "desktop", { error });
    }
    await this.#load();
    return false;
  };

  /** The user has heard how the last installation has ended. */
  async acknowledgeOutcome(notificationId: string): Promise<void> {
    if (this.#simulation) return this.#simulation.acknowledge();
    try {
      await this.#api?.AcknowledgeDesktopUpdateOutcome.ask(notificationId);
    } catch (error) {
      logger.warn("Failed to acknowledge a desktop update outcome", "desktop", { error });
    }
  }

  async #load(): Promise<void> {
    const version = this.#stateVersion;
    try {
      const answer = await this.#api!.GetDesktopUpdateSnapshot.ask();
      if (answer.ok && version === this.#stateVersion) this.#apply(answer.payload, "initial");
    } catch (error) {
      logger.warn("Failed to load desktop update UI state", "desktop", { error });
    }
  }

  @action #apply(snapshot: DesktopUpdate, arrival: Arrival): void {
    this.#stateVersion++;
    const isNews = snapshot.kind === "idle" || (snapshot.mandatory && snapshot.version !== versionOf(this.#real));
    if (isNews) this.#realArrival = arrival;
    if (snapshot.kind === "ready" && snapshot.version !== this.#dismissedVersion) this.#dismissedVersion = undefined;
    this.#real = snapshot;
  }
}

function versionOf(snapshot: DesktopUpdate): string | undefined {
  return snapshot.kind === "idle" ? undefined : snapshot.version;
}

export const desktopUpdateNoticeStore = service(DesktopUpdateNoticeStore);
