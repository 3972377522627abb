import { action } from "@zorvy/signals";
import { localStorageAdapter } from "@zorvy/utils";
import { FeatureFlagsStoreBase, FLAG_SEPARATORS } from "./FeatureFlagsStoreBase.ts";

/** The name of the query parameter, and of the entry in the local storage. */
const KEY = "ff";

/** The feature flags without a main process: those in the address, and those in the local storage. */
export class FeatureFlagsStore extends FeatureFlagsStoreBase {
  protected override followSources(): void {
    if (typeof window === "undefined") return;
    this.#readSources();
    const follow = () => {
      this.#readSources();
      this.onFlagsChange.fire(this);
    };
    window.addEventListener("changestate", follow);
    this.onDestroy(() => window.removeEventListener("changestate", follow));
    this.onDestroy(localStorageAdapter.subscribe(follow));
  }

  protected override store(flag: string, enabled: boolean): void {
    this.storedFlags = enabled ? [...this.storedFlags, flag] : this.storedFlags.filter((other) => other !== flag);
    localStorageAdapter.setItem(KEY, this.storedFlags.join(","));
  }

  @action #readSources(): void {
    this.addressFlags = new URLSearchParams(location.search).getAll(KEY).flatMap(splitFlags);
    this.storedFlags = splitFlags(localStorageAdapter.getItem(KEY) ?? "");
  }
}

function splitFlags(text: string): string[] {
  return text.split(FLAG_SEPARATORS).filter(Boolean);
}
