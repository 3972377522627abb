import { pageLifecycleStore } from "@zorvy/editor-shared";
import { autorun, collectUnsubscribe, observable } from "@zorvy/signals";

/**
 * Counts the steps of something that moves on the sheet. It rests in a window that nobody sees, and for users who want
 * less motion. It ends with the service that makes it in its `init`.
 */
export class Motion {
  @observable.ref accessor steps = 0;

  constructor(isMoving: () => boolean, stepMs: number) {
    let timer: ReturnType<typeof setInterval> | undefined;
    const stop = () => clearInterval(timer);
    const follow = autorun(() => {
      stop();
      if (!isMoving() || pageLifecycleStore.isPageInactive || matchMedia("(prefers-reduced-motion: reduce)").matches)
        return;
      timer = setInterval(() => this.steps++, stepMs);
    });
    collectUnsubscribe(follow);
    collectUnsubscribe(stop);
  }
}
