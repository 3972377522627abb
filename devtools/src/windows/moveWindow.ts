import { runInAction } from "@zorvy/signals";
import type { Edge } from "../host/Plugin.ts";
import { floatingWindows } from "./FloatingWindows.ts";
import { dockingEdgeAt, MIN_VISIBLE_SIZE, type ResizeGrip, resizeRect } from "./geometry.ts";
import { trackDrag } from "./trackDrag.ts";
import type { WindowState } from "./WindowState.ts";

const EDGES: readonly Edge[] = ["left", "right", "top", "bottom"];
/** The distance in pixels after which a docked window is undocked. */
const UNDOCKING_DISTANCE = 24;

/** Moves a window with the pointer, and docks it near an edge of the page. */
export function moveWindow(state: WindowState, panel: HTMLElement, press: PointerEvent): void {
  const { left, top } = panel.getBoundingClientRect();
  const { floatRect } = state;
  // A wide docked window becomes narrower when it is undocked, but must stay under the pointer.
  const grabX = Math.min(press.clientX - left, floatRect.width - MIN_VISIBLE_SIZE);
  const grabY = Math.min(press.clientY - top, floatRect.height - MIN_VISIBLE_SIZE);
  const move = (dx: number, dy: number, { clientX: x, clientY: y }: PointerEvent) => {
    if (state.isDocked && Math.hypot(dx, dy) < UNDOCKING_DISTANCE) return;
    runInAction(() => {
      state.isHeld = true;
      state.dockSide = "float";
      state.floatRect = { ...floatRect, x: x - grabX, y: y - grabY };
      state.nextEdge = dockingEdgeAt(x, y, state.page(), state.config.allowedDockSides ?? EDGES);
    });
  };
  const letGo = () =>
    runInAction(() => {
      if (state.nextEdge) {
        state.dockSide = state.nextEdge;
        state.floatRect = floatRect;
      } else state.floatRect = state.rect;
      state.nextEdge = undefined;
      state.isHeld = false;
      floatingWindows.bringToFront(state);
    });
  trackDrag(press, move, letGo);
}

/** Resizes a window with the pointer. */
export function resizeWindow(state: WindowState, grip: ResizeGrip, panel: HTMLElement, press: PointerEvent): void {
  const { x, y, width, height } = panel.getBoundingClientRect();
  const { minWidth, minHeight } = state.config;
  state.isHeld = true;
  const pull = (dx: number, dy: number) =>
    runInAction(() => {
      const rect = resizeRect({ x, y, width, height }, grip, dx, dy, { width: minWidth, height: minHeight });
      if (!state.isDocked) state.floatRect = rect;
      else if (grip === "e" || grip === "w") state.dockWidth = Math.min(rect.width, state.page().width);
      else state.dockHeight = Math.min(rect.height, state.page().height);
    });
  trackDrag(press, pull, () => (state.isHeld = false));
}
