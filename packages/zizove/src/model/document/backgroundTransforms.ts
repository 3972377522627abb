/*
 * Converts the page background between its OOXML element and a `DocBackground`. The drawing is
 * split off in both directions because it needs a conversion of its own, while the other members
 * are copied as they are read.
 */
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { drawingToOoxml, readBasedPicture } from "../drawings/drawingTransforms.ts";
import { exportRecord } from "../properties/exportRecord.ts";
import { DocBackground } from "./DocBackground.ts";

/** Reads the background. A drawing that isn't a picture is kept in `unsupported`. */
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
  // Set after the record is exported, so the converted picture takes precedence over an earlier
  // `drawing` member.
  if (background.drawing) element.drawing = drawingToOoxml(background.drawing, context);
  return element;
}
