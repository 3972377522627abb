import { Button, type ButtonProps } from "../buttons/Button.tsx";
import { classNames } from "../classNames.ts";
import { useToolbarTabIndex } from "../focus/ToolbarContext.ts";
import { Icon } from "../icons/Icon.tsx";
import type { IconName } from "../icons/icons.ts";
import { tooltipAttributes } from "../tooltip/Tooltip.tsx";
import "./Toolbar.css";

export interface ToolbarButtonProps extends Omit<ButtonProps, "iconLeft" | "iconRight" | "view"> {
  /** The accessible name and the tooltip. The visible text is in `children`. */
  label: string;
  icon?: IconName;
  /** The keyboard shortcut in the tooltip. */
  hotkey?: string;
  /** Whether to show an arrow, because the button opens a menu or panel. */
  hasChevron?: boolean;
}

/** A flat button in a toolbar. A click doesn't move the focus. */
export function ToolbarButton({ label, icon, hotkey, hasChevron, children, ...button }: ToolbarButtonProps) {
  return (
    <Button
      aria-label={label}
      {...tooltipAttributes({ content: label, hotkey })}
      {...button}
      view="flat"
      className={classNames("tessel-toolbar-button", button.className)}
      iconLeft={icon}
      tabIndex={useToolbarTabIndex() ?? button.tabIndex}
      onMouseDown={(event) => {
        button.onMouseDown?.(event);
        event.preventDefault();
      }}
    >
      {typeof children === "string" ? <span className="tessel-line">{children}</span> : children}
      {hasChevron && <Icon name="chevronDown" size="xs" className="tessel-toolbar-chevron" />}
    </Button>
  );
}
