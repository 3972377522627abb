import { debounce, withResolvers } from "@zorvy/utils";

/** Whoever types on without such a pause hasn't looked up yet. */
const PAUSE_MS = 2000;

/** Resolves once no key has come for a while. What opens by itself and takes the focus would take the next keys, too. */
export async function whenTypingPauses(): Promise<void> {
  const { promise, resolve } = withResolvers<void>();
  const ended = new AbortController();
  const wait = debounce(resolve, PAUSE_MS);
  window.addEventListener("keydown", () => wait(), { capture: true, signal: ended.signal });
  wait();
  await promise;
  ended.abort();
}
