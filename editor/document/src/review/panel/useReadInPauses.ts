import { compareStructural, untracked } from "@zorvy/signals";
import { debounce } from "@zorvy/utils";
import { useEffect, useMemo, useReducer } from "react";
import { commandManager } from "../../editing/CommandManager.ts";

/** So long after the last edit the cards follow, in milliseconds. */
const PAUSE_MS = 200;

/**
 * Reads what a card tells of the document: at once for another card, and for the same one when the user pauses. Keys then don't
 * wait for the panel.
 */
export function useReadInPauses<Value>(card: object, read: () => Value): Value {
  const [, renderAgain] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: What is read depends on the card alone.
  const known = useMemo(() => ({ read, value: untracked(read) }), [card]);
  useEffect(() => {
    const follow = debounce(() => {
      const value = known.read();
      if (compareStructural(value, known.value)) return;
      known.value = value;
      renderAgain();
    }, PAUSE_MS);
    const stop = commandManager.emitter.subscribe("afterModelChange", () => follow());
    return () => {
      stop();
      follow.cancel();
    };
  }, [known]);
  return known.value;
}
