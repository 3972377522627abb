import { Menu } from "@base-ui/react/menu";
import type { Anchor, Placement } from "../layers/positioning.ts";
import { useFocusReturn, useLayer } from "../layers/useLayer.ts";
import type { MenuSource } from "./MenuItem.ts";
import { MenuPopup } from "./MenuPopup.tsx";

export interface ContextMenuProps {
  isOpen: boolean;
  /** Called with `false` when the menu should close. */
  onOpenChange(isOpen: boolean): void;
  /** Usually the position of a click, or the rectangle of the focused element. */
  anchor: Anchor;
  items: MenuSource;
  /** The accessible name. */
  label?: string;
  placement?: Placement;
  /** A click on an element with this class doesn't close the menu. */
  closeExceptionClassName?: string;
  testId?: string;
}

/** A menu without a button. Its owner controls whether it is open. */
export function ContextMenu(props: ContextMenuProps) {
  return props.isOpen ? <OpenContextMenu {...props} /> : null;
}

function OpenContextMenu(props: ContextMenuProps) {
  const { onOpenChange, closeExceptionClassName, placement = "right-start", ...popup } = props;
  const keeper = useFocusReturn();
  // After a click, the anchor is a point without a size.
  const isByKey = "width" in popup.anchor;
  const handleDismissal = (_: boolean, details: Menu.Root.ChangeEventDetails) => {
    const { target } = details.event;
    const isExcepted =
      closeExceptionClassName && target instanceof Element && target.closest(`.${closeExceptionClassName}`);
    if (isExcepted) details.cancel();
    else onOpenChange(false);
  };

  const finish = () => {
    onOpenChange(false);
    keeper.returnFocus();
  };
  useLayer(true, () => onOpenChange(false), { finish });

  return (
    <Menu.Root open modal={false} onOpenChange={handleDismissal}>
      <MenuPopup {...popup} placement={placement} offset={2} isByKey={isByKey} finish={finish} />
    </Menu.Root>
  );
}
