import { observer } from "@zorvy/signals/react";
import { dragStore } from "../grid/DragStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import "./DragLabel.css";

/** In pixels: the distance from the pointer. */
const DISTANCE = 16;

/** The label next to the pointer with the size or the target of the current drag. */
export const DragLabel = observer(() => {
  const { x, y } = pointerStore.position;
  const { width, height } = scrollStore.size;
  const isRight = x > width / 2;
  const isLow = y > height / 2;
  return (
    <output
      className="zrv-drag-label"
      style={{
        ...(isRight ? { right: width - x + DISTANCE / 2 } : { left: x + DISTANCE }),
        ...(isLow ? { bottom: height - y + DISTANCE / 2 } : { top: y + DISTANCE }),
      }}
    >
      {dragStore.label}
    </output>
  );
});
