/*
 * Renders text in a chosen element, handing style, colour and line limit to the style sheet as
 * data attributes.
 */
import type { HTMLAttributes } from "react";
import { classNames } from "../classNames.ts";
import "./Typography.css";

export interface TypographyProps extends HTMLAttributes<HTMLElement> {
  typography?:
    | "heading-lg"
    | "heading-md"
    | "body-md-regular"
    | "body-md-medium"
    | "body-sm-regular"
    | "body-sm-medium";
  as?: "span" | "div" | "p" | "h1" | "h2" | "h3";
  color?: "secondary" | "danger";
  /** Maximum number of lines, followed by an ellipsis. */
  lines?: number;
  testId?: string;
}

/** Text in a typographic style, without margins. */
export function Typography(props: TypographyProps) {
  const { typography = "body-md-regular", as: Element = "span", color, lines, testId, ...rest } = props;
  // The caller's attributes come first, so they can't replace the class names or data attributes
  // set here. One line uses the class `tessel-line`; `lines={3}` sets `WebkitLineClamp` to 3,
  // unless the caller's `style` overrides it.
  return (
    <Element
      {...rest}
      className={classNames("tessel-text", lines === 1 && "tessel-line", rest.className)}
      style={lines && lines > 1 ? { WebkitLineClamp: lines, ...rest.style } : rest.style}
      data-typography={typography}
      data-color={color}
      data-lines={lines}
      data-testid={testId}
    />
  );
}
