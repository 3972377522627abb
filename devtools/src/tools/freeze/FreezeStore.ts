import { Destroyable, observable, service } from "@zorvy/signals";

/** The minimum duration of a freeze that is reported. */
export const MIN_FREEZE_MS = 200;

interface Freeze {
  /** The time since the page was loaded. */
  readonly atMs: number;
  readonly durationMs: number;
}

/** Keeps the last freeze of the page. */
export class FreezeStore extends Destroyable {
  @observable.ref accessor lastFreeze: Freeze | undefined;
  @observable.ref accessor dismissedFreezeAtMs: number | undefined;

  /** The last freeze, unless the user has dismissed it. */
  get shownFreeze(): Freeze | undefined {
    return this.lastFreeze?.atMs === this.dismissedFreezeAtMs ? undefined : this.lastFreeze;
  }

  dismissFreeze(): void {
    this.dismissedFreezeAtMs = this.lastFreeze?.atMs;
  }

  /** Starts to observe freezes. Returns a function that stops it. */
  observeFreezes(): () => void {
    const observer = new PerformanceObserver((list) => {
      const freeze = list.getEntries().findLast(({ duration }) => duration >= MIN_FREEZE_MS);
      if (freeze) this.lastFreeze = { atMs: freeze.startTime, durationMs: Math.round(freeze.duration) };
    });
    observer.observe({ type: "longtask" });
    return () => observer.disconnect();
  }
}

export const freezeStore = service(FreezeStore);
