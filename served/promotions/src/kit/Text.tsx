import type { ComponentProps } from "react";
import { blockClass } from "./blockClass.ts";
import "./Text.css";

/** Sizes of letters and lines, by what they are for. */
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
  /** Cuts what has no room in `maxLines`. */
  overflow?: "ellipsis" | "fade" | "fade-horizontal";
  maxLines?: number;
}

/** The words of a promotion, which are larger than those of the page. */
export function Text(props: TextProps) {
  const { as = "span", typography, weight, color, align, overflow, maxLines = 1, style, className, ...rest } = props;
  const Element = as as "span";
  return (
    <Element
      {...rest}
      style={overflow ? { ...style, ...cutAfter(maxLines, overflow) } : style}
      className={blockClass("Text", { typography, weight, color, align, overflow }, className)}
    />
  );
}

/** The style sheet does the cutting. It can't be told a number in another way. */
function cutAfter(lines: number, overflow: TextProps["overflow"]) {
  if (overflow === "ellipsis") return { WebkitLineClamp: lines };
  return lines === 1 ? { whiteSpace: "nowrap" } : { maxHeight: `${lines}lh` };
}
