import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { InlineDrawingNode } from "../drawings/InlineDrawingNode.ts";
import type { FigureData } from "./ShapeData.ts";

/** In pixels. The width is that of the line. */
const BOX_HEIGHT = 96;

/** Whether an element refers to a separate document, which other programs insert when they open the file. */
export function isEmbeddedDocument({ __type }: Snapshot): boolean {
  return __type === "w:CT_AltChunk";
}

/** Returns the placeholder that is displayed for an embedded document. */
export function createEmbeddedDocumentBox(): FigureData {
  const drawing = InlineDrawingNode.new({ extent: { cx: 0, cy: BOX_HEIGHT } });
  return { drawing, lineShare: 1, shapes: [{ place: { x: 0, y: 0, width: 0, height: BOX_HEIGHT } }] };
}
