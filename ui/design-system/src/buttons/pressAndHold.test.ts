/*
 * Drives `join` with three hand-fired events and fake timers, and records each result as "state
 * counter clientX". The helper `press` waits another second after the release, so a timer that
 * kept running would show up as extra entries.
 */
import { event } from "@zorvy/signals";
import { expect, test, vi } from "vitest";
import { pressAndHold } from "./pressAndHold.ts";

const mouse = (button = 0) => ({ button, clientX: 5, stopPropagation: vi.fn() }) as unknown as MouseEvent;

test("a press starts immediately and repeats until the button is released or left, only for the primary button", () => {
  vi.useFakeTimers();
  const { events, join } = pressAndHold();
  const heard: string[] = [];
  const [down, up, leave] = events.map(() => event<MouseEvent>());
  const end = join([down!, up!, leave!])(({ state, counter, clientX }) => heard.push(`${state} ${counter} ${clientX}`));
  const press = (milliseconds: number, release = up!, button = 0) => {
    heard.length = 0;
    const pressed = mouse(button);
    down!.fire(pressed);
    expect(pressed.stopPropagation).toHaveBeenCalled();
    vi.advanceTimersByTime(milliseconds);
    release.fire(mouse());
    vi.advanceTimersByTime(1000);
    return heard.join();
  };
  expect(press(299)).toBe("start 0 5");
  // The waits end after 300, 400 and 500 ms, and the next would end at 600.
  expect(press(550)).toBe("start 0 5,hold 0 5,hold 1 5,hold 2 5");
  expect(press(350, leave)).toBe("start 0 5,hold 0 5");
  expect(press(350, up, 2)).toBe("");
  down!.fire(mouse());
  // Unsubscribing during a press must also clear its pending timer.
  end();
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});
