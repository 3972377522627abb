import type { KeyboardEvent, PointerEvent } from "react";
import { followPress } from "../../windows/followPress.ts";

const KEY_STEP = 24;
/** Of what stands on either side of it. */
const LEAST_WIDTH = 200;

interface SplitterProps {
  label: string;
  /** What was last asked for; nothing as long as the style decides. */
  width: number | undefined;
  /** Gets the width that what follows it is to have. */
  onResize(width: number): void;
}

/** Lets the pointer or the arrows divide the room of its parent between what stands before it and what follows. */
export function Splitter({ label, width, onResize }: SplitterProps) {
  const resize = (handle: Element, from: number, by: number) => {
    const longest = handle.parentElement!.clientWidth - LEAST_WIDTH;
    onResize(Math.max(LEAST_WIDTH, Math.min(from + by, longest)));
  };
  const widthAfter = (handle: Element) => handle.nextElementSibling?.clientWidth ?? 0;
  const press = ({ currentTarget: handle, nativeEvent }: PointerEvent) => {
    const from = widthAfter(handle);
    followPress(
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
      aria-valuenow={width ?? LEAST_WIDTH}
      tabIndex={0}
      onPointerDown={press}
      onKeyDown={takeKey}
    />
  );
}
