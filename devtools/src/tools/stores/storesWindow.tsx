/*
 * Registers a window and the single tab in it, which share one id. The inspector's module is
 * imported when the tab first renders, and mounting the component starts the recording.
 */
import { Microscope } from "lucide-react";
import { lazy } from "react";
import { definePlugin } from "../../host/Plugin.ts";

/**
 * `lazy` expects a default export, so the named one is wrapped in an object.
 */
const StoreInspector = lazy(async () => ({ default: (await import("./StoreInspector.tsx")).StoreInspector }));
const WINDOW = "devtools.stores";

/** Adds a window that shows stores and their changes. Changes are recorded only while it is open. */
export const storesWindow = definePlugin({
  id: "core.storeInspector",
  meta: { title: "Store Inspector", description: "Состояние сторов страницы и журнал его изменений.", order: 50 },
  init({ addWindow, addTab }) {
    addWindow({
      id: WINDOW,
      title: "Stores",
      icon: <Microscope />,
      order: 10,
      config: {
        defaultSize: { width: 620, height: 420 },
        defaultPlacement: "bottom-right",
        minWidth: 480,
        minHeight: 240,
      },
    });
    addTab({ window: WINDOW, id: WINDOW, title: "Stores", order: 0, render: () => <StoreInspector /> });
  },
});
