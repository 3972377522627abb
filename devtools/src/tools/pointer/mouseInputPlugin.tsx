import { type HitTarget, pointerInput } from "@zorvy/document-editor/diagnostics";
import { type Point, viewport } from "@zorvy/graphics";
import { observable } from "@zorvy/signals";
import { definePlugin } from "../../host/Plugin.ts";
import { VIEWPORT_PLUGIN_ID } from "../../viewport/viewportPlugin.ts";
import "./places.css";

/** Shows the pointer's position in all coordinate systems of the editor. */
export const mouseInputPlugin = definePlugin({
  id: "quarvel.mouseInput",
  enablePolicy: "off",
  meta: { title: "Mouse Input", description: "Положение указателя в пяти системах координат.", order: 90 },
  init: async ({ addSettings, usePlugin }) => {
    const hit = observable.box<HitTarget | undefined>(undefined, { deep: false });
    pointerInput.onHover((target) => target && hit.set(target));
    const { element } = await usePlugin(VIEWPORT_PLUGIN_ID);
    addSettings(() => {
      const target = hit.get();
      if (!target) return <p>Наведите указатель на страницы.</p>;
      return (
        <ul className="zrv-devtools-places">
          {Object.entries(placesOf(target, element.get())).map(([name, { x, y }]) => (
            <li key={name}>{`${name}X: ${Math.round(x)}, Y: ${Math.round(y)}]`}</li>
          ))}
        </ul>
      );
    });
  },
});

/**
 * Returns the position relative to the window, to the pane, to the pane's scrolled content, to the pages at zoom 1, and
 * to the current page.
 */
function placesOf(
  { originalEvent, scrollPaneXY, modelXY }: HitTarget,
  element: Element | undefined,
): Record<string, Point> {
  const { x, y } = originalEvent;
  const pane = element?.getBoundingClientRect() ?? { x: 0, y: 0 };
  const zoom = viewport.zoom.value;
  return {
    "Screen [": { x, y },
    "Hitbox [": { x: x - pane.x, y: y - pane.y },
    "ScrollPane: [": scrollPaneXY,
    "Model [": { x: scrollPaneXY.x / zoom, y: scrollPaneXY.y / zoom },
    "Mapper [": modelXY,
  };
}
