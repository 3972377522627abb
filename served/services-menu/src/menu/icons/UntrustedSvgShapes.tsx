import DOMPurify, { type Config } from "dompurify";
import { useId } from "react";

/** Allows only shapes, and nothing that could run scripts, load files or change styles. */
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

/** Other colour values could load a file. */
const COLOR = /^#?\w+$|^rgba?\([\d\s.,%/]+\)$/;
const GRADIENT = /^url\(#([\w-]+)\)$/;

/** Draws the shapes of untrusted SVG markup inside another drawing. Shapes without a colour have that of the text. */
export function UntrustedSvgShapes({ markup }: { markup: string }) {
  const prefix = useId();
  return <g fill="currentColor" ref={(group) => group?.replaceChildren(shapesOf(markup, prefix))} />;
}

/** `prefix` makes the ids of gradients unique in the page. */
function shapesOf(markup: string, prefix: string): Node {
  // `sanitize` returns `undefined` for an empty string.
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
