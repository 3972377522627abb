import { SpringValue } from "@react-spring/web";
import { useEffect, useState } from "react";

/** Returns a number that begins at 0 and follows this one as if on a spring, but never goes past it. */
export function useSpring(goal: number): number {
  const [value, setValue] = useState(0);
  const [spring] = useState(() => new SpringValue(0, { config: { tension: 230, friction: 24, clamp: true } }));
  useEffect(() => {
    void spring.start(goal, {
      immediate: matchMedia("(prefers-reduced-motion: reduce)").matches,
      onChange: ({ value }) => setValue(value),
    });
  }, [spring, goal]);
  useEffect(() => () => void spring.stop(), [spring]);
  return value;
}
