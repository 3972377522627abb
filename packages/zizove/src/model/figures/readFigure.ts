import type { OOJSON } from "@zorvy/ooxml-transformer";
import { runToEnd } from "@zorvy/utils";
import { dataDeserialize, dataSerialize, get, type TypedElement, type TypeName } from "@zorvy/xsd-types";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { findChildElement } from "./attributeValues.ts";
import { createEmbeddedDocumentBox, isEmbeddedDocument } from "./embeddedDocuments.ts";
import { FigureNode, ShapeNode } from "./FigureNode.ts";
import { readDrawingShapes } from "./readDrawingShapes.ts";
import { readVmlShapes } from "./readVmlShapes.ts";
import type { FigureData } from "./ShapeData.ts";

const drawnTypes: ReadonlySet<unknown> = new Set<TypeName>(["w:CT_Drawing", "w:CT_Picture", "w:CT_Object"]);

/**
 * Creates the displayed figure for an unsupported element in a run. Returns `undefined` if the element isn't a drawing
 * or an embedded document.
 */
export function readFigure(element: TypedElement, context: ImportContext): FigureNode | undefined {
  const read = readShapes(element);
  if (!read) return undefined;
  const figure = FigureNode.new({ drawing: read.drawing, lineShare: read.lineShare, relativeSize: read.relativeSize });
  for (const { picture, content, ...shape } of read.shapes) {
    const node = ShapeNode.new({ shape, ...picture }).appendTo(figure);
    if (content) runToEnd(context.readDisplayedBlocks(dataSerialize(content, get("w:CT_TxbxContent")).children, node));
  }
  return figure;
}

/** If a file has alternative versions of a drawing, the newer one is used if it has shapes that can be drawn. */
function readShapes(element: TypedElement): FigureData | undefined {
  if (isEmbeddedDocument(element)) return createEmbeddedDocumentBox();
  const choice = findChildElement(element.__source, "mc:Choice", "w:drawing");
  const newer = choice && readDrawingShapes(choice);
  if (newer?.shapes.some(({ geometry, content }) => geometry || content) || !drawnTypes.has(element.__type))
    return newer;
  const { __source, ...own } = element;
  const raw: OOJSON = dataDeserialize(own as any, get(element.__type as TypeName));
  return readDrawingShapes(raw) ?? readVmlShapes(raw) ?? newer;
}
