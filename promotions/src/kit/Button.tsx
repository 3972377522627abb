import { Button as Base, type ButtonProps as BaseProps, type ButtonView } from "@zorvy/design-system";
import { blockClass } from "./blockClass.ts";
import "./Button.css";

const VIEWS: Readonly<Record<string, ButtonView>> = {
  action: "brand",
  brand: "brand",
  premium: "brand",
  clear: "flat",
};

export interface ButtonProps extends Omit<BaseProps, "view" | "size"> {
  /** "action", "brand", "clear", "default", "premium", "pseudo" or "raised". The server may name others, which look like "default". */
  view?: string | undefined;
  size?: "s" | "m" | "l" | "xl" | "xxl";
  /** Whether it fills its row. */
  width?: "max" | undefined;
}

/** The button of all promotions. One that shows only an icon has it as its child, and needs an `aria-label`. */
export function Button({ view = "default", size = "m", width, className, ...button }: ButtonProps) {
  return (
    <Base
      {...button}
      view={Object.hasOwn(VIEWS, view) ? VIEWS[view]! : "neutral"}
      className={blockClass("Button2", { view, size, width }, className)}
    />
  );
}
