import { sleep } from "@zorvy/utils";
import { getWaitLimit } from "@zorvy/utils/testing";

/** Share of the whole time after which a call that hasn't returned is repeated. */
const ATTEMPT_SHARE = 0.25;

/**
 * Calls `look` repeatedly until it returns a truthy value, and returns that value. `what` describes it in the error
 * message if this takes too long. A window that is being closed may never respond, so a call that hangs is repeated.
 */
export async function waitFor<T>(what: string, look: () => T | Promise<T>): Promise<NonNullable<Exclude<T, false>>> {
  for (const begun = performance.now(); performance.now() - begun < getWaitLimit(); await sleep(20)) {
    const found = await Promise.race([look(), sleep(getWaitLimit() * ATTEMPT_SHARE)]);
    if (found) return found as NonNullable<Exclude<T, false>>;
  }
  throw new Error(`Waited in vain for ${what}`);
}
