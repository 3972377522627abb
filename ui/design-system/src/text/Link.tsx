import type { ComponentProps } from "react";
import { classNames } from "../classNames.ts";
import "./Typography.css";

/** A link to an external URL within text. For actions in the page use a `Button` with the view "link". */
export function Link({ className, ...anchor }: ComponentProps<"a"> & { href: string }) {
  return <a target="_blank" rel="noreferrer" {...anchor} className={classNames("tessel-link", className)} />;
}
