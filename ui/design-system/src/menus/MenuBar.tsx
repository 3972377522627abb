import { Menu } from "@base-ui/react/menu";
import { Menubar } from "@base-ui/react/menubar";
import { type ComponentProps, useRef, useState } from "react";
import { Button } from "../buttons/Button.tsx";
import { classNames } from "../classNames.ts";
import { keepFocus } from "../focus/keepFocus.ts";
import { layerStack } from "../layers/LayerStack.ts";
import { PopupFocusKeeper } from "../layers/PopupFocusKeeper.ts";
import type { MenuItem, MenuSource } from "./MenuItem.ts";
import { MenuPopup, useMenuLayer } from "./MenuPopup.tsx";

export interface MenuBarMenu extends Pick<MenuItem, "itemKey" | "testId" | "attributes"> {
  label: string;
  items: MenuSource;
}

export interface MenuBarProps extends Pick<ComponentProps<"div">, "ref" | "className"> {
  /** The accessible name. */
  label: string;
  menus: readonly MenuBarMenu[];
}

/**
 * The menus of a window. To focus the menu bar, focus its first button. After a row was chosen, the focus is in the
 * document; after a menu was dismissed, it returns to its previous element. While a menu is open, changes of `menus`
 * are delayed, so that nothing moves under the pointer.
 */
export function MenuBar({ label, menus, className, ref }: MenuBarProps) {
  const [isOpen, setOpen] = useState(false);
  const [visit] = useState(() => new MenuBarVisit(setOpen));
  const [shown, show] = useState(menus);
  if (!isOpen && shown !== menus) show(menus);
  return (
    <Menubar ref={ref} className={classNames("tessel-menu-bar", className)} aria-label={label} modal={false}>
      {shown.map((menu) => (
        <BarMenu key={menu.itemKey} menu={menu} visit={visit} />
      ))}
    </Menubar>
  );
}

/** The state from the opening of a menu until all are closed, including moves to neighbouring menus. */
class MenuBarVisit {
  readonly #keeper = new PopupFocusKeeper();
  readonly #open = new Set<string>();
  #isByKeyboard = false;
  #isOver = true;

  constructor(private readonly onChange: (isOpen: boolean) => void) {}

  opened(key: string, trigger: Element): void {
    if (this.#isOver) {
      this.#isByKeyboard = trigger.closest("[role=menubar]")!.contains(document.activeElement);
      this.#keeper.rememberOpener();
    } else if (this.#isByKeyboard) this.#keeper.rememberOpener(trigger);
    this.#isOver = false;
    this.#open.add(key);
    this.onChange(true);
  }

  isAt(key: string): boolean {
    return this.#open.has(key);
  }

  closed(key: string, isForNeighbour: boolean): void {
    this.#open.delete(key);
    this.onChange(this.#open.size > 0);
    if (this.#open.size || isForNeighbour) return;
    this.#isOver = true;
    this.#keeper.returnFocusLater();
  }

  finish(): void {
    this.#keeper.returnFocus();
    if (this.#isByKeyboard) layerStack.focusDocument();
  }
}

function BarMenu({ menu, visit }: { menu: MenuBarMenu; visit: MenuBarVisit }) {
  const { itemKey, label, items, testId, attributes } = menu;
  const { actionsRef, setOpen, finish } = useMenuLayer(() => visit.finish());
  const trigger = useRef<HTMLButtonElement>(null);
  const [isByKey, setByKey] = useState(false);

  const handleOpenChange = (isOpen: boolean, { reason, event }: Menu.Root.ChangeEventDetails) => {
    setOpen(isOpen);
    // Focusing the trigger below is reported as another opening, which must be ignored.
    if (isOpen && !visit.isAt(itemKey))
      setByKey(!(event instanceof MouseEvent) || (event.type === "click" && !event.detail));
    if (isOpen) {
      visit.opened(itemKey, trigger.current!);
      // The arrow keys only work if the trigger has the focus, which a click doesn't move.
      trigger.current!.focus();
    } else visit.closed(itemKey, reason === "sibling-open" || reason === "list-navigation");
  };

  return (
    <Menu.Root actionsRef={actionsRef} onOpenChange={handleOpenChange}>
      <Menu.Trigger
        ref={trigger}
        render={<Button view="flat" testId={testId} {...attributes} />}
        onMouseDown={keepFocus}
      >
        {label}
      </Menu.Trigger>
      <MenuPopup items={items} placement="bottom-start" offset={4} isByKey={isByKey} finish={finish} />
    </Menu.Root>
  );
}
