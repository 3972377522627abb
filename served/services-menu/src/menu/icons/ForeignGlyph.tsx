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

/** Draws markup from anywhere in the colour of the text around it. */
export function ForeignGlyph({ markup }: { markup: string }) {
  return (
    <svg
      className="tessel-icon"
      fill="currentColor"
      aria-hidden
      focusable="false"
      ref={(svg) => svg?.replaceChildren(DOMPurify.sanitize(markup, SHAPES) ?? "")}
    />
  );
}
