import { Icon } from "../icons/Icon.tsx";
import type { MenuItem } from "./MenuItem.ts";
import "./Menu.css";

/** What a row of a menu or a list shows. A tick takes the place of the icon. */
export function MenuRow({ item, isTicked }: { item: MenuItem; isTicked?: boolean }) {
  const { icon, startSlot, label, description, midSlot, shortcut } = item;
  // What a row shows in place of an icon is its point, and stays when it is chosen.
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
