/*
 * Holds one `WindowState` for each window the host has listed, as a service shared by the
 * components. A reaction adds a state for each new spec and restores it from the preferences; a
 * second one for each state then writes its changes back. States aren't removed when a spec goes
 * away, so the window finds its position again if it returns. Windows are stacked by order
 * numbers, and raising one gives it the highest.
 */
import { action, compareStructural, computed, Initable, observable, reaction, service } from "@zorvy/signals";
import { devtools } from "../host/DevtoolsHost.ts";
import { devtoolsPreferences } from "../host/devtoolsPreferences.ts";
import type { WindowSpec } from "../host/Plugin.ts";
import type { Size } from "./geometry.ts";
import { WindowState } from "./WindowState.ts";

const pageSize = (): Size => ({ width: innerWidth, height: innerHeight });

/** The positions of the tool windows, including closed ones. They are kept across restarts. */
export class FloatingWindows extends Initable {
  @observable.struct accessor page = pageSize();
  readonly #states = observable.map<string, WindowState>([], { deep: false });

  override init(): void {
    super.init();
    const resize = () => (this.page = pageSize());
    addEventListener("resize", resize);
    this.onDestroy(() => removeEventListener("resize", resize));
    // The filter also reads `#states`, so specs that already have a state drop out and none is
    // added twice.
    reaction(
      () => devtools.windows().filter(({ id }) => !this.#states.has(id)),
      (specs) => specs.forEach((spec) => this.#add(spec)),
      { fireImmediately: true },
    );
  }

  get(id: string): WindowState | undefined {
    return this.#states.get(id);
  }

  /** The open window that is drawn over the others. */
  @computed get top(): WindowState | undefined {
    // `filter` has made a new array, so sorting it in place is harmless. With no open window the
    // result is undefined.
    const open = [...this.#states.values()].filter((state) => state.isOpen);
    return open.sort((first, second) => second.order - first.order)[0];
  }

  @action bringToFront(state: WindowState): void {
    // Closed windows count for the maximum too: with orders 0, 4 and 2, the raised window gets 5.
    // The top one keeps its number, so repeated presses don't increase it.
    if (this.top !== state) state.order = Math.max(...[...this.#states.values()].map(({ order }) => order)) + 1;
  }

  /** Shows a window above all others, and hides those docked to the same edge. */
  @action activate(state: WindowState): void {
    state.isOpen = true;
    state.isHidden = false;
    this.bringToFront(state);
    // A floating window hides nothing. A docked one also hides pinned windows at its edge, as a
    // pin only stops hiding by the timer.
    if (!state.isDocked) return;
    for (const other of this.#states.values()) {
      if (other !== state && other.isOpen && other.dockSide === state.dockSide) other.isHidden = true;
    }
  }

  /**
   * The page is passed as a function, so the computed styles of the state follow a resize.
   */
  @action #add({ id, config }: WindowSpec): void {
    const state = new WindowState(id, () => this.page, config);
    // Restoring comes before the reaction below, which therefore starts from the stored values and
    // not from the defaults.
    state.restore(devtoolsPreferences.get("windows", id));
    this.#states.set(id, state);
    this.runInDestroyScope(() =>
      reaction(
        // The position is stored after a drag has ended.
        () => (state.isHeld ? undefined : state.record),
        (record) => record && devtoolsPreferences.set(["windows", id], record),
        { name: "floatingWindowsPersist", delay: 300, equals: compareStructural },
      ),
    );
  }
}

export const floatingWindows = service(FloatingWindows);
