/*
 * Renders a small span with an optional icon ahead of its content.
 */
import type { ComponentProps } from "react";
import { Icon } from "../icons/Icon.tsx";
import type { IconName } from "../icons/icons.ts";
import type { Tone } from "../theme/Tone.ts";
import "./marks.css";

/** A short label or number next to an element. */
export function Badge({
  tone = "info",
  icon,
  children,
  ...rest
}: ComponentProps<"span"> & { tone?: Tone; icon?: IconName }) {
  // `rest` comes first, so a `className` from the caller can't replace the badge's own.
  return (
    <span {...rest} className="tessel-badge" data-tone={tone}>
      {icon && <Icon name={icon} size="xs" />}
      {children}
    </span>
  );
}
