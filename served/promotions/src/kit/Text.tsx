import type { ComponentProps } from "react";
import { blockClass } from "./blockClass.ts";
import "./Text.css";

export interface TextProps extends ComponentProps<"span"> {
  as?: "span" | "p" | "h1" | "h2";
  typography?:
    | "body-long-m"
    | "body-short-s"
    | "body-short-m"
    | "body-short-l"
    | "body-short-xl"
    | "headline-xs"
    | "headline-l"
    | "subheader-m"
    | "subheader-l"
    | "subheader-xl";
  weight?: "medium" | "bold";
  color?: "secondary";
  align?: "center";
}

/** The words of a promotion, which are larger than those of the page. */
export function Text({ as = "span", typography, weight, color, align, className, ...rest }: TextProps) {
  const Element = as as "span";
  return <Element {...rest} className={blockClass("Text", { typography, weight, color, align }, className)} />;
}
