import { event, Initable, service } from "@zorvy/signals";
import { ensureCopyAllowed } from "./ensureCopyAllowed.ts";
import type { ClipboardContent, CopiedForms } from "./LastCopy.ts";

/** Content that was dropped outside its window, with the time and the position on the screen. */
interface Carried {
  readonly content: ClipboardContent;
  readonly x: number;
  readonly y: number;
  readonly time: number;
}

/**
 * In milliseconds: how late the pointer event after a drop may arrive. When the button is released, the system
 * immediately sends one to the window under the pointer, which proves that no other window covers it.
 */
const MAX_DELAY_MS = 1000;
/** In pixels: how far the pointer may move between the two events. */
const REACH = 5;

/** Transfers content that is dragged from one window of this application to another. */
export class CrossWindowDrag extends Initable {
  readonly arrived = event<{ readonly content: ClipboardContent; readonly place: MouseEvent }>();
  #channel: BroadcastChannel | undefined;
  #carried: Carried | undefined;
  #pointer: MouseEvent | undefined;

  override init(): void {
    super.init();
    const [channel, listening] = [new BroadcastChannel("dragged-content"), new AbortController()];
    this.onDestroy(() => {
      channel.close();
      listening.abort();
    });
    this.#channel = channel;
    const { signal } = listening;
    channel.addEventListener("message", ({ data }) => this.#take((this.#carried = data)), { signal });
    const follow = (event: MouseEvent) => {
      this.#pointer = event;
      if (this.#carried) this.#take(this.#carried);
    };
    window.addEventListener("mousemove", follow, { capture: true, signal });
  }

  /** Sends content that was dropped outside the window to the other windows. It also stays here. */
  async sendDropped(release: MouseEvent, { plainText, html, lmScrivo }: CopiedForms): Promise<void> {
    if (!ensureCopyAllowed()) return;
    const { screenX: x, screenY: y } = release;
    const content: ClipboardContent = { plainText, html: await html, lmScrivo: await lmScrivo };
    this.#channel?.postMessage({ content, x, y, time: timeOf(release) } satisfies Carried);
  }

  #take({ content, x, y, time }: Carried): void {
    const place = this.#pointer;
    if (!place || place.buttons) return;
    const wait = timeOf(place) - time;
    if (wait < 0) return;
    this.#carried = undefined;
    if (wait < MAX_DELAY_MS && Math.hypot(place.screenX - x, place.screenY - y) < REACH)
      this.arrived.fire({ content, place });
  }
}

export const crossWindowDrag = service(CrossWindowDrag);

/** Returns the time of an event on a clock that all windows share. */
function timeOf({ timeStamp }: Event): number {
  return performance.timeOrigin + timeStamp;
}

/** Whether the pointer is outside the window during a drag. */
export function isOutsideWindow({ clientX, clientY }: MouseEvent): boolean {
  return clientX < 0 || clientY < 0 || clientX >= window.innerWidth || clientY >= window.innerHeight;
}
