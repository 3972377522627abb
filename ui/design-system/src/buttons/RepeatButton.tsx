import { event } from "@zorvy/signals";
import { type ComponentProps, useEffect, useEffectEvent, useRef } from "react";
import { pressAndHold } from "./pressAndHold.ts";

export interface RepeatButtonProps extends Omit<ComponentProps<"button">, "ref" | "type" | "onClick"> {
  /** Called when the button is pressed, and repeatedly while it is held. */
  onStep(): void;
}

/** A button for the pointer that repeats its action while it is held. */
export function RepeatButton({ onStep, disabled, ...button }: RepeatButtonProps) {
  const element = useRef<HTMLButtonElement>(null);
  const step = useEffectEvent(() => onStep());
  // A disabled button gets no event when the pointer is released.
  useEffect(() => {
    if (disabled) return;
    const { events, join } = pressAndHold();
    return join(events.map((name) => mouseEventOf(element.current!, name)))(() => step());
  }, [disabled]);
  return <button {...button} ref={element} type="button" disabled={disabled} />;
}

function mouseEventOf(element: HTMLElement, name: "mousedown" | "mouseup" | "mouseleave") {
  return event<MouseEvent>((listener) => {
    element.addEventListener(name, listener);
    return () => element.removeEventListener(name, listener);
  });
}
