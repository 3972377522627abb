/*
 * Leaves fading marks on the page where the pointer has been. The plugin creates one
 * `PointerTrack`, whose observable options are persisted, edited in the settings and read again
 * for each new mark. The plugin's abort signal ends the tracking.
 */
import { Select, Switch } from "@zorvy/design-system";
import { observable } from "@zorvy/signals";
import { definePlugin } from "../../host/Plugin.ts";
import { pointDistance } from "../../viewport/pointDistance.ts";
import "./trackPointerPlugin.css";

const FADING_MS = 1500;
/**
 * The minimum distance between marks in pixels. Closer marks would overlap, and the direction of an arrow would be
 * random.
 */
const STEP = 4;

type TrackType = "point" | "arrow";

/**
 * Marks live in a layer of their own under `body`, so removing that one element clears the whole
 * trail.
 */
class PointerTrack {
  @observable.ref accessor withPosition = false;
  @observable.ref accessor trackType: TrackType = "point";
  readonly #layer = document.createElement("div");
  #last: { x: number; y: number } | undefined;

  start(signal: AbortSignal): void {
    this.#layer.className = "zrv-devtools-track";
    document.body.append(this.#layer);
    // Capturing on `window` lets the track see moves before handlers deeper in the page can stop
    // them. The signal removes this listener, and the next line removes the layer.
    window.addEventListener("pointermove", (event) => this.#mark(event), { capture: true, passive: true, signal });
    signal.addEventListener("abort", () => this.#layer.remove());
  }

  #mark({ clientX: x, clientY: y }: PointerEvent): void {
    const from = this.#last ?? { x, y };
    // A skipped move leaves `#last` as it is, so slow movement adds up: 3 px to the right draws
    // nothing, and 2 px more make 5 and draw a mark.
    if (this.#last && pointDistance(from.x, from.y, x, y) < STEP) return;
    this.#last = { x, y };
    const mark = document.createElement("i");
    mark.dataset.type = this.trackType;
    if (this.withPosition) mark.dataset.position = `${Math.round(x)}, ${Math.round(y)}`;
    // The angle points from the previous mark to this one, clockwise because y grows downwards:
    // straight down gives about 1.57rad. The first mark has no predecessor and gets 0.
    mark.style.cssText = `left: ${x}px; top: ${y}px; color: ${randomColor()}; --angle: ${Math.atan2(y - from.y, x - from.x)}rad`;
    this.#layer.append(mark);
    // Without the removal, invisible marks would pile up in the layer.
    mark.animate({ opacity: [1, 0] }, { duration: FADING_MS, easing: "ease-in" }).onfinish = () => mark.remove();
  }
}

/** Draws a trail behind the pointer, for recordings and screenshots. */
export const trackPointerPlugin = definePlugin({
  id: "quarvel.trackPointer",
  enablePolicy: "off",
  meta: { title: "Track Pointer", description: "Цветной след за указателем.", order: 100 },
  init({ signal, persist, addSettings }) {
    const track = new PointerTrack();
    persist(track, "withPosition");
    persist(track, "trackType");
    track.start(signal);
    addSettings(() => (
      <>
        <Switch
          label="Show position"
          isSelected={track.withPosition}
          onChange={(isOn) => (track.withPosition = isOn)}
        />
        <Select<TrackType>
          label="Tracker type"
          items={[
            { itemKey: "point", label: "Point" },
            { itemKey: "arrow", label: "Arrow" },
          ]}
          selectedKey={track.trackType}
          onChange={(type) => (track.trackType = type)}
        />
      </>
    ));
  },
});

function randomColor(): string {
  const channel = () => Math.floor(Math.random() * 255);
  return `rgb(${channel()}, ${channel()}, ${channel()})`;
}
