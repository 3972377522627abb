import { focusRegion } from "@zorvy/design-system/core";
import type { Action } from "../actions/Action.ts";
import type { Feature } from "../Feature.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { contextMenuStore } from "./ContextMenuStore.ts";
import { frameStore } from "./FrameStore.ts";
import { runBeforeInput } from "./openDialog.ts";

/**
 * The regions of a window in the order in which F6 visits them. An element becomes a region by its `data-region`
 * attribute.
 */
export enum Region {
  Header = 10,
  Toolbar = 20,
  Banners = 25,
  LeftPane = 30,
  Document = 40,
  /** The controls on a page for the part that is being edited. */
  PageBar = 42,
  Onboarding = 45,
  Sidebar = 50,
  Promotion = 55,
  StatusBar = 60,
  Toasts = 70,
}

const orderOf = (region: HTMLElement) => Number(region.dataset.region);

/** Moves the focus to the next region with a focusable element, or with -1 to the previous one. */
function walkRegions(step: 1 | -1): void {
  const regions = [...document.querySelectorAll<HTMLElement>("[data-region]")].sort((a, b) => orderOf(a) - orderOf(b));
  const focused = document.activeElement?.closest<HTMLElement>("[data-region]");
  const start = regions.findIndex((region) => orderOf(region) === (focused ? orderOf(focused) : Region.Document));
  for (let count = 1; count <= regions.length; count++) {
    if (enter(regions.at((start + step * count) % regions.length)!)) return;
  }
}

function enter(region: HTMLElement): boolean {
  if (orderOf(region) === Region.Document) {
    documentFocus.enter();
    return true;
  }
  return focusRegion(region);
}

/**
 * Returns a function that moves the focus to a part of the frame, and loads that first if necessary. Keys that follow
 * are held back until then.
 */
function whenShown(go: () => unknown): () => unknown {
  return () => (frameStore.isShown ? go() : runBeforeInput(undefined, go));
}

const actions: Action[] = [
  { name: "nextRegion", keys: ["F6"], worksAnywhere: true, run: whenShown(() => walkRegions(1)) },
  { name: "previousRegion", keys: ["Shift+F6"], worksAnywhere: true, run: whenShown(() => walkRegions(-1)) },
  {
    name: "focusMenuBar",
    keys: ["F10"],
    worksAnywhere: true,
    run: whenShown(() => document.querySelector<HTMLElement>("[role=menubar] button")?.focus()),
  },
  {
    name: "openContextMenu",
    keys: ["Shift+F10", "ContextMenu"],
    run: whenShown(() => contextMenuStore.open(documentFocus.anchor)),
  },
];

/** The shortcuts that move the focus between the regions of the window. */
export const regionNavigation: Feature = { actions };
