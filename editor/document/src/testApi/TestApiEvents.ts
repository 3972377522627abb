/*
 * Collects events from the pointer, the model, the renderer, the viewport and the keyboard, and
 * posts them to the window. Nothing is subscribed until `follow` is called. All events then pass
 * through `send`, which queues them until the next animation frame and keeps their order.
 */
import { viewport } from "@zorvy/graphics";
import { Initable, reaction, service } from "@zorvy/signals";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import type { HitTarget } from "../selection/pointer/HitTarget.ts";
import { pointerInput } from "../selection/pointer/PointerInput.ts";
import { editorTextInput } from "../typing/EditorTextInput.ts";
import { documentView } from "../view/DocumentView.ts";
import { addedAndDeletedIn } from "./NodeLookupService.ts";

/** Notifies a test of events on the pages by messages to the window. They are sent together, once per frame. */
export class TestApiEvents extends Initable {
  isEnabled = false;
  readonly #cache: object[] = [];
  #renders = 0;

  /** Starts sending events. Not enabled by default, because it slows down each key. */
  follow(): void {
    // The check keeps a second call from subscribing twice, which would double each event.
    if (!this.isEnabled) this.runInDestroyScope(() => this.#subscribe());
    this.isEnabled = true;
  }

  #subscribe(): void {
    pointerInput.onPress((hit) => this.#sendHitsEvent(hit));
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#sendChange(change));
    documentView.pages!.afterRender(() => {
      this.sendMark("canvasUpdated");
      this.send("canvas-updated", { counter: ++this.#renders });
    });
    reaction(
      () => ({ scroll: { x: viewport.viewport.x, y: viewport.viewport.y }, zoom: viewport.zoom.value }),
      (view) => this.send("scroll-or-zoom-updated", view),
    );
    // Marks just the keys that go to the text input of the editor. Listening in the capture phase
    // gets the time before handlers further down the tree run.
    const markKey = ({ target }: Event) => target === editorTextInput.element && this.sendMark("keypress");
    for (const type of ["keydown", "compositionend"]) {
      window.addEventListener(type, markKey, true);
      this.onDestroy(() => window.removeEventListener(type, markKey, true));
    }
  }

  send(event: string, payload: unknown): void {
    // `push` returns the new length, so the first event in an empty queue requests the frame and
    // later ones join it. `splice(0)` empties the queue, so the next event requests a frame again.
    if (this.#cache.push({ event, payload }) === 1) requestAnimationFrame(() => this.#cache.splice(0).forEach(post));
  }

  sendMark(type: string): void {
    this.send("mark", { type, time: performance.timeOrigin + performance.now() });
  }

  #sendHitsEvent({ originalEvent: { type, x, y, button, detail }, modelNode }: HitTarget): void {
    const node = modelNode && { id: modelNode._id, typeName: modelNode._typeName };
    this.send("hits-event", { type, event: { x, y, button, detail }, node });
  }

  /**
   * Additions and deletions are sent when there are some, but "model-updated" follows every
   * change.
   */
  #sendChange({ command: { bundle } }: CommittedChange): void {
    const { nodes, ids } = addedAndDeletedIn(bundle);
    if (nodes.length) this.send("nodes-added", { nodes });
    if (ids.length) this.send("nodes-removed", { ids });
    this.send("model-updated", { bundle });
  }
}

export const testApiEvents = service(TestApiEvents);

/**
 * These messages have no `id`, so `TestApiSwitch`, which listens on the same window, doesn't take
 * them for requests.
 */
function post(message: object): void {
  window.postMessage(message, location.origin);
}
