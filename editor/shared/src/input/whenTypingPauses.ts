import { TYPING_PAUSE_MS } from "@zorvy/constants";
import { debounce, withResolvers } from "@zorvy/utils";
import { documentFocus } from "./DocumentFocus.ts";

/**
 * Resolves once no key has come for a while, and no text of a cell is half written. What opens by itself and takes the
 * focus would take the next keys, too, and end that text: what the user typed next would replace it.
 */
export async function whenTypingPauses(): Promise<void> {
  const { promise, resolve } = withResolvers<void>();
  const ended = new AbortController();
  const wait = debounce((): void => (documentFocus.isText ? wait() : resolve()), TYPING_PAUSE_MS);
  window.addEventListener("keydown", () => wait(), { capture: true, signal: ended.signal });
  wait();
  await promise;
  ended.abort();
}
