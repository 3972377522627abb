import { Button, type ButtonProps } from "../buttons/Button.tsx";
import { classNames } from "../classNames.ts";
import { useToolbarTabIndex } from "../focus/ToolbarContext.ts";
import { Icon } from "../icons/Icon.tsx";
import type { IconName } from "../icons/icons.ts";
import { tooltipAttributes } from "../tooltip/Tooltip.tsx";
import "./Toolbar.css";

export interface ToolbarButtonProps extends Omit<ButtonProps, "iconLeft" | "iconRight" | "view"> {
  /** Its name, and its tooltip. Words that it shows are its children. */
  label: string;
  icon?: IconName;
  /** The keys that do the same, as they are shown. */
  hotkey?: string;
  /** Shows that it opens a menu or a panel. */
  hasChevron?: boolean;
}

/** A flat button of a bar. A click on it leaves the focus where it is. */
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
