import { event, Initable, service } from "@zorvy/signals";
import type { ClipboardContent, CopiedForms } from "./LastCopy.ts";
import { mayCopy } from "./mayCopy.ts";

/** What was let go outside its window, and where and when on the screen. */
interface Carried {
  readonly content: ClipboardContent;
  readonly x: number;
  readonly y: number;
  readonly time: number;
}

/**
 * The system tells a window right away that the pointer is over it once the button is up, and so it knows that nothing
 * covers it there.
 */
const PATIENCE_MS = 1000;
/** A hand isn't quite still, in pixels. */
const REACH = 5;

/** Brings what is dragged out of a window of this application into the one that it is dropped on. */
export class DragBetweenWindows extends Initable {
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

  /** Hands over what was let go outside the window. It stays here, too. */
  async carry(release: MouseEvent, { plainText, html, lmScrivo }: CopiedForms): Promise<void> {
    if (!mayCopy()) return;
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
    if (wait < PATIENCE_MS && Math.hypot(place.screenX - x, place.screenY - y) < REACH)
      this.arrived.fire({ content, place });
  }
}

export const dragBetweenWindows = service(DragBetweenWindows);

/** In the same count for all windows. */
function timeOf({ timeStamp }: Event): number {
  return performance.timeOrigin + timeStamp;
}

/** Whether the pointer has left the window, with a button held. */
export function isOutsideWindow({ clientX, clientY }: MouseEvent): boolean {
  return clientX < 0 || clientY < 0 || clientX >= window.innerWidth || clientY >= window.innerHeight;
}
