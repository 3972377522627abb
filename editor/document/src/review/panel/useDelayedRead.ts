import { compareStructural, untracked } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { useEffect, useMemo, useReducer } from "react";
import { commandManager } from "../../editing/CommandManager.ts";

/** Delay between an edit and the update of the cards, in milliseconds. */
const DELAY_MS = 500;

/**
 * Reads the contents of a card from the document: immediately for a new card, otherwise at regular intervals while the
 * document is edited. So typing doesn't wait for the panel, and the panel doesn't wait for a pause in typing.
 */
export function useDelayedRead<Value>(card: object, read: () => Value): Value {
  const [, renderAgain] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: What is read depends on the card alone.
  const known = useMemo(() => ({ read, value: untracked(read) }), [card]);
  useEffect(() => {
    let stopTimer: (() => void) | undefined;
    const follow = () => {
      stopTimer = undefined;
      const value = known.read();
      if (compareStructural(value, known.value)) return;
      known.value = value;
      renderAgain();
    };
    const stop = commandManager.emitter.subscribe("afterModelChange", () => {
      stopTimer ??= startTimer(follow, DELAY_MS);
    });
    return () => {
      stop();
      stopTimer?.();
    };
  }, [known]);
  return known.value;
}
