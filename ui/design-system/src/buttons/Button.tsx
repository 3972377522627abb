import { type ComponentProps, useState } from "react";
import { classNames } from "../classNames.ts";
import { keepFocus } from "../focus/keepFocus.ts";
import { Icon } from "../icons/Icon.tsx";
import type { IconName } from "../icons/icons.ts";
import "./Button.css";

/** "brand" is for the main button of a group. "flat" has no background until it is hovered. */
export type ButtonView = "neutral" | "brand" | "contrast" | "danger" | "flat" | "link";

export interface ButtonProps extends Omit<ComponentProps<"button">, "disabled"> {
  view?: ButtonView;
  /** The heights are 16, 24, 28 and 36 px. */
  size?: "xxs" | "sm" | "md" | "lg";
  iconLeft?: IconName;
  iconRight?: IconName;
  isDisabled?: boolean;
  /** Makes the button a toggle. */
  isPressed?: boolean;
  testId?: string;
}

/**
 * A button with text. For an icon without text use `IconButton`, and in toolbars `ToolbarButton`. A button that becomes
 * disabled while it has the focus keeps it, so that the next key press doesn't go to the document.
 */
export function Button(props: ButtonProps) {
  const {
    view = "neutral",
    size = "md",
    iconLeft,
    iconRight,
    isDisabled,
    isPressed,
    testId,
    children,
    ...rest
  } = props;
  const [hasFocus, setHasFocus] = useState(false);
  const isResting = isDisabled && hasFocus;
  return (
    <button
      type="button"
      aria-pressed={isPressed}
      data-testid={testId}
      {...rest}
      className={classNames("tessel-button", rest.className)}
      data-view={view}
      data-size={size}
      disabled={isDisabled && !hasFocus}
      {...(isResting && { "aria-disabled": true })}
      onClick={isResting ? (event) => event.preventDefault() : rest.onClick}
      onFocus={(event) => {
        setHasFocus(true);
        rest.onFocus?.(event);
      }}
      onBlur={(event) => {
        // The focus is only lost if another element gets it, not if the user switches to another window.
        setHasFocus(document.activeElement === event.currentTarget);
        rest.onBlur?.(event);
      }}
      onPointerDown={isDisabled ? keepFocus : rest.onPointerDown}
    >
      {iconLeft && <Icon name={iconLeft} />}
      {typeof children === "string" ? <span className="tessel-line">{children}</span> : children}
      {iconRight && <Icon name={iconRight} />}
    </button>
  );
}
