import { overlayLayers, type Shape, shapesOf } from "@zorvy/core";
import { boundingBoxOf, cellBoxes, type PageLayout, picturesOn, placesOn, turnBox } from "@zorvy/mapper";

/** Outlines what the pointer can hit on the pages: cells, the pieces of lines, and pictures. */
export function showHits(): void {
  overlayLayers.add({ name: "hits", zIndex: 1000, shapesOn: hitsOn });
}

function hitsOn(page: PageLayout): Shape[] {
  const { lines, cells } = placesOn(page);
  const pieces = [...lines.values()]
    .flat()
    .flatMap(({ line, flow, x, y }) =>
      line.pieces
        .filter(({ node, width }) => node && width)
        .map((piece) => turnBox(flow, { x: x + piece.x, y, width: piece.width, height: line.height })),
    );
  return [
    ...shapesOf(cellBoxes(page, new Set(cells.keys())), "outline", "green"),
    ...shapesOf(pieces, "outline", "red"),
    ...shapesOf(
      picturesOn(page).map(({ frame }) => boundingBoxOf(frame)),
      "outline",
      "blue",
    ),
  ];
}
