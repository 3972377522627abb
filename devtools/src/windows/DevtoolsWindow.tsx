/*
 * Draws one tool window: a header that starts a move, the tabs, and the grips that start a resize.
 * Position, stacking and visibility live in the `WindowState`; handlers here change it, and the
 * observer renders the result. For a drag, the panel element and the native press event are handed
 * to `moveWindow` or `resizeWindow`. A hook hides a docked, unpinned window after the pointer has
 * left it.
 */
import { Button, IconButton, layerStack, Tooltip } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { startTimer } from "@zorvy/utils";
import { Pin, PinOff } from "lucide-react";
import { type PointerEvent, useEffect, useRef } from "react";
import type { DockSide, WindowSpec } from "../host/Plugin.ts";
import { floatingWindows } from "./FloatingWindows.ts";
import type { ResizeGrip } from "./geometry.ts";
import { moveWindow, resizeWindow } from "./moveWindow.ts";
import type { WindowState } from "./WindowState.ts";
import { WindowTabs } from "./WindowTabs.tsx";

/** A docked window can be resized only at its inner edge. */
const GRIPS: Record<DockSide, readonly ResizeGrip[]> = {
  float: ["n", "e", "s", "w", "ne", "nw", "se", "sw"],
  left: ["e"],
  right: ["w"],
  top: ["s"],
  bottom: ["n"],
};
/**
 * Also the interval at which hiding is tried again while something prevents it.
 */
const HIDING_DELAY = 600;

/**
 * Hiding makes the section inert but doesn't unmount it, so the state of its content survives. A
 * press is handled in the capture phase, so the window comes to the front even if a child stops
 * the event.
 */
export const DevtoolsWindow = observer(({ spec, state }: { spec: WindowSpec; state: WindowState }) => {
  const { id, title, icon } = spec;
  const { dockSide, isDocked, isPinned, isHidden } = state;
  const panel = useRef<HTMLElement>(null);
  const hiding = useHiding(state);

  const press = (event: PointerEvent) => {
    // Only the main button drags, and a press on a button in the header has to stay a plain click.
    if (event.button === 0 && !(event.target as Element).closest("button")) {
      moveWindow(state, panel.current!, event.nativeEvent);
    }
  };

  return (
    <section
      ref={panel}
      className="zrv-devtools-window"
      aria-label={title}
      // Focusable, so that after a click on its text the next keys don't edit the document.
      tabIndex={-1}
      inert={isHidden}
      data-floating-window={id}
      data-dock={dockSide}
      data-held={state.isHeld}
      data-hidden={isHidden}
      data-top={floatingWindows.top === state}
      style={{ ...state.style, zIndex: 5500 + state.order }}
      onPointerDownCapture={() => floatingWindows.bringToFront(state)}
      {...hiding}
    >
      <header onPointerDown={press}>
        {icon}
        <h2 className="tessel-line">{title}</h2>
        {spec.renderHeaderExtras?.()}
        {isDocked && (
          <Tooltip content={isPinned ? "Unpin (enable auto-hide)" : "Pin (disable auto-hide)"}>
            <Button
              view="flat"
              size="sm"
              className="tessel-icon-button"
              isPressed={isPinned}
              aria-label={isPinned ? "Unpin (enable auto-hide)" : "Pin (disable auto-hide)"}
              onClick={() => (state.isPinned = !isPinned)}
            >
              {isPinned ? <PinOff /> : <Pin />}
            </Button>
          </Tooltip>
        )}
        <IconButton icon="close" size="sm" label="Close" onClick={() => (state.isOpen = false)} />
      </header>
      <div className="zrv-devtools-body">
        <WindowTabs windowId={id} title={title} />
      </div>
      {GRIPS[dockSide].map((grip) => (
        <div
          key={grip}
          className="zrv-devtools-grip"
          data-grip={grip}
          onPointerDown={(event) => resizeWindow(state, grip, panel.current!, event.nativeEvent)}
        />
      ))}
    </section>
  );
});

/** Hides a docked window behind its edge some time after the pointer has left it. */
function useHiding(state: WindowState) {
  // Holds the function that stops the latest timer. The empty one lets it be called before there
  // is a timer.
  const cancel = useRef(() => {});
  // The ref is read at unmount and not earlier, as the timer may have been replaced many times
  // since the mount.
  useEffect(() => () => cancel.current(), []);
  const hideLater = () => {
    cancel.current();
    cancel.current = startTimer(() => {
      // The state is checked when the timer fires, so pinning or undocking the window during the
      // delay still keeps it visible.
      if (!state.isDocked || state.isPinned) return;
      // The open layer may be a menu of this window.
      if (state.isHeld || !layerStack.isEmpty) hideLater();
      else state.isHidden = true;
    }, HIDING_DELAY);
  };
  // Coming back after 400 of the 600 keeps the window open. Entering only stops the timer; it
  // doesn't reveal a window that is already hidden.
  return { onPointerEnter: () => cancel.current(), onPointerLeave: hideLater };
}
