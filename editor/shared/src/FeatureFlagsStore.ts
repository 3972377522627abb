import { FeatureFlagKey } from "@zorvy/constants";
import {
  type Answer,
  bindPageTable,
  type FeatureFlags,
  featureFlagsChannels,
  isFeatureFlags,
  registerHandlers,
} from "@zorvy/desktop-ipc";
import { action, computed, Initable, logger, observable, service } from "@zorvy/signals";
import { err, toError } from "@zorvy/utils";

const knownFlags = new Set<string>(Object.values(FeatureFlagKey));

/** Which features are switched on. The main process keeps the switches, the same for all windows. */
export class FeatureFlagsStore extends Initable {
  /** Flags that code has switched on, for this page alone. */
  readonly overrideFlagsSet = observable.set<string>();
  @observable.ref accessor #hostFlags: readonly string[] = [];
  #revision = -1;
  #initialFlags: ReadonlySet<string> = new Set();

  constructor(private readonly api = bindPageTable(featureFlagsChannels())) {
    super();
  }

  @computed get flagSet(): ReadonlySet<string> {
    return new Set([...this.#hostFlags, ...this.overrideFlagsSet]);
  }

  /** Whether the page has started with other flags than it has now. */
  get needRefresh(): boolean {
    const { flagSet } = this;
    return flagSet.size !== this.#initialFlags.size || [...flagSet].some((flag) => !this.#initialFlags.has(flag));
  }

  isOn(flag: string): boolean {
    return this.flagSet.has(flag);
  }

  isOff(flag: string): boolean {
    return !this.isOn(flag);
  }

  isUnsupported(flag: string): boolean {
    return !knownFlags.has(flag);
  }

  override init(): void {
    super.init();
    const { rendererStateBootstrap } = globalThis as { rendererStateBootstrap?: Record<string, unknown> };
    const first = rendererStateBootstrap?.["feature-flags"];
    if (isFeatureFlags(first)) this.#apply(first);
    this.#initialFlags = this.flagSet;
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

  /** Asks the main process to switch a flag on or off. Nothing changes until it agrees. */
  async toggleFlag(text: string): Promise<void> {
    const flag = text.trim();
    if (isFlag(flag))
      await this.#take("change", this.api.Change.ask({ flag, enabled: !this.#hostFlags.includes(flag) }));
  }

  async #take(operation: string, asked: Promise<Answer<FeatureFlags>>): Promise<void> {
    const answer = await asked.catch((error) => err(toError(error).message));
    if (answer.ok) this.#apply(answer.payload);
    else logger.error("Feature-flags IPC failed", "desktop", { additional: { operation, reason: answer.error } });
  }

  /** Answers and news may overtake each other. */
  @action #apply({ flags, revision = 0 }: FeatureFlags): void {
    if (revision < this.#revision) return;
    this.#revision = revision;
    this.#hostFlags = flags.map((flag) => flag.trim()).filter(isFlag);
  }
}

export const featureFlags = service(FeatureFlagsStore);

function isFlag(text: string): boolean {
  return /^[^\s,;]+$/.test(text);
}
