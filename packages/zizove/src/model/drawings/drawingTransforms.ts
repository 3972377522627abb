/*
 * Converts between the drawing elements of a run and picture nodes. On reading, each frame with a
 * picture is split in two: the node keeps the `pic` element, and its `drawing` keeps the frame
 * without it. Writing lets each half apply its own changes and then puts `pic` back into the
 * graphic of the frame.
 */
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { savedIdOf } from "../../elements/savedIdOf.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { AnchorDrawingNode } from "./AnchorDrawingNode.ts";
import { isSupportedAnchorPosition } from "./anchorFeatures.ts";
import { type FrameElement, readDrawingFrame, writeDrawingFrame } from "./frameElements.ts";
import type { InlineDrawingNode } from "./InlineDrawingNode.ts";
import { type PictureNode, readPictureData, writePicture } from "./pictureElements.ts";
import { BasedPictureNode, IgnoredTreePictureNode, TreePictureNode } from "./pictureNodes.ts";

const pictureNamespace = "http://schemas.openxmlformats.org/drawingml/2006/picture";

/** Creates the pictures of a drawing in a run. Charts, shapes and all other drawings are kept unchanged. */
export function readDrawing(
  element: Typed<"w:CT_Drawing">,
  _: unknown,
  context: ImportContext,
): ModelTreeNode | ModelTreeNode[] {
  const { _id, children } = element;
  if (!children.some(holdsPicture)) return context.keepRunChild(element);
  return children.map((frame) => {
    // The other frames are kept one by one in a copy of the drawing, so that their order among the
    // pictures is preserved.
    if (!holdsPicture(frame)) return context.keepRunChild({ ...element, children: [frame] });
    const drawing = readDrawingFrame(frame);
    const node = isEditableDrawing(drawing) ? new TreePictureNode(_id) : new IgnoredTreePictureNode(_id);
    if (IgnoredTreePictureNode.is(node)) context.noteSignificantUnsupported();
    return fillPicture(node, frame, drawing);
  });
}

/** Creates a picture that isn't part of the text, such as the bullet of a list or a page background. */
export function readBasedPicture({ children }: Typed<"w:CT_Drawing">): BasedPictureNode | undefined {
  const [frame] = children;
  // Only the first frame counts. A drawing without frames gives `undefined`.
  return frame && holdsPicture(frame) ? fillPicture(new BasedPictureNode(), frame, readDrawingFrame(frame)) : undefined;
}

/**
 * Callers check this before `fillPicture`, which relies on `graphic`, `graphicData` and `pic`
 * being present.
 */
function holdsPicture(frame: TypedElement): frame is FrameElement {
  return (frame as FrameElement).graphic?.graphicData?.pic !== undefined;
}

function fillPicture<Node extends PictureNode>(node: Node, frame: FrameElement, drawing: InlineDrawingNode): Node {
  const { pic, ...graphicData } = frame.graphic!.graphicData!;
  // Replaces the whole element that `readDrawingFrame` stored, so that `pic` is kept in one place
  // only, the node.
  drawing.unsupported = { ...frame, graphic: { ...frame.graphic, graphicData } };
  node.update({ ...readPictureData(pic!), drawing });
  node.unsupported = { pic };
  return node;
}

/** Whether a drawing is in a line, or floats with a position and wrapping that can be edited. */
function isEditableDrawing(drawing: InlineDrawingNode): boolean {
  if (!AnchorDrawingNode.is(drawing)) return true;
  const { wrap, positionH, positionV } = drawing;
  // `wrap` is undefined for text that follows an outline, so such a drawing isn't editable
  // whatever its position.
  return wrap !== undefined && isSupportedAnchorPosition(positionH?.relativeFrom, positionV?.relativeFrom);
}

/** Creates the element of a picture. */
export function drawingToOoxml(node: PictureNode, context: ExportContext): Typed<"w:CT_Drawing"> {
  // Frame and picture draw from the same sequence, but only when a part has to be created. A new
  // picture in an empty document gets 1 for its frame and 2 for its image.
  const nextId = () => context.drawingIds.next(node.root);
  const frame = writeDrawingFrame(node.drawing!, nextId);
  // A newly created frame has no graphic, so this starts one. Otherwise the kept `graphicData`
  // overrides the default `uri` below, and `pic` comes last.
  const { graphicData, ...graphic } = (frame.graphic ?? { __type: "a:CT_GraphicalObject", __tag: "graphic" }) as any;
  frame.graphic = {
    ...graphic,
    graphicData: {
      __type: "a:CT_GraphicalObjectData",
      __tag: "graphicData",
      uri: pictureNamespace,
      ...graphicData,
      pic: writePicture(node, nextId),
    },
  };
  const _id = BasedPictureNode.is(node) ? undefined : savedIdOf(node);
  return { __type: "w:CT_Drawing", __tag: "drawing", _id, children: [frame as FrameElement] };
}
