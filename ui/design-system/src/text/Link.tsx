import type { ComponentProps } from "react";
import { classNames } from "../classNames.ts";
import "./Typography.css";

/** A link to an outside address, inside a text. What acts in the page is a `Button` of the view "link". */
export function Link({ className, ...anchor }: ComponentProps<"a"> & { href: string }) {
  return <a target="_blank" rel="noreferrer" {...anchor} className={classNames("tessel-link", className)} />;
}
