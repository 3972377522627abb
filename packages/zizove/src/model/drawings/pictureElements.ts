/*
 * Reads the image data of a picture element and writes it back with as few changes as possible.
 * Writing reads the kept element again, compares the result with the node and replaces only the
 * values that differ. A picture without a usable element starts from a minimal one and goes
 * through the same comparison.
 */
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import {
  findChangedValues,
  omitAbsentValues,
  replaceChildValues,
  replaceValues,
} from "../../elements/elementValues.ts";
import { simplify, unsimplify } from "../../elements/simplify.ts";
import type { InlineDrawingNode } from "./InlineDrawingNode.ts";
import type { BasedPictureNode, IgnoredTreePictureNode, TreePictureNode } from "./pictureNodes.ts";

export type PictureNode = TreePictureNode | IgnoredTreePictureNode | BasedPictureNode;

/** Returns the plain data of a picture: the image and its position in the frame. */
export function readPictureData({ blipFill, spPr }: Typed<"pic:CT_Picture">): Snapshot {
  const { blip, srcRect, stretch, tile } = blipFill ?? {};
  return omitAbsentValues({
    embed: blip?.embed,
    link: blip?.link,
    cstate: blip?.cstate,
    srcRect: srcRect && simplify(srcRect, "a:CT_RelativeRect"),
    stretchRect: stretch?.fillRect && simplify(stretch.fillRect, "a:CT_RelativeRect"),
    tile: tile && simplify(tile, "a:CT_TileInfoProperties"),
    rot: spPr?.xfrm?.rot,
    flipH: spPr?.xfrm?.flipH,
    flipV: spPr?.xfrm?.flipV,
  });
}

/**
 * Creates the element of the image in a frame. Values that haven't changed since the picture was read stay exactly as
 * they were.
 */
export function writePicture(picture: PictureNode, nextId: () => number): TypedElement {
  const { pic } = picture.unsupported;
  // An id is only requested if a new element is needed, so saving an existing picture uses up
  // none.
  const element: Typed<"pic:CT_Picture"> = pic?.blipFill?.__type && pic.spPr?.__type ? pic : newElement(nextId);
  const { embed, link, cstate, srcRect, stretchRect, tile, rot, flipH, flipV } = picture;
  // A missing `fillRect` counts as an empty rectangle. A picture whose `stretchRect` is empty thus
  // leaves a bare `a:stretch` as it is.
  const changes = findChangedValues(
    { stretchRect: {}, ...readPictureData(element) },
    omitAbsentValues({ embed, link, cstate, srcRect, stretchRect, tile, rot, flipH, flipV }),
  );
  let { blipFill, spPr } = element as Record<"blipFill" | "spPr", TypedElement>;
  const blip = valuesOf(changes, "embed", "link", "cstate");
  if (blip) blipFill = replaceChildValues(blipFill, "blip", blip);
  // A removed value is a key with the value `undefined`, so `in` is needed to notice it.
  if ("srcRect" in changes) blipFill = replaceValues(blipFill, { srcRect });
  // An image either fills its frame once or is repeated.
  if (changes.tile) blipFill = replaceValues(blipFill, { tile, stretch: undefined });
  else if ("stretchRect" in changes || "tile" in changes) {
    // Also reached when a tile was removed: `tile` is then undefined, which clears the element,
    // and the stretching is put back.
    blipFill = replaceChildValues(replaceValues(blipFill, { tile }), "stretch", { fillRect: stretchRect });
  }
  const turn = valuesOf(changes, "rot", "flipH", "flipV");
  if (turn) spPr = replaceChildValues(spPr, "xfrm", turn);
  const extent = resizedExtent(picture.drawing);
  // The transform repeats the size of the frame, so a resize from 100 to 200 pixels has to reach
  // both.
  if (extent) spPr = replaceChildValues(spPr, "xfrm", { ext: extent });
  return { ...element, blipFill, spPr };
}

/** Returns the size of a frame if it has changed since it was read, otherwise `undefined`. */
function resizedExtent(frame: InlineDrawingNode | undefined): Snapshot | undefined {
  // The comparison is with the frame, not with the transform. If the two sizes differ in a file,
  // they stay that way until the frame is resized. A new frame has no size as read, so its extent
  // counts as changed.
  const { extent: asRead } = frame?.unsupported ?? {};
  const changes = findChangedValues(
    { extent: asRead && simplify(asRead, "a:CT_PositiveSize2D") },
    { extent: frame?.extent },
  );
  return changes.extent;
}

/**
 * Returns `undefined` instead of an empty object, so that callers can skip elements without
 * changes.
 */
function valuesOf(changes: Snapshot, ...names: string[]): Snapshot | undefined {
  const found = names.filter((name) => name in changes);
  return found.length ? Object.fromEntries(found.map((name) => [name, changes[name]])) : undefined;
}

/**
 * The transform has no `ext` because `writePicture` adds it from the frame, just as it fills the
 * empty `blip`.
 */
function newElement(nextId: () => number): Typed<"pic:CT_Picture"> {
  const data = {
    nvPicPr: { cNvPr: { id: nextId(), name: "" }, cNvPicPr: {} },
    blipFill: { blip: {}, stretch: { fillRect: {} } },
    spPr: { xfrm: { off: { x: 0, y: 0 } }, prstGeom: { prst: "rect", avLst: [] } },
  };
  return unsimplify(data, "pic:CT_Picture", "pic");
}
