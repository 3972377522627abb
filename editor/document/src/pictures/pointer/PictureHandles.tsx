/*
 * Draws the frame of the selection from `pictureStore`, with eight grips if a picture is selected
 * and the document is editable. Pressing a grip hands a gesture from `dragHandle` to
 * `pointerInput`. While the pointer moves, that gesture only writes `pictureStore.ghost`, which
 * `Ghost` displays, and the picture itself changes on release. The frames go through `styleOf`,
 * which turns page positions into screen positions.
 */
import { appStore, documentFocus } from "@zorvy/editor-shared";
import { moveFrameEdges, rotateVector } from "@zorvy/mapper";
import { observer } from "@zorvy/signals/react";
import type { TreePictureNode } from "@zorvy/zizove";
import { type MouseEvent, useCallback } from "react";
import { pointerInput } from "../../selection/pointer/PointerInput.ts";
import { getPictureScreenFrame, type PagedFrame, pictureStore } from "../PictureStore.ts";
import { type FrameHandle, hiddenEdgesOf } from "../reframePicture.ts";
import { dragHandle } from "./gestures.ts";
import "./PictureHandles.css";

/**
 * Directions from the centre of the frame, with y pointing down. A 0 keeps that axis unchanged
 * during a drag: "n" is [0, -1], so only the top edge moves. The names are also compared with
 * `croppedEdge`.
 */
const handles = { n: [0, -1], e: [1, 0], s: [0, 1], w: [-1, 0], nw: [-1, -1], ne: [1, -1], sw: [-1, 1], se: [1, 1] };
/** The CSS cursors by direction, in steps of 45° from the right. */
const cursors = ["ew-resize", "nwse-resize", "ns-resize", "nesw-resize"];

/** The frame of the selected picture or shape with its handles, and the ghost frame during a drag. */
export const PictureHandles = observer(() => {
  const { selectedFrame: frame, selectedPicture: picture, isCropping } = pictureStore;
  const hasHandles = picture && !appStore.isReadonly;
  return (
    <>
      {frame && hasHandles && isCropping && <WholeImage picture={picture} frame={frame} />}
      {frame && (
        <div
          className="zrv-picture-frame"
          data-testid="picture-frame"
          data-cropping={isCropping}
          style={styleOf(frame)}
        >
          {hasHandles &&
            Object.entries(handles).map(([name, [x, y]]) => (
              <Grip key={name} name={name} handle={{ x: x!, y: y! }} picture={picture} frame={frame} />
            ))}
        </div>
      )}
      <Ghost />
    </>
  );
});

interface PictureProps {
  picture: TreePictureNode;
  frame: PagedFrame;
}

const Grip = observer(({ name, handle, picture, frame }: PictureProps & { name: string; handle: FrameHandle }) => {
  const { x, y } = rotateVector(handle, frame.angle);
  // Opposite directions share a cursor, so four entries serve eight grips. "w" gives π, which is
  // step 4 and wraps to 0, "ew-resize". "nw" gives step -3, which `at` counts from the end, so it
  // finds "nwse-resize". A plain index would fail for negative steps.
  const cursor = cursors.at(Math.round(Math.atan2(y, x) / (Math.PI / 4)) % cursors.length);
  const press = (event: MouseEvent) => {
    event.preventDefault();
    documentFocus.focus();
    if (event.button === 0)
      pointerInput.follow(event.nativeEvent, dragHandle(picture, frame, handle, event.nativeEvent));
  };
  // Maps -1, 0 and 1 to 0%, 50% and 100% of the unrotated frame. The parent element applies the
  // rotation, so only the cursor needs the rotated direction.
  const style = { left: `${50 + 50 * handle.x}%`, top: `${50 + 50 * handle.y}%`, cursor };
  const isMarked = pictureStore.isCropping && pictureStore.croppedEdge === name;
  return <div aria-hidden data-picture-handle={name} data-marked={isMarked} style={style} onMouseDown={press} />;
});

/**
 * Reads `ghost` in its own observer, so that a pointer move doesn't render the grips again.
 */
const Ghost = observer(() => {
  const { ghost } = pictureStore;
  return ghost && <div className="zrv-picture-ghost" data-testid="picture-ghost" style={styleOf(ghost)} />;
});

/** In crop mode, displays the cropped parts of the image semi-transparently behind the picture. */
const WholeImage = observer(({ picture, frame }: PictureProps) => {
  const { content, flipH, flipV } = picture;
  // React calls a ref callback again when its identity changes, so the image is repainted for new
  // content but not on each render. On detaching, the argument is `null`.
  const paint = useCallback(
    (canvas: HTMLCanvasElement | null) => {
      if (content && canvas) canvas.getContext("2d")!.drawImage(content, 0, 0);
    },
    [content],
  );
  // The hidden edges are already swapped for a mirrored picture, so the scale below only has to
  // mirror the pixels. With 300 px shown and a quarter cropped at the left, the canvas is 400 px
  // wide and starts 100 px further left.
  const whole = styleOf({ ...frame, ...moveFrameEdges(frame, hiddenEdgesOf(picture)) });
  const style = { ...whole, scale: `${flipH ? -1 : 1} ${flipV ? -1 : 1}` };
  return (
    <canvas className="zrv-picture-whole" ref={paint} width={content?.width} height={content?.height} style={style} />
  );
});

function styleOf(frame: PagedFrame) {
  const { x, y, width, height, angle } = getPictureScreenFrame(frame);
  return { left: x, top: y, width, height, rotate: `${angle}rad` };
}
