import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { drawingToOoxml, readBasedPicture } from "../drawings/drawingTransforms.ts";
import { exportRecord } from "../properties/exportRecord.ts";
import { DocBackground } from "./DocBackground.ts";

/** A drawing that is no picture is kept as it is. */
export function readBackground({ drawing: element, ...members }: Typed<"w:CT_Background">): DocBackground {
  const drawing = element && readBasedPicture(element);
  return DocBackground.new({
    ...members,
    drawing,
    unsupported: element && !drawing ? { drawing: element } : undefined,
  });
}

export function writeBackground(background: DocBackground, context: ExportContext): TypedElement {
  const element = exportRecord(background, "w:CT_Background", "background");
  if (background.drawing) element.drawing = drawingToOoxml(background.drawing, context);
  return element;
}
