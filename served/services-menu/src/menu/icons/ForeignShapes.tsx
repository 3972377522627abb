import DOMPurify, { type Config } from "dompurify";

/** Filled shapes, and nothing that could run, load or restyle anything. */
const SHAPES = {
  ALLOWED_TAGS: ["svg", "g", "path"],
  ALLOWED_ATTR: ["viewBox", "d", "transform", "fill-rule", "clip-rule"],
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
  KEEP_CONTENT: false,
  RETURN_DOM_FRAGMENT: true as const,
} satisfies Config;

/** Draws what markup from anywhere holds, inside a drawing of our own and in its colour. */
export function ForeignShapes({ markup }: { markup: string }) {
  return <g fill="currentColor" ref={(group) => group?.replaceChildren(DOMPurify.sanitize(markup, SHAPES) ?? "")} />;
}
