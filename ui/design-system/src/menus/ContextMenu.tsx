import { Menu } from "@base-ui/react/menu";
import type { Anchor, Placement } from "../layers/positioning.ts";
import { useFocusReturn, useLayer } from "../layers/useLayer.ts";
import type { MenuSource } from "./MenuItem.ts";
import { MenuPopup } from "./MenuPopup.tsx";

export interface ContextMenuProps {
  isOpen: boolean;
  /** Called with false when it asks to be closed. */
  onOpenChange(isOpen: boolean): void;
  /** Usually the point of a click, or the rectangle of what has the focus. */
  anchor: Anchor;
  items: MenuSource;
  /** Its name for a screen reader. */
  label?: string;
  placement?: Placement;
  /** A click on an element of this class doesn't close it. */
  closeExceptionClassName?: string;
  testId?: string;
}

/** A menu without a button, which its owner opens. */
export function ContextMenu(props: ContextMenuProps) {
  return props.isOpen ? <OpenContextMenu {...props} /> : null;
}

function OpenContextMenu(props: ContextMenuProps) {
  const { onOpenChange, closeExceptionClassName, placement = "right-start", ...popup } = props;
  const keeper = useFocusReturn();
  // A click opens it at a point.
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
