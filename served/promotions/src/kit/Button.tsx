import { Button as Base, type ButtonProps as BaseProps, type ButtonView } from "@zorvy/design-system";
import { blockClass } from "./blockClass.ts";
import "./Button.css";

const VIEWS: Readonly<Record<string, ButtonView>> = {
  action: "brand",
  brand: "brand",
  clear: "flat",
  default: "neutral",
  premium: "brand",
  pseudo: "neutral",
  raised: "neutral",
};

export interface ButtonProps extends Omit<BaseProps, "view" | "size"> {
  /** "action", "brand", "clear", "default", "premium", "pseudo" or "raised". What else a service names is "default". */
  view?: string | undefined;
  size?: "s" | "m" | "l" | "xxl";
  /** Whether it fills its row. */
  width?: "max" | undefined;
}

/** The button of all promotions. One that shows only an icon has it as its child, and needs an `aria-label`. */
export function Button({ view: name, size = "m", width, className, ...button }: ButtonProps) {
  const view = name && Object.hasOwn(VIEWS, name) ? name : "default";
  return <Base {...button} view={VIEWS[view]!} className={blockClass("Button2", { view, size, width }, className)} />;
}
