import type { KeyboardEvent, PointerEvent } from "react";
import { trackDrag } from "../../windows/trackDrag.ts";

const KEY_STEP = 24;
/** The minimum width of the elements on both sides, in pixels. */
const MIN_WIDTH = 200;

interface SplitterProps {
  label: string;
  /** The last width passed to `onResize`, or `undefined` while the style sheet determines it. */
  width: number | undefined;
  /** Gets the new width of the next element. */
  onResize(width: number): void;
}

/** Resizes the elements before and after it, with the pointer or the arrow keys. */
export function Splitter({ label, width, onResize }: SplitterProps) {
  const resize = (handle: Element, from: number, by: number) => {
    const longest = handle.parentElement!.clientWidth - MIN_WIDTH;
    onResize(Math.max(MIN_WIDTH, Math.min(from + by, longest)));
  };
  const widthAfter = (handle: Element) => handle.nextElementSibling?.clientWidth ?? 0;
  const press = ({ currentTarget: handle, nativeEvent }: PointerEvent) => {
    const from = widthAfter(handle);
    trackDrag(
      nativeEvent,
      (dx) => resize(handle, from, -dx),
      () => {},
    );
  };
  const takeKey = (event: KeyboardEvent) => {
    const step = { ArrowLeft: KEY_STEP, ArrowRight: -KEY_STEP }[event.key];
    if (!step) return;
    event.preventDefault();
    event.stopPropagation();
    resize(event.currentTarget, widthAfter(event.currentTarget), step);
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: A rule can't be moved.
    <div
      className="zrv-devtools-splitter"
      role="separator"
      aria-label={label}
      aria-orientation="vertical"
      aria-valuenow={width ?? MIN_WIDTH}
      tabIndex={0}
      onPointerDown={press}
      onKeyDown={takeKey}
    />
  );
}
