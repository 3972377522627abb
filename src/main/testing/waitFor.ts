import { sleep } from "@zorvy/utils";
import { getWaitLimit } from "@zorvy/utils/testing";

/**
 * Calls `look` repeatedly until it returns a truthy value, and returns that value. `what` describes it in the error
 * message if this takes too long.
 */
export async function waitFor<T>(what: string, look: () => T | Promise<T>): Promise<NonNullable<Exclude<T, false>>> {
  for (const begun = performance.now(); performance.now() - begun < getWaitLimit(); await sleep(20)) {
    const found = await look();
    if (found) return found as NonNullable<Exclude<T, false>>;
  }
  throw new Error(`Waited in vain for ${what}`);
}
