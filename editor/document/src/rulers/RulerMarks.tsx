/*
 * Draws the marks of one ruler and turns a drag into a single change of the document. A press on a
 * mark starts a tracked drag, whose moves only update local state, and the drop then calls `move`
 * or `remove` of the mark. What is drawn holds no callbacks, so the handlers look the mark up by
 * its key when they need to act.
 */
import { formatDecimal } from "@zorvy/design-system";
import { appStore } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { compareStructural, computed } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { clamp, trackPointerDrag, unitRatios } from "@zorvy/utils";
import { type PointerEvent, useMemo, useState } from "react";
import { t } from "./messages.ts";
import type { RulerAxis, RulerMark } from "./RulerMark.ts";
import { rulerStore } from "./RulerStore.ts";
import { snapToScale } from "./Scale.tsx";

/** Distance from the ruler, in screen pixels, at which releasing a mark removes it. */
const REMOVAL_DISTANCE = 28;

interface DraggedMark {
  readonly mark: RulerMark;
  readonly position: number;
  readonly isOff: boolean;
}

interface MarksProps {
  axis: RulerAxis;
  /** The position of the ruler's 0. */
  origin: number;
  zoom: number;
}

/** The marks of a ruler. While one is dragged, a line displays its new position. The document changes on release. */
export const RulerMarks = observer(({ axis, origin, zoom }: MarksProps) => {
  // `displayedMarksOn` builds new objects on each run, so they are compared by content; by
  // identity, each run would count as a change.
  const shown = useMemo(() => computed(() => displayedMarksOn(axis), { equals: compareStructural }), [axis]).get();
  const [dragged, setDragged] = useState<DraggedMark>();
  const isHorizontal = axis === "horizontal";
  const find = (key: string) => rulerStore.marksOn(axis).find((mark) => mark.key === key);

  const begin = (press: PointerEvent, key: string) => {
    // The page of the horizontal ruler adds a tab stop when it is pressed. Without this, pressing
    // a mark would add one too.
    press.stopPropagation();
    const mark = find(key);
    if (press.button !== 0 || !mark || !appStore.ensureEditing()) return;
    press.currentTarget.setPointerCapture(press.pointerId);
    const draggedTo = (pointer: MouseEvent): DraggedMark => {
      const way = [pointer.clientX - press.clientX, pointer.clientY - press.clientY] as const;
      // On a vertical ruler, a pointer that went 10 to the right and 40 down has moved 40 along
      // the ruler and 10 across it.
      const [along, across] = isHorizontal ? way : way.toReversed();
      // Screen pixels become page pixels: at zoom 2, a way of 30 moves the mark by 15. The way is
      // measured from the press, so that rounding doesn't add up between moves.
      const free = mark.position + along! / zoom;
      const wanted = pointer.altKey ? free : snapToScale(free, mark.origin ?? origin);
      const isOff = mark.remove !== undefined && Math.abs(across!) > REMOVAL_DISTANCE;
      // If the limits cross because there is too little room, `min` wins.
      return { mark, isOff, position: clamp(wanted, mark.min, Math.max(mark.min, mark.max)) };
    };
    trackPointerDrag(press.nativeEvent, {
      move: (pointer) => setDragged(draggedTo(pointer)),
      drop(release) {
        setDragged(undefined);
        const { position, isOff } = draggedTo(release);
        // Looks the mark up again, since the marks may have been rebuilt since the press. A mark
        // without `remove` is never off.
        if (isOff) find(key)?.remove?.();
        else if (position !== mark.position) find(key)?.move(position);
      },
      cancel: () => setDragged(undefined),
    });
  };

  return shown.map(({ key, label, shape, position }) => {
    const moved = dragged?.mark.key === key ? dragged : undefined;
    // In centimetres from the mark's own origin, so the right indent displays its distance from
    // the right edge of the text, not from the ruler's 0.
    const length = moved && (moved.position - (moved.mark.origin ?? origin)) / unitRatios.pixelsPerCentimeter;
    return (
      // biome-ignore lint/a11y/noStaticElementInteractions: The keyboard sets the same in dialogs.
      <div
        key={key}
        className="zrv-ruler-mark"
        data-mark={key}
        data-shape={shape}
        data-off={moved?.isOff || undefined}
        data-tooltip={dragged ? undefined : label}
        style={{ [isHorizontal ? "left" : "top"]: Math.round((moved?.position ?? position) * zoom) }}
        onPointerDown={(event) => begin(event, key)}
        onDoubleClick={() => find(key)?.open?.()}
      >
        {length !== undefined && !moved?.isOff && (
          <div
            className="zrv-ruler-guide"
            style={isHorizontal ? { height: viewport.viewport.height } : { width: viewport.viewport.width }}
          >
            <span>{t("length", { length: formatDecimal(Math.abs(length)) })}</span>
          </div>
        )}
      </div>
    );
  });
});

/** Returns the displayed properties of the marks. Typing doesn't change them, so it doesn't rerender the component. */
function displayedMarksOn(axis: RulerAxis) {
  return rulerStore.marksOn(axis).map(({ key, label, shape, position }) => ({ key, label, shape, position }));
}
