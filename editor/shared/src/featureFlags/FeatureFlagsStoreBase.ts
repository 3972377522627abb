import { FeatureFlagKey } from "@zorvy/constants";
import { computed, event, Initable, observable } from "@zorvy/signals";

/** The separators between flags in a string. */
export const FLAG_SEPARATORS = /[\s,;]+/g;

/** The enabled features: enabled by the user, by the address or by code. A flag can't be disabled by another source. */
export abstract class FeatureFlagsStoreBase extends Initable {
  /** The flags that this build supports. */
  readonly availableFlagsSet = observable.set<string>(Object.values(FeatureFlagKey));
  /** The flags that code has enabled for this window. */
  readonly overrideFlagsSet = observable.set<string>();
  /** The flags that the user can toggle. */
  @observable.ref protected accessor storedFlags: readonly string[] = [];
  /** The flags in the address. */
  @observable.ref protected accessor addressFlags: readonly string[] = [];
  /** The flags that were enabled at the start. */
  initialFlagSet: ReadonlySet<string> = new Set();
  /** Fires when the flags have been loaded, or were changed from outside this window. */
  readonly onFlagsChange = event<FeatureFlagsStoreBase>();

  @computed get flagSet(): ReadonlySet<string> {
    return new Set([...this.storedFlags, ...this.addressFlags, ...this.overrideFlagsSet]);
  }

  /** All known flags. Those that this build supports come first. */
  get flagList(): readonly string[] {
    return [...new Set([...this.initialFlagSet, ...this.availableFlagsSet, ...this.flagSet])].sort(
      (one, other) => +this.isUnsupported(one) - +this.isUnsupported(other) || one.localeCompare(other),
    );
  }

  /** Whether the flags have changed since the start. */
  get needRefresh(): boolean {
    const { flagSet } = this;
    return flagSet.size !== this.initialFlagSet.size || [...flagSet].some((flag) => !this.initialFlagSet.has(flag));
  }

  isOn(flag: string): boolean {
    return this.flagSet.has(flag);
  }

  isOff(flag: string): boolean {
    return !this.isOn(flag);
  }

  isUnsupported(flag: string): boolean {
    return !this.availableFlagsSet.has(flag);
  }

  /** Whether the user has enabled a flag for all windows. It may also be enabled otherwise. */
  isStored(flag: string): boolean {
    return this.storedFlags.includes(flag);
  }

  /** Adds flags that are supported by code outside the editor. */
  addAvailableFlags(flags: readonly string[]): void {
    for (const flag of flags) this.availableFlagsSet.add(flag);
  }

  override init(): void {
    super.init();
    this.followSources();
    this.initialFlagSet = this.flagSet;
    this.onFlagsChange.fire(this);
  }

  /** Enables or disables a stored flag for all windows. */
  toggleFlag(text: string): void {
    const flag = text.replace(FLAG_SEPARATORS, "");
    if (flag) this.store(flag, !this.isStored(flag));
  }

  /** Reads the flags, and subscribes to their changes. */
  protected abstract followSources(): void;

  protected abstract store(flag: string, enabled: boolean): void;
}
