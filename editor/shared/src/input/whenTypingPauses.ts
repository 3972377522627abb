import { TYPING_PAUSE_MS } from "@zorvy/constants";
import { debounce, withResolvers } from "@zorvy/utils";

/** Resolves once no key has come for a while. What opens by itself and takes the focus would take the next keys, too. */
export async function whenTypingPauses(): Promise<void> {
  const { promise, resolve } = withResolvers<void>();
  const ended = new AbortController();
  const wait = debounce(resolve, TYPING_PAUSE_MS);
  window.addEventListener("keydown", () => wait(), { capture: true, signal: ended.signal });
  wait();
  await promise;
  ended.abort();
}
