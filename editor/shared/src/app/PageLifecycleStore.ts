import { action, computed, devTraceStyled, EventEmitter, Initable, observable, service } from "@zorvy/signals";

/**
 * - "active": the user works in the window.
 * - "passive": the window is visible, but doesn't have the focus.
 * - "hidden": the window isn't visible.
 * - "frozen", "terminated": the browser has suspended or unloaded the window.
 */
export type PageState = "active" | "passive" | "hidden" | "frozen" | "terminated";

const SEEN: ReadonlySet<PageState> = new Set(["active", "passive"]);

/** Whether the window is visible, so that animations can pause while it isn't. */
export class PageLifecycleStore extends Initable {
  @observable.ref accessor state = getState();
  /** "activityChange" fires when the window becomes active or inactive. */
  readonly emitter = new EventEmitter<{
    change: [state: PageState, previous: PageState];
    activityChange: [isActive: boolean];
  }>();

  override init(): void {
    super.init();
    const ending = new AbortController();
    const options = { capture: true, signal: ending.signal };
    const update = () => this.#changeState(getState());
    for (const name of ["pageshow", "focus", "blur"]) window.addEventListener(name, update, options);
    for (const name of ["visibilitychange", "resume"]) document.addEventListener(name, update, options);
    const leave = ({ persisted }: PageTransitionEvent) => this.#changeState(persisted ? "frozen" : "terminated");
    window.addEventListener("pagehide", leave, options);
    document.addEventListener("freeze", () => this.#changeState("frozen"), options);
    this.onDestroy(() => ending.abort());
    this.onDestroy(() => this.emitter.clear());
  }

  @computed get isPageActive(): boolean {
    return SEEN.has(this.state);
  }

  get isPageInactive(): boolean {
    return !this.isPageActive;
  }

  @action #changeState(state: PageState): void {
    const previous = this.state;
    if (state === previous) return;
    this.state = state;
    devTraceStyled("PageLifecycleStore", "change state", previous, state);
    this.emitter.emit("change", state, previous);
    if (SEEN.has(state) !== SEEN.has(previous)) this.emitter.emit("activityChange", SEEN.has(state));
  }
}

function getState(): PageState {
  if (document.visibilityState === "hidden") return "hidden";
  return document.hasFocus() ? "active" : "passive";
}

export const pageLifecycleStore = service(PageLifecycleStore);
