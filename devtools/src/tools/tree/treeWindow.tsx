/*
 * Registers one window with a single tab and connects its parts through two objects made in
 * `init`: a store and a highlight. The tab's component receives both, the overlay layers hold the
 * same highlight, and the provided API exposes the same store, narrowed to two members.
 */
import { overlayLayers } from "@zorvy/core";
import { ListTree } from "lucide-react";
import { lazy } from "react";
import { definePlugin } from "../../host/Plugin.ts";
import { DocumentTreeStore } from "./DocumentTreeStore.ts";
import { NodeHighlight } from "./NodeHighlight.ts";

/**
 * `lazy` expects a default export, so the named one is wrapped. The module is loaded at the first
 * render; until it arrives the component suspends, so a Suspense boundary has to be above it.
 */
const DocumentTree = lazy(async () => ({ default: (await import("./DocumentTree.tsx")).DocumentTree }));
const WINDOW = "quarvel.documentTree";

interface DocumentTreeApi {
  windowId: string;
  controller: Pick<DocumentTreeStore, "selected" | "navigateTo">;
}

/** Adds a window that shows the document's model and searches it. */
export const treeWindow = definePlugin<DocumentTreeApi>({
  id: "quarvel.documentTree",
  meta: { title: "Document Tree", description: "Модель документа: узлы, их свойства и поиск.", order: 60 },
  init({ provide, addWindow, addTab, un }) {
    const tree = new DocumentTreeStore();
    const highlight = new NodeHighlight();
    provide({ windowId: WINDOW, controller: tree });
    un(overlayLayers.add(highlight));
    addWindow({
      id: WINDOW,
      title: "Document Tree",
      icon: <ListTree />,
      order: 10,
      config: {
        defaultSize: { width: 880, height: 480 },
        defaultPlacement: "bottom-right",
        minWidth: 480,
        minHeight: 240,
      },
    });
    addTab({
      window: WINDOW,
      id: "quarvel.documentTree.view",
      title: "Document Tree",
      order: 10,
      render: () => <DocumentTree tree={tree} highlight={highlight} />,
    });
  },
});
