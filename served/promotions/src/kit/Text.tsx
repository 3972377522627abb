import type { ComponentProps } from "react";
import { blockClass } from "./blockClass.ts";
import "./Text.css";

/** Font sizes and line heights by purpose. */
export type Typography =
  | `body-long-${"s" | "m" | "l" | "xl"}`
  | `body-short-${"s" | "m" | "l" | "xl"}`
  | `caption-${"m" | "l" | "xl"}`
  | `control-${"xxs" | "xs" | "s" | "m" | "l" | "xl" | "xxl"}`
  | `display-${"s" | "m" | "l" | "xl"}`
  | `headline-${"xs" | "s" | "m" | "l" | "xl"}`
  | `overline-${"s" | "m" | "l"}`
  | `subheader-${"s" | "m" | "l" | "xl"}`;

export interface TextProps extends ComponentProps<"span"> {
  as?: "span" | "p" | "h1" | "h2";
  typography?: Typography;
  weight?: "light" | "regular" | "medium" | "bold";
  color?: "secondary";
  align?: "center";
  /** How text that exceeds `maxLines` is truncated. */
  overflow?: "ellipsis" | "fade" | "fade-horizontal";
  maxLines?: number;
}

/** Text of a promotion. Its font is larger than that of the page. */
export function Text(props: TextProps) {
  const { as = "span", typography, weight, color, align, overflow, maxLines = 1, style, className, ...rest } = props;
  const Element = as as "span";
  return (
    <Element
      {...rest}
      style={overflow ? { ...style, ...lineClampStyle(maxLines, overflow) } : style}
      className={blockClass("Text", { typography, weight, color, align, overflow }, className)}
    />
  );
}

/** Returns the styles that depend on the number of lines. The others are in the style sheet. */
function lineClampStyle(lines: number, overflow: TextProps["overflow"]) {
  if (overflow === "ellipsis") return { WebkitLineClamp: lines };
  return lines === 1 ? { whiteSpace: "nowrap" } : { maxHeight: `${lines}lh` };
}
