import { classNames } from "../classNames.ts";
import type { IconName } from "../icons/icons.ts";
import { tooltipAttributes } from "../tooltip/Tooltip.tsx";
import { Button, type ButtonProps } from "./Button.tsx";

export interface IconButtonProps extends Omit<ButtonProps, "iconLeft" | "iconRight" | "children"> {
  icon: IconName;
  /** The accessible name and the tooltip. */
  label: string;
  /** The keyboard shortcut in the tooltip. */
  hotkey?: string;
}

/** A square button with only an icon. */
export function IconButton({ icon, label, hotkey, className, ...button }: IconButtonProps) {
  return (
    <Button
      view="flat"
      aria-label={label}
      {...tooltipAttributes({ content: label, hotkey })}
      {...button}
      className={classNames("tessel-icon-button", className)}
      iconLeft={icon}
    />
  );
}
