import { observer } from "@zorvy/signals/react";
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from "react";
import { ToolbarContext } from "../focus/ToolbarContext.ts";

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
    if (!isEntered || enter(panel.current!)) return undefined;
    // Its controls are still being loaded.
    const arrival = new MutationObserver(() => enter(panel.current!) && arrival.disconnect());
    arrival.observe(panel.current!, { childList: true, subtree: true });
    return () => arrival.disconnect();
  }, [isEntered]);
  return (
    <div ref={panel} role="none" onKeyDown={keepKeys}>
      <ToolbarContext value={false}>{render(close)}</ToolbarContext>
    </div>
  );
});

function enter(panel: HTMLElement): boolean {
  const stop = ":is(button, input, [tabindex]):not(:disabled, [tabindex='-1'])";
  const control = panel.querySelector<HTMLElement>(stop);
  control?.focus({ preventScroll: true });
  return control !== null;
}

/** The keys in a panel are its own, but for a left arrow that it had no use for: that leads back to the menu. */
function keepKeys(event: KeyboardEvent): void {
  const leadsBack = event.key === "ArrowLeft" && !event.defaultPrevented && !(event.target instanceof HTMLInputElement);
  if (!leadsBack) event.stopPropagation();
}
