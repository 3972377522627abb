import { pickDefined } from "@zorvy/utils";
import { cssColor, cssLength, unquoteCss } from "./cssValues.ts";
import type { Declarations } from "./StyleSheets.ts";

/** The font properties that an element specifies. */
export interface CssFontProperties {
  readonly family?: string;
  /** In pixels. */
  readonly size?: number;
  /** Six hexadecimal digits. */
  readonly color?: string;
  readonly isBold?: boolean;
  readonly isItalic?: boolean;
  readonly isUnderlined?: boolean;
  /** Only applies if there is an underline. */
  readonly hasDoubleLine?: boolean;
  readonly isStruck?: boolean;
  readonly position?: "super" | "sub";
}

const looksOfTags: readonly (readonly [RegExp, CssFontProperties])[] = [
  [/^(b|strong|th)$/, { isBold: true }],
  [/^(i|em|cite|dfn|var|address)$/, { isItalic: true }],
  [/^(u|ins)$/, { isUnderlined: true }],
  [/^(s|strike|del)$/, { isStruck: true }],
  [/^sup$/, { position: "super" }],
  [/^sub$/, { position: "sub" }],
  [/^(pre|code|kbd|samp|tt)$/, { family: "Courier New" }],
];

/** The sizes 1 to 7 of the `font` element, in pixels. */
const fontSizes = [8, 10, 12, 14, 18, 24, 36].map((points) => (points * 96) / 72);
const genericFamilies = new Map(
  Object.entries({ serif: "Times New Roman", "sans-serif": "Arial", monospace: "Courier New" }),
);

/**
 * Reads the font properties of an element from its tag, the attributes of `font` and its style, in ascending priority.
 * `em` is the inherited font size.
 */
export function readFontProperties(element: Element, css: Declarations, em: number): CssFontProperties {
  const { localName: tag } = element;
  const attribute = (name: string) => (tag === "font" && element.getAttribute(name)) || undefined;
  const [weight, slant, position] = [css.get("font-weight"), css.get("font-style"), css.get("vertical-align")];
  const decoration = css.get("text-decoration") ?? css.get("text-decoration-line");
  const lineStyle = css.get("text-decoration-style") ?? decoration;
  const own: CssFontProperties = {
    family: firstFontFamily(css.get("font-family") ?? attribute("face")),
    size: cssLength(css.get("font-size"), em) ?? fontSizes[Number(attribute("size")) - 1],
    color: cssColor(css.get("color") ?? attribute("color")),
    isBold: weight ? /bold/i.test(weight) || Number(weight) >= 600 : undefined,
    isItalic: slant ? /italic|oblique/i.test(slant) : undefined,
    isUnderlined: decoration === "none" ? false : decoration?.includes("underline") || undefined,
    hasDoubleLine: lineStyle?.includes("double"),
    isStruck: decoration?.includes("line-through") || undefined,
    position: position === "super" || position === "sub" ? position : undefined,
  };
  return { ...looksOfTags.find(([tags]) => tags.test(tag))?.[1], ...pickDefined(own) };
}

/** Returns the first font of a list. Names of system fonts are skipped, because other systems don't have them. */
export function firstFontFamily(families = ""): string | undefined {
  const names = families.split(",").map((name) => unquoteCss(name).slice(0, 64));
  const name = names.find((name) => name && !/^(-|ui-|system-ui|BlinkMac|inherit|initial|var\()/.test(name));
  return name && (genericFamilies.get(name.toLowerCase()) ?? name);
}
