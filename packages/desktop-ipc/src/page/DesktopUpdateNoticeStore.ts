import { action, computed, Destroyable, logger, observable, service } from "@zorvy/signals";
import { isEqual } from "@zorvy/utils";
import { registerHandlers } from "../endpoints/endpointTable.ts";
import type { DesktopUpdate } from "../payloads/desktopUpdate.ts";
import type { desktopUpdateChannels } from "../tables/sharedChannels.ts";
import { pageConnection } from "./bindPageTable.ts";

type Api = ReturnType<typeof desktopUpdateChannels>;
/** Whether an update became known while the window was open, or before. */
type Arrival = "runtime" | "initial";

/** An update state that a developer simulates. */
export interface SimulatedUpdate {
  snapshot: DesktopUpdate;
  arrival: Arrival;
  install(): void;
  acknowledge(): void;
}

/** The update that the application offers, and the result of the last installation. */
export class DesktopUpdateNoticeStore extends Destroyable {
  @observable.ref accessor #real: DesktopUpdate = { kind: "idle", outcome: null };
  @observable.ref accessor #realArrival: Arrival = "runtime";
  @observable.ref accessor #simulation: SimulatedUpdate | undefined;
  @observable.ref accessor #dismissedVersion: string | undefined;
  #api: Api | undefined;
  /** Incremented with every snapshot, so that `#load` can drop a response that is older than the latest event. */
  #stateVersion = 0;

  get snapshot(): DesktopUpdate {
    return this.#simulation ? this.#simulation.snapshot : this.#real;
  }

  /** Whether a mandatory update became known while the window was open. */
  get mandatoryUpdateArrival(): Arrival {
    return this.#simulation ? this.#simulation.arrival : this.#realArrival;
  }

  /** The snapshot without an update that the user has postponed. */
  @computed get visibleSnapshot(): DesktopUpdate {
    const { snapshot } = this;
    const isDismissed = snapshot.kind === "ready" && !snapshot.mandatory && snapshot.version === this.#dismissedVersion;
    return isDismissed ? { kind: "idle", outcome: snapshot.outcome } : snapshot;
  }

  /** Whether there is something to show to the user. */
  @computed get hasNotice(): boolean {
    return this.visibleSnapshot.kind !== "idle" || !!this.snapshot.outcome;
  }

  /**
   * The state of a mandatory update that became known while the window was open. "checking" means that it can't be
   * installed yet.
   */
  @computed get criticalUpdateState(): "none" | "checking" | "ready" | "installing" {
    const { visibleSnapshot: shown } = this;
    if (shown.kind === "idle" || !shown.mandatory || this.mandatoryUpdateArrival === "initial") return "none";
    return shown.kind === "ready" && !shown.canInstall ? "checking" : shown.kind;
  }

  /** Subscribes to changes and loads the current state. Must only be called once. */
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

  /**
   * Shows a simulated state instead of the real one, which is still updated. Without an argument, ends the simulation.
   */
  @action setSimulation(simulation?: SimulatedUpdate): void {
    if (!isEqual(simulation?.snapshot, this.#simulation?.snapshot)) this.#dismissedVersion = undefined;
    this.#simulation = simulation;
  }

  /** Hides the ready update until there is another one. */
  @action.bound dismissReady(): void {
    const { snapshot } = this;
    if (snapshot.kind === "ready" && !snapshot.mandatory) this.#dismissedVersion = snapshot.version;
  }

  /** Requests the installation, for which the application closes. Returns whether it has started. */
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

  /** Reports that the user has seen the result of the last installation. */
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
