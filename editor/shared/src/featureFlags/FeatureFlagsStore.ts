import { FeatureFlagKey } from "@zorvy/constants";
import { action, computed, Initable, observable } from "@zorvy/signals";
import { browserStorage } from "@zorvy/utils";

/** The name of the address's parameter, and of the entry in the local storage. */
const KEY = "ff";
const SEPARATORS = /[\s,;]+/g;

const knownFlags = new Set<string>(Object.values(FeatureFlagKey));

/** Which features are switched on: by the page's address, by its local storage or by code. None of them switches one off. */
export class FeatureFlagsStore extends Initable {
  /** Flags that code has switched on, for this page alone. */
  readonly overrideFlagsSet = observable.set<string>();
  /** Flags that the user can toggle. */
  @observable.ref protected accessor storedFlags: readonly string[] = [];
  @observable.ref accessor #addressFlags: readonly string[] = [];
  /** Flags with which the page has started. */
  initialFlagSet: ReadonlySet<string> = new Set();

  @computed get flagSet(): ReadonlySet<string> {
    return new Set([...this.storedFlags, ...this.#addressFlags, ...this.overrideFlagsSet]);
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
    return !knownFlags.has(flag);
  }

  /** Whether the user has switched a flag on, for all pages. It may be on without that. */
  isStored(flag: string): boolean {
    return this.storedFlags.includes(flag);
  }

  override init(): void {
    super.init();
    this.followSources();
    this.initialFlagSet = this.flagSet;
  }

  /** Switches a stored flag on or off, for all pages. */
  toggleFlag(text: string): void {
    const flag = text.replace(SEPARATORS, "");
    if (flag) this.store(flag, !this.isStored(flag));
  }

  /** Reads the flags, and sees to it that they stay up to date. */
  protected followSources(): void {
    if (typeof window === "undefined") return;
    const read = () => this.#readSources();
    read();
    for (const event of ["changestate", "storage"]) {
      window.addEventListener(event, read);
      this.onDestroy(() => window.removeEventListener(event, read));
    }
  }

  protected store(flag: string, enabled: boolean): void {
    this.storedFlags = enabled ? [...this.storedFlags, flag] : this.storedFlags.filter((other) => other !== flag);
    browserStorage("localStorage")?.setItem(KEY, this.storedFlags.join(","));
  }

  @action #readSources(): void {
    this.#addressFlags = new URLSearchParams(location.search).getAll(KEY).flatMap(splitFlags);
    this.storedFlags = splitFlags(browserStorage("localStorage")?.getItem(KEY) ?? "");
  }
}

function splitFlags(text: string): string[] {
  return text.split(SEPARATORS).filter(Boolean);
}
