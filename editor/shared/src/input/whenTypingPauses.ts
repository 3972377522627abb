import { TYPING_PAUSE_MS } from "@zorvy/constants";
import { debounce, withResolvers } from "@zorvy/utils";
import { documentFocus } from "./DocumentFocus.ts";

/**
 * Resolves when no key has been pressed for a while and no cell is being edited. Anything that opens by itself and
 * takes the focus would receive the next keys and complete the edit, so that further typing would replace the text.
 */
export async function whenTypingPauses(): Promise<void> {
  const { promise, resolve } = withResolvers<void>();
  const ended = new AbortController();
  const wait = debounce((): void => (documentFocus.isEditingText ? wait() : resolve()), TYPING_PAUSE_MS);
  window.addEventListener("keydown", () => wait(), { capture: true, signal: ended.signal });
  wait();
  await promise;
  ended.abort();
}
