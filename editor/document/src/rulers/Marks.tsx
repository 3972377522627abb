import { formatDecimal } from "@zorvy/design-system";
import { appStore } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { compareStructural, computed } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { clamp, unitRatios } from "@zorvy/utils";
import { type PointerEvent, useEffect, useMemo, useState } from "react";
import { t } from "./messages.ts";
import type { RulerAxis, RulerMark } from "./RulerMark.ts";
import { rulerStore } from "./RulerStore.ts";
import { snap } from "./Scale.tsx";

/** In pixels of the screen: less than the first is a click, and a mark that is taken further than the second is off. */
const LEAST_DRAG = 3;
const OFF_THE_RULER = 28;

interface Drag {
  readonly mark: RulerMark;
  /** Where the pointer went down, along the ruler and across it. */
  readonly start: readonly [number, number];
  /** Nothing until it has moved. */
  readonly position?: number;
  readonly isOff?: boolean;
}

interface MarksProps {
  axis: RulerAxis;
  /** The ruler's 0. */
  origin: number;
  zoom: number;
}

/** The marks of a ruler. The document changes when one is let go; until then a line shows where that will be. */
export const Marks = observer(({ axis, origin, zoom }: MarksProps) => {
  const shown = useMemo(() => computed(() => lookOfMarks(axis), { equals: compareStructural }), [axis]).get();
  const [drag, setDrag] = useState<Drag>();
  const isDragging = drag !== undefined;
  const isHorizontal = axis === "horizontal";
  const find = (key: string) => rulerStore.marksOn(axis).find((mark) => mark.key === key);
  const pointOf = ({ clientX: x, clientY: y }: PointerEvent): Drag["start"] => (isHorizontal ? [x, y] : [y, x]);

  useEffect(() => {
    if (!isDragging) return;
    const cancel = ({ key }: KeyboardEvent) => key === "Escape" && setDrag(undefined);
    window.addEventListener("keydown", cancel, { capture: true });
    return () => window.removeEventListener("keydown", cancel, { capture: true });
  }, [isDragging]);

  const begin = (event: PointerEvent, key: string) => {
    event.stopPropagation();
    const mark = find(key);
    if (event.button !== 0 || !mark || !appStore.ensureEditing()) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    setDrag({ mark, start: pointOf(event) });
  };

  const follow = ({ mark, start, position }: Drag, event: PointerEvent): Drag => {
    const [along, across] = pointOf(event).map((value, index) => value - start[index]!) as [number, number];
    if (position === undefined && Math.hypot(along, across) < LEAST_DRAG) return { mark, start };
    const free = mark.position + along / zoom;
    const wanted = event.altKey ? free : snap(free, mark.origin ?? origin);
    const isOff = mark.remove !== undefined && Math.abs(across) > OFF_THE_RULER;
    return { mark, start, isOff, position: clamp(wanted, mark.min, Math.max(mark.min, mark.max)) };
  };

  const end = ({ mark, position, isOff }: Drag) => {
    setDrag(undefined);
    if (isOff) find(mark.key)?.remove?.();
    else if (position !== undefined && position !== mark.position) find(mark.key)?.move(position);
  };

  return shown.map(({ key, label, shape, position }) => {
    const moved = drag?.mark.key === key && drag.position !== undefined ? drag : undefined;
    const length = moved && (moved.position! - (moved.mark.origin ?? origin)) / unitRatios.pixelsPerCentimeter;
    return (
      // biome-ignore lint/a11y/noStaticElementInteractions: The keyboard sets the same in dialogs.
      <div
        key={key}
        className="zrv-ruler-mark"
        data-mark={key}
        data-shape={shape}
        data-off={moved?.isOff || undefined}
        data-tooltip={drag ? undefined : label}
        style={{ [isHorizontal ? "left" : "top"]: Math.round((moved?.position ?? position) * zoom) }}
        onPointerDown={(event) => begin(event, key)}
        onPointerMove={(event) => drag && setDrag(follow(drag, event))}
        onPointerUp={(event) => drag && end(follow(drag, event))}
        onPointerCancel={() => setDrag(undefined)}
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

/** What shows of the marks. Typing doesn't change it, so a key renders nothing here. */
function lookOfMarks(axis: RulerAxis) {
  return rulerStore.marksOn(axis).map(({ key, label, shape, position }) => ({ key, label, shape, position }));
}
