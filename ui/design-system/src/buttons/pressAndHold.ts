import { event, type ListenableEvent } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";

/** The data of a press that each event repeats. */
type Press = Pick<MouseEvent, "clientX" | "clientY" | "ctrlKey" | "shiftKey" | "altKey" | "metaKey">;

/** Fired once with "start", then repeatedly with "hold". `counter` is the number of the "hold" event, from 0. */
export interface HoldEvent extends Press {
  readonly state: "start" | "hold";
  readonly counter: number;
}

/**
 * Returns the names of the events that a held press consists of, and a function that combines these three events, in
 * their order, to one.
 */
export function pressAndHold(delay = 300, interval = 100) {
  return {
    events: ["mousedown", "mouseup", "mouseleave"] as const,
    join: ([down, up, leave]: readonly ListenableEvent<MouseEvent>[]) =>
      event<HoldEvent>((listener) => {
        const timers = new Set<() => void>();
        const stop = () => {
          for (const end of timers) end();
          timers.clear();
        };
        const press = (pressed: MouseEvent) => {
          pressed.stopPropagation();
          if (pressed.button !== 0) return;
          const { clientX, clientY, ctrlKey, shiftKey, altKey, metaKey } = pressed;
          const fields: Press = { clientX, clientY, ctrlKey, shiftKey, altKey, metaKey };
          let counter = 0;
          let endWait: () => void;
          const wait = (milliseconds: number) => {
            endWait = startTimer(() => {
              wait(interval);
              listener({ state: "hold", counter: counter++, ...fields });
            }, milliseconds);
          };
          wait(delay);
          timers.add(() => endWait());
          listener({ state: "start", counter: 0, ...fields });
        };
        const ends = [down!(press), up!(({ button }) => button === 0 && stop()), leave!(stop), stop];
        return () => ends.forEach((end) => end());
      }),
  };
}
