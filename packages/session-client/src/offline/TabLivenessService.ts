import { Initable } from "@zorvy/signals";
import { TAB_LOCK } from "./StableTabIdService.ts";

/** Knows which pages are open, by the ids that they hold. */
export class TabLivenessService extends Initable {
  async getAliveTabIds(): Promise<Set<string>> {
    const { held = [] } = await navigator.locks.query();
    const names = held.map(({ name = "" }) => name).filter((name) => name.startsWith(TAB_LOCK));
    return new Set(names.map((name) => name.slice(TAB_LOCK.length)));
  }

  /** A page of which nothing can be known counts as open, so that nobody takes its edits away from it. */
  async isTabAlive(stableTabId: string): Promise<boolean> {
    return !navigator.locks || (await this.getAliveTabIds()).has(stableTabId);
  }
}
