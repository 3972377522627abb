import type { ComponentProps } from "react";
import { blockClass } from "./blockClass.ts";
import "./Link.css";

/** A whole strip or picture that leads somewhere by its `onClick`. It holds no other control. */
export function Link({ className, ...button }: ComponentProps<"button">) {
  return <button type="button" {...button} className={blockClass("Link", {}, className)} />;
}
