/*
 * Puts a normal toolbar button beside a narrow arrow button, which serves as the trigger of a menu
 * for `items` or of a popover for `panel`.
 */
import type { ReactElement, ReactNode } from "react";
import { DropdownMenu } from "../menus/DropdownMenu.tsx";
import type { MenuSource } from "../menus/MenuItem.ts";
import { t } from "../messages.ts";
import { PopoverButton } from "../popover/PopoverButton.tsx";
import { ToolbarButton, type ToolbarButtonProps } from "./ToolbarButton.tsx";

export type SplitButtonProps = ToolbarButtonProps & ({ items: MenuSource } | { panel(close: () => void): ReactNode });

/** A toolbar button with a default action, and an arrow that opens a menu or panel with alternatives. */
export function SplitButton(props: SplitButtonProps) {
  // Widens the union so that both keys can be read, and keeps them out of the attributes of the
  // main button.
  const { items, panel, ...button }: ToolbarButtonProps & { items?: MenuSource; panel?(close: () => void): ReactNode } =
    props;
  const label = t("options", { label: button.label });
  // A test id "color" gives the arrow "color-options"; without one, the arrow has none either.
  const testId = button.testId && `${button.testId}-options`;
  const arrow: ReactElement<ToolbarButtonProps> = (
    <ToolbarButton
      className="tessel-split-arrow"
      label={label}
      hasChevron
      isDisabled={button.isDisabled}
      testId={testId}
    />
  );
  return (
    <span className="tessel-split-button">
      <ToolbarButton {...button} />
      {items && <DropdownMenu trigger={arrow} items={items} />}
      {panel && (
        <PopoverButton trigger={arrow} label={button.label}>
          {panel}
        </PopoverButton>
      )}
    </span>
  );
}
