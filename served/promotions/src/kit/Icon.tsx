/*
 * Draws an icon as a `<span>` whose content comes from one of several sources. A glyph's name
 * leads to the tables below and then to `draw`, which returns either an icon of the design system
 * or an inline `<svg>`. A glyph that is an element is cloned with the class of a glyph, and `type`
 * and `url` leave the drawing to CSS.
 */
import { classNames, type IconName, Icon as PageIcon } from "@zorvy/design-system";
import { parsePictureUrl } from "@zorvy/services-menu";
import { type ComponentProps, cloneElement, isValidElement, type ReactElement, type ReactNode } from "react";
import { blockClass } from "./blockClass.ts";
import "./Icon.css";

/** An icon that consists of a single path. */
interface Glyph {
  readonly width: number;
  readonly height: number;
  readonly path: string;
  readonly isFilled?: boolean;
  /** Whether the glyph fills the icon. */
  readonly isScaled?: boolean;
}

/** An icon of the design system. */
interface PageGlyph {
  readonly icon: IconName;
}

/**
 * `satisfies` checks the entries but keeps their literal keys, from which `IconProps` and `small`
 * derive the permitted names. A new entry can thus be used as a `glyph` at once.
 */
const glyphs = {
  "carets-v": { width: 8, height: 14, path: "M0 5l4-5 4 5zM0 9l4 5 4-5z", isFilled: true },
  "type-arrow": { width: 13, height: 8, path: "M1 1l5.5 5.5L12 1" },
  "type-check": { width: 16, height: 10, path: "M1 4l5 5 9-8" },
  "type-close": { width: 10, height: 10, path: "M1 1l8 8M9 1l-8 8" },
  "type-cross-websearch": { width: 16, height: 16, path: "M3 3l10 10M13 3L3 13" },
  "type-cross": { width: 14, height: 14, path: "M1 1l12 12M13 1L1 13" },
  "type-filter": {
    width: 20,
    height: 16,
    path: "M0 4h4M10 4h10M0 12h10M16 12h4M10 4a3 3 0 1 1-6 0 3 3 0 0 1 6 0zM16 12a3 3 0 1 1-6 0 3 3 0 0 1 6 0z",
  },
  "type-indeterminate": { width: 17, height: 17, path: "M4 8.5h9" },
  "type-tick": { width: 14, height: 10, path: "M1 5l4 4 8-8" },
  "x-sign": {
    width: 20,
    height: 20,
    isScaled: true,
    path: "M10 0a10 10 0 1 1 0 20 10 10 0 0 1 0-20zM5 6.5L8.5 10 5 13.5 6.5 15l3.5-3.5 3.5 3.5 1.5-1.5-3.5-3.5L15 6.5 13.5 5 10 8.5 6.5 5z",
    isFilled: true,
  },
  "type-arrow-Tandem": { icon: "chevronDown" },
  "type-check-Tandem": { icon: "check" },
} satisfies Readonly<Record<string, Glyph | PageGlyph>>;

/**
 * Replacements for the size "xs" only. "type-arrow" is then 11 by 7 instead of 13 by 8, whereas
 * "type-check" has no entry here and stays 16 by 10.
 */
const small: { readonly [Name in keyof typeof glyphs]?: Glyph } = {
  "type-arrow": { width: 11, height: 7, path: "M1 1l4.5 4.5L10 1" },
  "type-cross": { width: 10, height: 10, path: "M1 1l8 8M9 1l-8 8" },
};

export interface IconProps extends ComponentProps<"span"> {
  /** The name of a glyph, or any icon element that accepts a class. */
  glyph?: keyof typeof glyphs | ReactElement<{ className?: string }>;
  /** An icon that the style sheet of the web page draws. */
  type?: "arrow" | "close" | "cross-websearch" | "cross" | "filter";
  /** The direction in which the icon points. */
  direction?: "top" | "right" | "bottom" | "left";
  size?: "xs" | "s" | "m" | "l";
  /** The address of a picture to show. */
  url?: string;
}

/** A decorative icon, which is hidden from screen readers. */
export function Icon({ glyph, type, direction, size, url, style, className, children, ...rest }: IconProps) {
  const address = parsePictureUrl(url);
  const name = typeof glyph === "string" ? glyph : undefined;
  // `JSON.stringify` puts the address in quotes, so that a parenthesis in it doesn't end the
  // `url()`. The picture replaces a `backgroundImage` in `style`, but an address that yields
  // nothing leaves `style` as it was. `children` are shown only without a `glyph`.
  return (
    <span
      {...rest}
      aria-hidden
      className={blockClass(
        "Icon",
        { direction, size, type, glyph: name, hasGlyph: Boolean(glyph) },
        classNames(className),
      )}
      style={address ? { ...style, backgroundImage: `url(${JSON.stringify(address)})` } : style}
    >
      {name && draw((size === "xs" && small[name]) || glyphs[name])}
      {isValidElement(glyph) && cloneElement(glyph, { className: "Icon-Glyph" })}
      {!glyph && children}
    </span>
  );
}

function draw(glyph: Glyph | PageGlyph): ReactNode {
  if ("icon" in glyph) return <PageIcon name={glyph.icon} size="sm" className="Icon-Glyph" />;
  const { width, height, path, isFilled, isScaled } = glyph;
  // With "evenodd", an area enclosed by two outlines is left empty, which cuts the cross out of
  // the disc of "x-sign". Other glyphs are mere lines, so they get a stroke and inherit
  // `fill="none"` from the `<svg>`.
  const paint = isFilled
    ? { fill: "currentColor", fillRule: "evenodd" as const }
    : { stroke: "currentColor", strokeWidth: 1.5 };
  // A scaled glyph has no width and height of its own, only the `viewBox`, so its size is up to
  // the style sheet.
  return (
    <svg
      {...(!isScaled && { width, height })}
      viewBox={`0 0 ${width} ${height}`}
      fill="none"
      aria-hidden
      focusable="false"
    >
      <path d={path} {...paint} />
    </svg>
  );
}
