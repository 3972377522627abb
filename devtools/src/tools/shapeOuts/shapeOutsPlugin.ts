/*
 * Sets the editor's own drawing option at the start, and registers a cleanup that sets it to
 * false, whatever it was before.
 */
import { debugDrawOptions } from "@zorvy/document-editor/diagnostics";
import { definePlugin } from "../../host/Plugin.ts";

/** Shows the areas around floating objects that text leaves free. */
export const shapeOutsPlugin = definePlugin({
  id: "quarvel.shapeOuts",
  enablePolicy: "off",
  meta: {
    title: "Show ShapeOuts",
    description: "Заливка зон вытеснения текста. Без перезагрузки страницы.",
    order: 205,
  },
  init({ un }) {
    debugDrawOptions.showShapeOuts = true;
    un(() => {
      debugDrawOptions.showShapeOuts = false;
    });
  },
});
