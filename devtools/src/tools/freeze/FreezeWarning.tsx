import { IconButton } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useEffect, useRef } from "react";
import { freezeStore, MIN_FREEZE_MS } from "./FreezeStore.ts";
import "./FreezeWarning.css";

const REWIND_EVERY_MS = 100;

/** Shows a warning during a freeze, and its duration afterwards. */
export const FreezeWarning = observer(() => {
  const pending = useRef<HTMLDivElement>(null);
  useEffect(() => freezeStore.observeFreezes(), []);
  useEffect(() => revealWhileStuck(pending.current!), []);
  const freeze = freezeStore.shownFreeze;
  return (
    <div className="zrv-devtools-freeze" data-testid="freeze-warning">
      {freeze && (
        <div onPointerDown={(event) => event.stopPropagation()}>
          Freeze finished: {freeze.durationMs} ms
          <IconButton icon="close" size="sm" label="Close freeze warning" onClick={() => freezeStore.dismissFreeze()} />
        </div>
      )}
      <div ref={pending} aria-hidden>
        Freeze detected
      </div>
    </div>
  );
});

/**
 * No script runs during a freeze, but the browser continues animations. So an animation that would show the element is
 * rewound again and again while scripts run. Returns a function that stops it.
 */
function revealWhileStuck(element: HTMLElement): () => void {
  const reveal = element.animate({ opacity: [0, 1] }, { delay: MIN_FREEZE_MS, duration: 1, fill: "both" });
  const rewind = () => {
    reveal.currentTime = 0;
  };
  const timer = setInterval(rewind, REWIND_EVERY_MS);
  // Browsers slow down the timers of hidden pages.
  const follow = () => {
    element.hidden = document.hidden;
    rewind();
  };
  document.addEventListener("visibilitychange", follow);
  return () => {
    clearInterval(timer);
    document.removeEventListener("visibilitychange", follow);
    reveal.cancel();
  };
}
