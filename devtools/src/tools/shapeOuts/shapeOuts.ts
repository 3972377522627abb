/*
 * Registers an overlay layer that turns the obstacles of floats into translucent rectangles, and
 * hands the result of the registration to `un`.
 */
import { type OverlayLayer, overlayLayers } from "@zorvy/core";
import { definePlugin } from "../../host/Plugin.ts";

const layer: OverlayLayer = {
  name: "shape-outs",
  zIndex: 10,
  shapesOn: ({ floats }) =>
    floats.flatMap(({ obstacle }) => {
      // A float without an obstacle contributes no shape.
      if (!obstacle) return [];
      // Edges become a size: left 10 and right 110 give a width of 100.
      const { left: x, top: y, right, bottom } = obstacle;
      return [{ kind: "fill", color: "#7A5AF833", x, y, width: right - x, height: bottom - y }];
    }),
};

/** Shows the places that text keeps free for what floats on the pages. */
export const shapeOuts = definePlugin({
  id: "quarvel.shapeOuts",
  enablePolicy: "off",
  meta: {
    title: "Show ShapeOuts",
    description: "Заливка зон вытеснения текста. Без перезагрузки страницы.",
    order: 205,
  },
  init: ({ un }) => void un(overlayLayers.add(layer)),
});
