import { classNames } from "../classNames.ts";
import { type IconName, icons } from "./icons.ts";
import { type IconSize, resolveIconSize } from "./resolveIconSize.ts";
import "./Icon.css";

/** A line icon in the colour of the text. Hidden from screen readers, because the control has the label. */
export function Icon({ name, size, className }: { name: IconName; size?: IconSize; className?: string }) {
  const Drawing = icons[name];
  return (
    <Drawing className={classNames("tessel-icon", className)} data-size={resolveIconSize(size, "sm")} aria-hidden />
  );
}
