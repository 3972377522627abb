import { startTimer } from "@zorvy/utils";
import { useState } from "react";

/** The duration of a panel's closing animation, in milliseconds. */
const CLOSE_DELAY = 300;

/**
 * Returns whether a panel is visible, and a function that closes it with an animation. If `isActive` is `undefined`,
 * the panel is visible until then.
 */
export function useVisibility(isActive: boolean | undefined): [isVisible: boolean, leave: (close: () => void) => void] {
  const [isOpen, setOpen] = useState(true);
  const leave = (close: () => void) => {
    if (isActive !== undefined) return close();
    setOpen(false);
    startTimer(close, CLOSE_DELAY);
  };
  return [isActive ?? isOpen, leave];
}
