import { dataSerialize, get, type Typed, type TypedElement } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { changesBetween, withoutAbsent, withValues } from "../../elements/keptElement.ts";
import { simplify, unsimplify } from "../../elements/simplify.ts";
import { AnchorDrawingNode } from "./AnchorDrawingNode.ts";
import { InlineDrawingNode } from "./InlineDrawingNode.ts";
import { readWrap, wrapValues } from "./wrapElements.ts";

/** The element around a drawing that says where it stands. */
export type FrameElement = Typed<"wp:CT_Anchor"> | Typed<"wp:CT_Inline">;

/** Files count the heights of drawings from here. */
export const lowestHeight = 0x0f000000;

/** Makes the frame of a drawing. It keeps its element, for what it has no member for. */
export function readFrame(element: FrameElement): InlineDrawingNode {
  const { extent, effectExtent, distT, distB, distL, distR } = element;
  const data: Snapshot = {
    extent: extent && simplify(extent, "a:CT_PositiveSize2D"),
    effectExtent: effectExtent && simplify(effectExtent, "wp:CT_EffectExtent"),
    distT,
    distB,
    distL,
    distR,
  };
  const frame = isAnchor(element)
    ? AnchorDrawingNode.new(withoutAbsent({ ...data, ...readAnchor(element) }))
    : InlineDrawingNode.new(withoutAbsent(data));
  frame.unsupported = element;
  return frame;
}

function isAnchor(element: TypedElement): element is Typed<"wp:CT_Anchor"> {
  return element.__tag === "anchor";
}

function readAnchor(anchor: Typed<"wp:CT_Anchor">): Snapshot {
  const { positionH, positionV, relativeHeight, simplePos, "wp:simplePos": simplePosition } = anchor;
  const { behindDoc, locked, layoutInCell, allowOverlap } = anchor;
  const data: Snapshot = {
    useSimplePosition: simplePos,
    simplePosition: simplePosition && simplify(simplePosition, "a:CT_Point2D"),
    positionH: positionH && readPosition(positionH),
    positionV: positionV && readPosition(positionV),
    relativeHeight: relativeHeight === undefined ? undefined : relativeHeight - lowestHeight,
    behindDoc,
    locked,
    layoutInCell,
    allowOverlap,
    wrap: readWrap(anchor),
  };
  // The distances to text that flows around the drawing belong to the way in which it does.
  for (const name of ["distT", "distB", "distL", "distR"]) if (data.wrap && name in data.wrap) data[name] = undefined;
  return data;
}

function readPosition(element: Typed<"wp:CT_PosH" | "wp:CT_PosV">): Snapshot {
  // A position in percent comes with one as a length, for programs that know no percentages.
  const fallback = element.__source?.c_?.find(({ t_ }) => t_ === "mc:Fallback")?.c_?.[0];
  const position = fallback ? dataSerialize(fallback, get("wp:CT_PosH")) : element;
  const { relativeFrom, align, posOffset } = simplify(position, "wp:CT_PosH");
  return withoutAbsent({ relativeFrom, align, posOffset });
}

/** Makes the element around a drawing. What is as it was when the frame was read stands as it stood. */
export function writeFrame(frame: InlineDrawingNode, nextId: () => number): TypedElement {
  const tag = AnchorDrawingNode.is(frame) ? "anchor" : "inline";
  const kept = frame.unsupported as TypedElement;
  const element = kept.__tag === tag ? kept : newElement(tag, kept, nextId);
  const changes = changesBetween(readFrame(element as FrameElement).data()!, frame.data()!);
  return withValues(element, valuesOf(changes, frame as AnchorDrawingNode));
}

/** The changed members as the element calls them. */
function valuesOf(changes: Snapshot, frame: AnchorDrawingNode): Snapshot {
  const { useSimplePosition, simplePosition, relativeHeight, wrap, ...values } = changes;
  if ("useSimplePosition" in changes) values.simplePos = useSimplePosition;
  if ("simplePosition" in changes) values["wp:simplePos"] = simplePosition;
  if ("relativeHeight" in changes) values.relativeHeight = lowestHeight + (relativeHeight ?? 0);
  return "wrap" in changes ? { ...values, ...wrapValues(frame.wrap) } : values;
}

/** What the schema asks for in every frame. One that has become another kind of frame keeps what all kinds have. */
function newElement(tag: "anchor" | "inline", { docPr, cNvGraphicFramePr }: Snapshot, nextId: () => number) {
  const id = docPr ? 0 : nextId();
  const common = {
    distT: 0,
    distB: 0,
    distL: 0,
    distR: 0,
    docPr: docPr ?? { id, name: `Drawing ${id}` },
    cNvGraphicFramePr: cNvGraphicFramePr ?? { graphicFrameLocks: { noChangeAspect: true } },
  };
  if (tag === "inline") return unsimplify(common, "wp:CT_Inline", tag);
  const floating = {
    simplePos: false,
    "wp:simplePos": { x: 0, y: 0 },
    relativeHeight: lowestHeight,
    behindDoc: false,
    locked: false,
    layoutInCell: true,
    allowOverlap: true,
  };
  return unsimplify({ ...common, ...floating }, "wp:CT_Anchor", tag);
}
