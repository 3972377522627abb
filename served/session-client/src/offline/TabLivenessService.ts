import { Initable } from "@zorvy/signals";
import { TAB_LOCK } from "./StableTabIdService.ts";

/** Finds out which tabs are open, by the locks that they hold. */
export class TabLivenessService extends Initable {
  async getAliveTabIds(): Promise<Set<string>> {
    const { held = [] } = await navigator.locks.query();
    const names = held.map(({ name = "" }) => name).filter((name) => name.startsWith(TAB_LOCK));
    return new Set(names.map((name) => name.slice(TAB_LOCK.length)));
  }

  /**
   * Holds the lock of a closed tab until `end` settles or this web page is closed, so that no other web page does.
   * Returns whether the lock was free. Without support for locks, every tab counts as open.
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
