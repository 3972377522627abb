/*
 * Draws a thumb from the position, visible part and extent in `scrollStore`, and turns presses and
 * drags on the bar into calls of `scrollTo`. The component keeps no position of its own: a drag
 * changes the store, and the observer renders the thumb again from there.
 */
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { clamp } from "@zorvy/utils";
import type { PointerEvent } from "react";
import { type ScrollRange, scrollStore } from "../grid/ScrollStore.ts";
import "./ScrollBar.css";

const { t } = createMessages({
  scroll_x: { ru: "Прокрутка столбцов", en: "Scroll columns", tr: "Sütunları kaydır", kk: "Бағандарды айналдыру" },
  scroll_y: { ru: "Прокрутка строк", en: "Scroll rows", tr: "Satırları kaydır", kk: "Жолдарды айналдыру" },
});

const MIN_THUMB_LENGTH = 28;

export interface ScrollBarProps {
  axis: "x" | "y";
}

/** A scroll bar for the whole sheet, which is too large for a native one. */
export const ScrollBar = observer(({ axis }: ScrollBarProps) => {
  const { position, seen, extent } = axis === "x" ? scrollStore.columns : scrollStore.rows;
  // With 600 of 2000 pixels seen and a position of 700, the share is 700 / 1400 = 0.5. It is 0 if
  // everything fits, which also avoids dividing by zero.
  const share = extent > seen ? clamp(position / (extent - seen), 0, 1) : 0;
  const percent = (part: number) => `${part * 100}%`;
  const length = `max(${percent(Math.min(seen / extent, 1))}, ${MIN_THUMB_LENGTH}px)`;
  // Equals the share of the bar that the thumb leaves free, so the thumb touches the end at a
  // share of 1. In a bar of 600 pixels, a thumb of 180 starts at 300 - 90 = 210 for a share of
  // 0.5.
  const start = `calc(${percent(share)} - ${share} * ${length})`;
  return (
    <div
      className="zrv-scroll-bar"
      data-axis={axis}
      role="scrollbar"
      aria-label={t(axis === "x" ? "scroll_x" : "scroll_y")}
      aria-orientation={axis === "x" ? "horizontal" : "vertical"}
      aria-controls="sheet"
      aria-valuenow={Math.round(share * 100)}
      tabIndex={-1}
      onPointerDown={(event) => startDrag(event, axis)}
    >
      <div style={axis === "x" ? { left: start, width: length } : { top: start, height: length }} />
    </div>
  );
});

/** Moves the thumb with the pointer. A press outside the thumb scrolls by one screen. */
function startDrag(event: PointerEvent<HTMLElement>, axis: "x" | "y"): void {
  if (event.button !== 0) return;
  event.preventDefault();
  const bar = event.currentTarget;
  const thumb = bar.firstElementChild!.getBoundingClientRect();
  const [side, edge] = axis === "x" ? (["width", "left"] as const) : (["height", "top"] as const);
  const at = ({ clientX, clientY }: { clientX: number; clientY: number }) => (axis === "x" ? clientX : clientY);
  // How far the thumb can travel, which is less than the bar by the thumb's own length.
  const room = bar.getBoundingClientRect()[side] - thumb[side];
  // These values stay fixed during the drag. Otherwise the thumb would move away from the pointer when the bar extends.
  const { position, seen, extent }: ScrollRange = axis === "x" ? scrollStore.columns : scrollStore.rows;
  const pressedAt = at(event);
  // This case returns before any listener is added, so holding the button down doesn't start a
  // drag.
  if (pressedAt < thumb[edge] || pressedAt > thumb[edge] + thumb[side]) {
    scrollStore.scrollTo({ [axis]: position + (pressedAt < thumb[edge] ? -seen : seen) });
    return;
  }
  const follow = (move: globalThis.PointerEvent) => {
    // With room for 420 pixels and 1400 to scroll, moving by 42 scrolls by 140. A thumb without
    // room doesn't scroll.
    const moved = room > 0 ? ((at(move) - pressedAt) / room) * (extent - seen) : 0;
    scrollStore.scrollTo({ [axis]: clamp(position + moved, 0, extent - seen) });
  };
  const end = new AbortController();
  // The bar goes on receiving the moves when the pointer leaves it.
  bar.setPointerCapture(event.pointerId);
  bar.addEventListener("pointermove", follow, { signal: end.signal });
  for (const type of ["pointerup", "pointercancel"]) bar.addEventListener(type, () => end.abort(), { once: true });
}
