import { Icon } from "../icons/Icon.tsx";
import type { MenuItem } from "./MenuItem.ts";
import "./Menu.css";

/** The content of a row in a menu or list. A tick replaces the icon. */
export function MenuRow({ item, isTicked }: { item: MenuItem; isTicked?: boolean }) {
  const { icon, startSlot, label, description, midSlot, shortcut } = item;
  // Content that replaces the icon is more important than the tick, so it stays when the row is selected.
  const start = startSlot ?? (isTicked ? <Tick /> : icon && <Icon name={icon} />);
  return (
    <>
      <span className="tessel-menu-start">{start}</span>
      <span className="tessel-menu-label tessel-line">
        {label}
        {description && <span className="tessel-menu-description">{description}</span>}
      </span>
      {midSlot}
      <span className="tessel-menu-end">
        {shortcut}
        {isTicked && startSlot && <Tick />}
        {(item.options || item.panel) && <Icon name="chevronRight" />}
      </span>
    </>
  );
}

function Tick() {
  return <Icon name="check" className="tessel-menu-tick" />;
}
