import { SpringValue } from "@react-spring/web";
import { useEffect, useState } from "react";

export interface SpringOptions {
  readonly tension?: number;
  readonly friction?: number;
  /** There is no spring: the number is the other one. */
  readonly disabled?: boolean | undefined;
  /** Where it begins. */
  readonly start?: number;
}

/** Returns a number that follows this one as if on a spring, but never goes past it. */
export function useSpring(goal: number, options: SpringOptions = {}): number {
  const { tension = 230, friction = 24, disabled = false, start = 0 } = options;
  const [value, setValue] = useState(start);
  const [spring] = useState(() => new SpringValue(start));
  useEffect(() => {
    void spring.start(goal, {
      config: { tension, friction, clamp: true },
      immediate: disabled || matchMedia("(prefers-reduced-motion: reduce)").matches,
      onChange: ({ value }) => setValue(value),
    });
  }, [spring, goal, tension, friction, disabled]);
  useEffect(() => () => void spring.stop(), [spring]);
  return value;
}
