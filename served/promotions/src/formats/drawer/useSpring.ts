import { useEffect, useRef, useState } from "react";

export interface SpringOptions {
  readonly tension?: number;
  readonly friction?: number;
  /** There is no spring: the number is the other one. */
  readonly disabled?: boolean | undefined;
  /** Where it begins. */
  readonly start?: number;
}

/**
 * In seconds. The spring is worked out in steps so small that it neither shakes nor flies away, however seldom frames
 * come.
 */
const STEP = 0.001;
/** Behind a page that slept, the spring goes on where it was. */
const LONGEST_FRAME = 0.064;

/** Returns a number that follows this one as if on a spring, but never goes past it. */
export function useSpring(goal: number, options: SpringOptions = {}): number {
  const { tension = 230, friction = 24, disabled = false, start = 0 } = options;
  const [value, setValue] = useState(start);
  const motion = useRef({ value: start, speed: 0 });
  useEffect(() => {
    const moved = motion.current;
    let frame = 0;
    const settle = () => {
      Object.assign(moved, { value: goal, speed: 0 });
      setValue(goal);
    };
    if (moved.value === goal) return;
    if (disabled || matchMedia("(prefers-reduced-motion: reduce)").matches) return settle();
    const side = Math.sign(goal - moved.value);
    const move = (before: number) => (now: number) => {
      for (let rest = Math.min((now - before) / 1000, LONGEST_FRAME); rest > 0; rest -= STEP) {
        moved.speed += (tension * (goal - moved.value) - friction * moved.speed) * STEP;
        moved.value += moved.speed * STEP;
      }
      if (side * (goal - moved.value) < 0.001) return settle();
      setValue(moved.value);
      frame = requestAnimationFrame(move(now));
    };
    frame = requestAnimationFrame(move(performance.now()));
    return () => cancelAnimationFrame(frame);
  }, [goal, tension, friction, disabled]);
  return value;
}
