import DOMPurify, { type Config } from "dompurify";

/** Shapes, and nothing that could run, load or restyle anything. */
const SHAPES = {
  ALLOWED_TAGS: ["svg", "g", "path", "circle", "ellipse", "rect", "line", "polyline", "polygon"],
  ALLOWED_ATTR:
    `viewBox d points x y width height x1 y1 x2 y2 cx cy r rx ry transform opacity fill fill-rule fill-opacity
    clip-rule stroke stroke-width stroke-linecap stroke-linejoin stroke-opacity`.split(/\s+/),
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
  KEEP_CONTENT: false,
  RETURN_DOM_FRAGMENT: true as const,
} satisfies Config;

/** A name or a number: whatever else says a colour may load something. */
const COLOR = /^#?\w+$/;

/** Draws what markup from anywhere holds, inside a drawing of our own, and in its colour where it has none. */
export function ForeignShapes({ markup }: { markup: string }) {
  return <g fill="currentColor" ref={(group) => group?.replaceChildren(shapesOf(markup))} />;
}

function shapesOf(markup: string): Node {
  // It returns nothing for nothing.
  const shapes = DOMPurify.sanitize(markup, SHAPES) ?? new DocumentFragment();
  for (const name of ["fill", "stroke"]) {
    for (const shape of shapes.querySelectorAll(`[${name}]`)) {
      if (!COLOR.test(shape.getAttribute(name)!)) shape.removeAttribute(name);
    }
  }
  return shapes;
}
