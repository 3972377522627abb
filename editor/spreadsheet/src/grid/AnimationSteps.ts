import { pageLifecycleStore } from "@zorvy/editor-shared";
import { autorun, collectUnsubscribe, observable } from "@zorvy/signals";

/**
 * Counts the steps of an animation on the sheet. Pauses in a hidden window, and for users who prefer reduced motion.
 * Must be created in the `init` of a service, and ends with it.
 */
export class AnimationSteps {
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
