import { Destroyable, logger, observable, service } from "@zorvy/signals";
import { registerHandlers } from "../endpoints/endpointTable.ts";
import type { SupportReport } from "../payloads/supportReport.ts";
import type { supportReportChannels } from "../tables/sharedChannels.ts";
import { pageConnection } from "./bindPageTable.ts";

type Api = ReturnType<typeof supportReportChannels>;

/** Whether the application is collecting a support report, for any window. */
export class SupportReportStore extends Destroyable {
  @observable.ref accessor snapshot: SupportReport = { kind: "idle" };
  #stateVersion = 0;

  get isCollecting(): boolean {
    return this.snapshot.kind === "collecting";
  }

  /** Subscribes to changes and loads the current state. Must only be called once. */
  connect(api: Api): void {
    const removeHandlers = registerHandlers(api, {
      SupportReportChanged: (snapshot, ok) => {
        this.#stateVersion++;
        this.snapshot = snapshot;
        return ok();
      },
    });
    this.onDestroy(removeHandlers);
    this.onDestroy(pageConnection.onReconnected(() => this.#load(api)));
    void this.#load(api);
  }

  async #load(api: Api): Promise<void> {
    const version = this.#stateVersion;
    try {
      const answer = await api.GetSupportReportSnapshot.ask();
      // If an event arrived during the request, it is newer than the response.
      if (answer.ok && version === this.#stateVersion) this.snapshot = answer.payload;
    } catch (error) {
      logger.warn("Failed to load diagnostic report progress", "desktop", { error });
    }
  }
}

export const supportReportStore = service(SupportReportStore);
