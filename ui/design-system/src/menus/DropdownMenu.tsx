/*
 * Joins a trigger button to a menu popup and manages where the focus goes afterwards. The library
 * holds the open state; `handleOpenChange` passes changes to the layer and the focus keeper, while
 * `finish` closes through `actionsRef`.
 */
import { Menu } from "@base-ui/react/menu";
import { type ReactElement, useState } from "react";
import { PopupFocusKeeper } from "../layers/PopupFocusKeeper.ts";
import type { Placement } from "../layers/positioning.ts";
import type { MenuSource } from "./MenuItem.ts";
import { MenuPopup, useMenuLayer } from "./MenuPopup.tsx";

export interface DropdownMenuProps {
  /** A button of the design system. */
  trigger: ReactElement<{ isDisabled?: boolean }>;
  items: MenuSource;
  placement?: Placement;
  onOpen?(): void;
  testId?: string;
  /** In pixels. By default, the menu fits its rows. */
  width?: number | undefined;
}

/** A button that opens a menu below it. */
export function DropdownMenu({ trigger, items, placement = "bottom-start", onOpen, testId, width }: DropdownMenuProps) {
  const [keeper] = useState(() => new PopupFocusKeeper());
  // `finish` returns the focus at once, so that a row's action runs afterwards and may move it
  // again.
  const { actionsRef, setOpen, finish } = useMenuLayer(() => keeper.returnFocus());

  const handleOpenChange = (isOpen: boolean) => {
    setOpen(isOpen);
    if (!isOpen) return keeper.returnFocusLater();
    // The opener is remembered ahead of `onOpen`, which may itself move the focus.
    keeper.rememberOpener();
    onOpen?.();
  };

  return (
    <Menu.Root modal={false} actionsRef={actionsRef} onOpenChange={handleOpenChange}>
      <Menu.Trigger render={trigger} disabled={trigger.props.isDisabled} />
      <MenuPopup items={items} placement={placement} offset={4} testId={testId} width={width} finish={finish} />
    </Menu.Root>
  );
}
