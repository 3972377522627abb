import { startTimer } from "@zorvy/utils";
import { useState } from "react";

/** How long a panel may take to move away before it is closed, in milliseconds. */
const CLOSE_DELAY = 300;

/** Whether a panel is seen, and what lets it leave. One that nobody shows or hides is there until then. */
export function useVisibility(isActive: boolean | undefined): [isVisible: boolean, leave: (close: () => void) => void] {
  const [isOpen, setOpen] = useState(true);
  const leave = (close: () => void) => {
    if (isActive !== undefined) return close();
    setOpen(false);
    startTimer(close, CLOSE_DELAY);
  };
  return [isActive ?? isOpen, leave];
}
