import DOMPurify, { type Config } from "dompurify";
import { useId } from "react";

/** Shapes, and nothing that could run, load or restyle anything. */
const SHAPES = {
  ALLOWED_TAGS: `svg g path circle ellipse rect line polyline polygon
    defs linearGradient radialGradient stop`.split(/\s+/),
  ALLOWED_ATTR:
    `viewBox d points x y width height x1 y1 x2 y2 cx cy r rx ry fx fy transform opacity fill fill-rule fill-opacity
    clip-rule stroke stroke-width stroke-linecap stroke-linejoin stroke-opacity id gradientUnits gradientTransform
    offset stop-color stop-opacity`.split(/\s+/),
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
  KEEP_CONTENT: false,
  RETURN_DOM_FRAGMENT: true as const,
} satisfies Config;

/** A name or a number: whatever else says a colour may load something. */
const COLOR = /^#?\w+$|^rgba?\([\d\s.,%/]+\)$/;
const GRADIENT = /^url\(#([\w-]+)\)$/;

/** Draws what markup from anywhere holds, inside a drawing of our own, and in its colour where it has none. */
export function ForeignShapes({ markup }: { markup: string }) {
  const prefix = useId();
  return <g fill="currentColor" ref={(group) => group?.replaceChildren(shapesOf(markup, prefix))} />;
}

/** The prefix keeps the ids of its gradients from being those of another drawing. */
function shapesOf(markup: string, prefix: string): Node {
  // It returns nothing for nothing.
  const shapes = DOMPurify.sanitize(markup, SHAPES) ?? new DocumentFragment();
  for (const element of shapes.querySelectorAll("[id]")) element.id = prefix + element.id;
  for (const name of ["fill", "stroke", "stop-color"]) {
    for (const shape of shapes.querySelectorAll(`[${name}]`)) {
      const color = shape.getAttribute(name)!;
      if (GRADIENT.test(color)) shape.setAttribute(name, color.replace(GRADIENT, `url(#${prefix}$1)`));
      else if (!COLOR.test(color)) shape.removeAttribute(name);
    }
  }
  return shapes;
}
