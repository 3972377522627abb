import { observer } from "@zorvy/signals/react";
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from "react";
import { ToolbarContext } from "../focus/ToolbarContext.ts";
import { keepFocusInside } from "../layers/focusRegion.ts";

interface MenuPanelProps {
  render(close: () => void): ReactNode;
  close(): void;
  /** Whether the keyboard has entered the panel. The pointer opens it without moving the focus. */
  isEntered: boolean;
}

/** The panel that a row opens instead of a submenu. */
export const MenuPanel = observer(({ render, close, isEntered }: MenuPanelProps) => {
  const panel = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    return isEntered ? keepFocusInside(panel.current!) : undefined;
  }, [isEntered]);
  return (
    <div ref={panel} role="none" onKeyDown={keepKeys}>
      <ToolbarContext value={false}>{render(close)}</ToolbarContext>
    </div>
  );
});

/** Keeps keys inside the panel, except for an unused left arrow, which returns to the menu. */
function keepKeys(event: KeyboardEvent): void {
  const leadsBack = event.key === "ArrowLeft" && !event.defaultPrevented && !(event.target instanceof HTMLInputElement);
  if (!leadsBack) event.stopPropagation();
}
