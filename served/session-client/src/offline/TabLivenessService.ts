import { Initable } from "@zorvy/signals";
import { TAB_LOCK } from "./StableTabIdService.ts";

/** Knows which pages are open, by the ids that they hold. */
export class TabLivenessService extends Initable {
  async getAliveTabIds(): Promise<Set<string>> {
    const { held = [] } = await navigator.locks.query();
    const names = held.map(({ name = "" }) => name).filter((name) => name.startsWith(TAB_LOCK));
    return new Set(names.map((name) => name.slice(TAB_LOCK.length)));
  }

  /**
   * Takes the place of a closed page until a promise settles or this page is gone, so that no other page does. Returns
   * whether it could: a page of which nothing can be known counts as open.
   */
  replaceTab(stableTabId: string, end: Promise<unknown>): Promise<boolean> {
    if (!navigator.locks) return Promise.resolve(false);
    return new Promise((resolve, reject) => {
      const hold = (lock: Lock | null) => {
        resolve(lock !== null);
        return lock && end;
      };
      navigator.locks.request(TAB_LOCK + stableTabId, { ifAvailable: true }, hold).catch(reject);
    });
  }
}
