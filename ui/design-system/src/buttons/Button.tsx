import { type ComponentProps, useState } from "react";
import { classNames } from "../classNames.ts";
import { keepFocus } from "../focus/keepFocus.ts";
import { Icon } from "../icons/Icon.tsx";
import type { IconName } from "../icons/icons.ts";
import "./Button.css";

/** "brand" is the main button of its place, "flat" shows nothing but its words until it is hovered. */
export type ButtonView = "neutral" | "brand" | "contrast" | "danger" | "flat" | "link";

export interface ButtonProps extends Omit<ComponentProps<"button">, "disabled"> {
  view?: ButtonView;
  /** 16, 24, 28 or 36 px high. */
  size?: "xxs" | "sm" | "md" | "lg";
  iconLeft?: IconName;
  iconRight?: IconName;
  isDisabled?: boolean;
  /** Makes it a toggle. */
  isPressed?: boolean;
  testId?: string;
}

/**
 * A button with words. `IconButton` is one without, and `ToolbarButton` one for bars. One that is disabled while it has
 * the focus keeps that, as after its last match has been replaced: the next Enter would go to the document.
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
        // It has it again when the user comes back to the window.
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
