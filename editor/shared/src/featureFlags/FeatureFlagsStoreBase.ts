import { FeatureFlagKey } from "@zorvy/constants";
import { computed, event, Initable, observable } from "@zorvy/signals";

/** What separates flags where they are written in one text. */
export const SEPARATORS = /[\s,;]+/g;

/** Which features are switched on: by the user, by the page's address or by code. None of them switches one off. */
export abstract class FeatureFlagsStoreBase extends Initable {
  /** Flags that this build knows. */
  readonly availableFlagsSet = observable.set<string>(Object.values(FeatureFlagKey));
  /** Flags that code has switched on, for this page alone. */
  readonly overrideFlagsSet = observable.set<string>();
  /** Flags that the user can toggle. */
  @observable.ref protected accessor storedFlags: readonly string[] = [];
  /** Those of the page's address. */
  @observable.ref protected accessor addressFlags: readonly string[] = [];
  /** Flags with which the page has started. */
  initialFlagSet: ReadonlySet<string> = new Set();
  /** The page has its first flags, or has heard of others. What it switches itself is no news to it. */
  readonly onFlagsChange = event<FeatureFlagsStoreBase>();

  @computed get flagSet(): ReadonlySet<string> {
    return new Set([...this.storedFlags, ...this.addressFlags, ...this.overrideFlagsSet]);
  }

  /** All flags that can be shown: first those that this build knows. */
  get flagList(): readonly string[] {
    return [...new Set([...this.initialFlagSet, ...this.availableFlagsSet, ...this.flagSet])].sort(
      (one, other) => +this.isUnsupported(one) - +this.isUnsupported(other) || one.localeCompare(other),
    );
  }

  /** Whether the page has started with other flags than it has now. */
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

  /** Whether the user has switched a flag on, for all pages. It may be on without that. */
  isStored(flag: string): boolean {
    return this.storedFlags.includes(flag);
  }

  /** Tells of flags that something beside the editor knows. */
  addAvailableFlags(flags: readonly string[]): void {
    for (const flag of flags) this.availableFlagsSet.add(flag);
  }

  override init(): void {
    super.init();
    this.followSources();
    this.initialFlagSet = this.flagSet;
    this.onFlagsChange.fire(this);
  }

  /** Switches a stored flag on or off, for all pages. */
  toggleFlag(text: string): void {
    const flag = text.replace(SEPARATORS, "");
    if (flag) this.store(flag, !this.isStored(flag));
  }

  /** Reads the flags, and sees to it that they stay up to date. */
  protected abstract followSources(): void;

  protected abstract store(flag: string, enabled: boolean): void;
}
