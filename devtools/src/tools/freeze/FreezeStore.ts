import { Destroyable, observable, service } from "@zorvy/signals";

/** Shorter ones don't show while they last. */
export const SHORTEST_FREEZE_MS = 200;

interface Freeze {
  /** Counts from the page's beginning. */
  readonly atMs: number;
  readonly durationMs: number;
}

/** Knows how long the page was last stuck. */
export class FreezeStore extends Destroyable {
  @observable.ref accessor lastFreeze: Freeze | undefined;
  @observable.ref accessor dismissedFreezeAtMs: number | undefined;

  /** Until the user dismisses it. */
  get shownFreeze(): Freeze | undefined {
    return this.lastFreeze?.atMs === this.dismissedFreezeAtMs ? undefined : this.lastFreeze;
  }

  dismissFreeze(): void {
    this.dismissedFreezeAtMs = this.lastFreeze?.atMs;
  }

  /** Watches while a warning is on the screen. Returns what ends that. */
  attachWarning(): () => void {
    const observer = new PerformanceObserver((list) => {
      const freeze = list.getEntries().findLast(({ duration }) => duration >= SHORTEST_FREEZE_MS);
      if (freeze) this.lastFreeze = { atMs: freeze.startTime, durationMs: Math.round(freeze.duration) };
    });
    observer.observe({ type: "longtask" });
    return () => observer.disconnect();
  }
}

export const freezeStore = service(FreezeStore);
