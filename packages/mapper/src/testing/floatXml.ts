export interface PictureOptions {
  /** An offset in pixels or an alignment, and what it is relative to. */
  readonly x?: number | string;
  readonly xFrom?: string;
  readonly y?: number | string;
  readonly yFrom?: string;
  readonly width?: number;
  readonly height?: number;
  /** The element for the text wrapping. */
  readonly wrap?: string;
  /** The attributes of the anchor element. */
  readonly attributes?: string;
  readonly degrees?: number;
}

/** Converts pixels to the unit of drawings in files. */
export const toEmus = (pixels: number) => Math.round(pixels * 9525);

export const square = (sides = "bothSides") => `<wp:wrapSquare wrapText="${sides}"/>`;
export const topAndBottom = "<wp:wrapTopAndBottom/>";

/** Returns a run with a floating picture. */
export function floatingPicture(options: PictureOptions = {}): string {
  const { x = 0, xFrom = "column", y = 0, yFrom = "paragraph", width = 40, height = 40 } = options;
  const { wrap = square(), attributes = "", degrees = 0 } = options;
  const position = (value: number | string) =>
    typeof value === "string" ? `<wp:align>${value}</wp:align>` : `<wp:posOffset>${toEmus(value)}</wp:posOffset>`;
  return `<w:r><w:drawing><wp:anchor ${attributes}>
    <wp:positionH relativeFrom="${xFrom}">${position(x)}</wp:positionH>
    <wp:positionV relativeFrom="${yFrom}">${position(y)}</wp:positionV>
    <wp:extent cx="${toEmus(width)}" cy="${toEmus(height)}"/>${wrap}
    <a:graphic><a:graphicData><pic:pic><pic:spPr><a:xfrm rot="${degrees * 60_000}"/></pic:spPr></pic:pic></a:graphicData></a:graphic>
  </wp:anchor></w:drawing></w:r>`;
}
