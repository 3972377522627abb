import { autorun, observable } from "@zorvy/signals";
import { definePlugin, type Plugin, type PluginId } from "../host/Plugin.ts";

interface Cell {
  get(): Element | undefined;
}

/**
 * The element that shows the document, and the one that scrolls it. Both are observable, as an editor may replace them.
 */
export interface ViewportApi {
  readonly element: Cell;
  readonly scrollElement: Cell;
}

export const VIEWPORT_PLUGIN_ID: PluginId<ViewportApi> = "devtools.viewport";

interface ViewportSource {
  element(): Element | undefined;
  /** The same as `element` by default. */
  scrollElement?(): Element | undefined;
}

/** Provides the document's element to plugins that draw over it or measure in it. */
export function viewportPlugin({ element, scrollElement = element }: ViewportSource): Plugin<ViewportApi> {
  return definePlugin<ViewportApi>({
    id: VIEWPORT_PLUGIN_ID,
    enablePolicy: "always",
    meta: {
      title: "Viewport",
      description: "Источник элемента вьюпорта для рисующих плагинов. Выключить нельзя — на нём держится графика.",
      order: 320,
    },
    init({ provide }) {
      const follow = (read: () => Element | undefined): Cell => {
        const cell = observable.box<Element | undefined>(undefined, { deep: false });
        autorun(() => cell.set(read()));
        return cell;
      };
      provide({ element: follow(element), scrollElement: follow(scrollElement) });
    },
  });
}
