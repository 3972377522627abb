import { observer } from "@zorvy/signals/react";
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from "react";
import { ToolbarContext } from "../focus/ToolbarContext.ts";
import { stayInPlace } from "../layers/enterPlace.ts";

interface MenuPanelProps {
  render(close: () => void): ReactNode;
  close(): void;
  /** The keyboard has gone into it. The pointer opens it without moving the focus. */
  isEntered: boolean;
}

/** What a row opens in place of a sub-menu. */
export const MenuPanel = observer(({ render, close, isEntered }: MenuPanelProps) => {
  const panel = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    return isEntered ? stayInPlace(panel.current!) : undefined;
  }, [isEntered]);
  return (
    <div ref={panel} role="none" onKeyDown={keepKeys}>
      <ToolbarContext value={false}>{render(close)}</ToolbarContext>
    </div>
  );
});

/** The keys in a panel are its own, but for a left arrow that it had no use for: that leads back to the menu. */
function keepKeys(event: KeyboardEvent): void {
  const leadsBack = event.key === "ArrowLeft" && !event.defaultPrevented && !(event.target instanceof HTMLInputElement);
  if (!leadsBack) event.stopPropagation();
}
