import { useEffect, useRef, useState } from "react";

export interface SpringOptions {
  readonly tension?: number;
  readonly friction?: number;
  /** Whether to skip the animation. */
  readonly disabled?: boolean | undefined;
  /** The initial value. */
  readonly start?: number;
}

/** In seconds. The steps are small enough that the simulation is stable whatever the frame rate is. */
const STEP = 0.001;
/** In seconds. After a longer pause, for example in a hidden tab, the animation continues where it stopped. */
const MAX_FRAME = 0.064;

/** Returns an animated value that approaches `goal` like a spring, but never exceeds it. */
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
      for (let rest = Math.min((now - before) / 1000, MAX_FRAME); rest > 0; rest -= STEP) {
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
