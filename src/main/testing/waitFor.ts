import { sleep } from "@zorvy/utils";

/** Long enough for a large document on a busy machine. */
const LIMIT_MS = 90_000;

/** Looks again and again until there is something, and returns that. `what` names it, in case it never comes. */
export async function waitFor<T>(what: string, look: () => T | Promise<T>): Promise<NonNullable<Exclude<T, false>>> {
  for (const deadline = performance.now() + LIMIT_MS; performance.now() < deadline; await sleep(20)) {
    const found = await look();
    if (found) return found as NonNullable<Exclude<T, false>>;
  }
  throw new Error(`Waited in vain for ${what}`);
}
