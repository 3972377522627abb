import {
  type Answer,
  bindPageTable,
  type FeatureFlags,
  featureFlagsChannels,
  initialState,
  isFeatureFlags,
  registerHandlers,
} from "@zorvy/desktop-ipc";
import { logger, service } from "@zorvy/signals";
import { err, toError } from "@zorvy/utils";
import { FeatureFlagsStoreBase } from "./FeatureFlagsStoreBase.ts";

/** The feature flags of the desktop application. The main process stores them for all windows. */
export class DesktopFeatureFlagsStore extends FeatureFlagsStoreBase {
  #revision = -1;

  constructor(private readonly api = bindPageTable(featureFlagsChannels())) {
    super();
  }

  protected override followSources(): void {
    const first = initialState()["feature-flags"];
    this.#applySnapshot(isFeatureFlags(first) ? first : { flags: [] });
    this.onDestroy(
      registerHandlers(this.api, {
        Changed: (snapshot, ok, fail) => (this.#applySnapshot(snapshot) ? ok() : fail("invalid-snapshot")),
      }),
    );
    void this.#take("connect", this.api.Connect.ask());
  }

  /** The flag changes only when the main process has confirmed it. */
  protected override store(flag: string, enabled: boolean): void {
    void this.#take("change", this.api.Change.ask({ flag, enabled }));
  }

  async #take(operation: string, asked: Promise<Answer<FeatureFlags>>): Promise<void> {
    const answer = await asked.catch((error) => err(toError(error).message));
    if (answer.ok) this.#applySnapshot(answer.payload);
    else reportFailure(operation, answer.error);
  }

  /**
   * Applies the flags of the main process, unless they are older than the current ones: responses and events can arrive
   * in any order.
   */
  #applySnapshot(snapshot: unknown): boolean {
    if (!isFeatureFlags(snapshot)) {
      reportFailure("snapshot", "Invalid feature-flags snapshot");
      return false;
    }
    const { flags, revision = 0 } = snapshot;
    if (revision < this.#revision) return true;
    this.#revision = revision;
    this.storedFlags = flags.map((flag) => flag.trim()).filter((flag) => /^[^\s,;]+$/.test(flag));
    this.onFlagsChange.fire(this);
    return true;
  }
}

function reportFailure(operation: string, error: unknown): void {
  logger.error("Feature-flags IPC failed", "desktop", { error, additional: { operation } });
}

/** Replaced with `FeatureFlagsStore` in editors without a main process. */
export const featureFlags = service<FeatureFlagsStoreBase>(DesktopFeatureFlagsStore);
