import { dataSerialize, get, type Typed, type TypedElement } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { findChangedValues, omitAbsentValues, replaceValues } from "../../elements/elementValues.ts";
import { simplify, unsimplify } from "../../elements/simplify.ts";
import { AnchorDrawingNode } from "./AnchorDrawingNode.ts";
import { InlineDrawingNode } from "./InlineDrawingNode.ts";
import { readDrawingWrap, wrapToAnchorValues } from "./wrapElements.ts";

/** The element around a drawing that determines its position. */
export type FrameElement = Typed<"wp:CT_Anchor"> | Typed<"wp:CT_Inline">;

/** The offset that files add to the `relativeHeight` of drawings. */
export const MIN_RELATIVE_HEIGHT = 0x0f000000;

/**
 * Creates the frame of a drawing. Its element is kept in `unsupported`, with everything that the frame has no member
 * for.
 */
export function readDrawingFrame(element: FrameElement): InlineDrawingNode {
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
    ? AnchorDrawingNode.new(omitAbsentValues({ ...data, ...readAnchor(element) }))
    : InlineDrawingNode.new(omitAbsentValues(data));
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
    relativeHeight: relativeHeight === undefined ? undefined : relativeHeight - MIN_RELATIVE_HEIGHT,
    behindDoc,
    locked,
    layoutInCell,
    allowOverlap,
    wrap: readDrawingWrap(anchor),
  };
  // If the wrap settings have their own distances to the text, these replace the distances of the drawing.
  for (const name of ["distT", "distB", "distL", "distR"]) if (data.wrap && name in data.wrap) data[name] = undefined;
  return data;
}

function readPosition(element: Typed<"wp:CT_PosH" | "wp:CT_PosV">): Snapshot {
  // A position in percent has a fallback in absolute units, for programs that don't support percentages.
  const fallback = element.__source?.c_?.find(({ t_ }) => t_ === "mc:Fallback")?.c_?.[0];
  const position = fallback ? dataSerialize(fallback, get("wp:CT_PosH")) : element;
  const { relativeFrom, align, posOffset } = simplify(position, "wp:CT_PosH");
  return omitAbsentValues({ relativeFrom, align, posOffset });
}

/**
 * Creates the element around a drawing. Values that haven't changed since the frame was read stay exactly as they were.
 */
export function writeDrawingFrame(frame: InlineDrawingNode, nextId: () => number): TypedElement {
  const tag = AnchorDrawingNode.is(frame) ? "anchor" : "inline";
  const kept = frame.unsupported as TypedElement;
  const element = kept.__tag === tag ? kept : newElement(tag, kept, nextId);
  const changes = findChangedValues(readDrawingFrame(element as FrameElement).data()!, frame.data()!);
  return replaceValues(element, valuesOf(changes, frame as AnchorDrawingNode));
}

/** Returns the changed members with their names in the element. */
function valuesOf(changes: Snapshot, frame: AnchorDrawingNode): Snapshot {
  const { useSimplePosition, simplePosition, relativeHeight, wrap, ...values } = changes;
  if ("useSimplePosition" in changes) values.simplePos = useSimplePosition;
  if ("simplePosition" in changes) values["wp:simplePos"] = simplePosition;
  if ("relativeHeight" in changes) values.relativeHeight = MIN_RELATIVE_HEIGHT + (relativeHeight ?? 0);
  return "wrap" in changes ? { ...values, ...wrapToAnchorValues(frame.wrap) } : values;
}

/**
 * Creates a frame with everything that the schema requires. If the kind of frame has changed, the data that all kinds
 * have in common is kept.
 */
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
    relativeHeight: MIN_RELATIVE_HEIGHT,
    behindDoc: false,
    locked: false,
    layoutInCell: true,
    allowOverlap: true,
  };
  return unsimplify({ ...common, ...floating }, "wp:CT_Anchor", tag);
}
