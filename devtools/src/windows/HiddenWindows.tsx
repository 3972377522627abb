/*
 * Shows a handle for each window hidden behind one edge. A click reveals the window at once, and
 * resting the pointer on the handle does so after a delay. Both go through `activate`, which hides
 * the other open windows docked there.
 */
import { observer } from "@zorvy/signals/react";
import { startTimer } from "@zorvy/utils";
import { useEffect, useRef } from "react";
import type { Edge, WindowSpec } from "../host/Plugin.ts";
import { floatingWindows } from "./FloatingWindows.ts";
import "./edges.css";

/**
 * Leaving the handle sooner stops the timer, so merely passing over it reveals nothing.
 */
const REVEALING_DELAY = 250;

/** The buttons that show the windows hidden behind an edge. */
export function HiddenWindows({ edge, windows }: { edge: Edge; windows: readonly WindowSpec[] }) {
  return (
    <div className="zrv-devtools-handles" data-edge={edge}>
      {windows.map((spec) => (
        <Handle key={spec.id} spec={spec} />
      ))}
    </div>
  );
}

const Handle = observer(({ spec: { id, title, icon } }: { spec: WindowSpec }) => {
  const cancel = useRef(() => {});
  // A click can remove the handle while the timer from entering it still runs; without this, the
  // window would be activated a second time.
  useEffect(() => () => cancel.current(), []);
  // The state has to exist: the overlay passes only specs for which it has found one.
  const reveal = () => floatingWindows.activate(floatingWindows.get(id)!);
  return (
    <button
      type="button"
      className="zrv-devtools-edge-button"
      aria-label={`Show window: ${title}`}
      onClick={reveal}
      onPointerEnter={() => (cancel.current = startTimer(reveal, REVEALING_DELAY))}
      onPointerLeave={() => cancel.current()}
    >
      {icon}
      <span className="tessel-line">{title}</span>
    </button>
  );
});
