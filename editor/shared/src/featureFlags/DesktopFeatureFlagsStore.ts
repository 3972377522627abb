import {
  type Answer,
  bindPageTable,
  type FeatureFlags,
  featureFlagsChannels,
  firstState,
  isFeatureFlags,
  registerHandlers,
} from "@zorvy/desktop-ipc";
import { logger, service } from "@zorvy/signals";
import { err, toError } from "@zorvy/utils";
import { FeatureFlagsStore } from "./FeatureFlagsStore.ts";

/** The flags of a page whose main process keeps the switches, the same for all windows. */
export class DesktopFeatureFlagsStore extends FeatureFlagsStore {
  #revision = -1;

  constructor(private readonly api = bindPageTable(featureFlagsChannels())) {
    super();
  }

  protected override followSources(): void {
    const first = firstState()["feature-flags"];
    if (isFeatureFlags(first)) this.#apply(first);
    this.onDestroy(
      registerHandlers(this.api, {
        Changed: (snapshot, ok) => {
          this.#apply(snapshot);
          return ok();
        },
      }),
    );
    void this.#take("connect", this.api.Connect.ask());
  }

  /** Nothing changes until the main process agrees. */
  protected override store(flag: string, enabled: boolean): void {
    void this.#take("change", this.api.Change.ask({ flag, enabled }));
  }

  async #take(operation: string, asked: Promise<Answer<FeatureFlags>>): Promise<void> {
    const answer = await asked.catch((error) => err(toError(error).message));
    if (answer.ok) this.#apply(answer.payload);
    else logger.error("Feature-flags IPC failed", "desktop", { additional: { operation, reason: answer.error } });
  }

  /** Answers and news may overtake each other. */
  #apply({ flags, revision = 0 }: FeatureFlags): void {
    if (revision < this.#revision) return;
    this.#revision = revision;
    this.storedFlags = flags.map((flag) => flag.trim()).filter((flag) => /^[^\s,;]+$/.test(flag));
  }
}

/** A page without a main process overrides it with `FeatureFlagsStore`. */
export const featureFlags = service<FeatureFlagsStore>(DesktopFeatureFlagsStore);
