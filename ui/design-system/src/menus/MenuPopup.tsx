import { Menu } from "@base-ui/react/menu";
import { observer } from "@zorvy/signals/react";
import { createContext, Fragment, Suspense, use, useEffect, useLayoutEffect, useRef, useState } from "react";
import { layerStack } from "../layers/LayerStack.ts";
import { type Anchor, type Placement, positioning } from "../layers/positioning.ts";
import { useLayer } from "../layers/useLayer.ts";
import type { MenuItem, MenuSource } from "./MenuItem.ts";
import { MenuPanel } from "./MenuPanel.tsx";
import { MenuRow } from "./MenuRow.tsx";
import {
  focusFirstRow,
  focusMenu,
  focusSelectedRow,
  ignoreRestingPointer,
  scrollToSelectedRow,
} from "./openAtChoice.ts";
import { sectionsOf } from "./sectionsOf.ts";

/** Closes the whole menu and returns the focus immediately. */
const FinishContext = createContext(() => {});

interface MenuPopupProps {
  items: MenuSource;
  placement: Placement;
  offset: number;
  anchor?: Anchor;
  label?: string;
  testId?: string | undefined;
  width?: number | undefined;
  /** Whether the menu was opened by a key, without a button. */
  isByKey?: boolean;
  /** Closes the menu and returns the focus immediately, because a row will run its action. */
  finish(): void;
}

/** The popup of all menus. Its owner restores the focus. */
export function MenuPopup({ items, placement, offset, anchor, label, testId, width, isByKey, finish }: MenuPopupProps) {
  return (
    <Menu.Portal>
      <Menu.Positioner {...positioning(placement, offset, anchor)}>
        <Menu.Popup
          {...ignoreRestingPointer}
          ref={focusMenu}
          className="tessel-floating tessel-menu"
          onFocus={isByKey ? focusFirstRow : focusSelectedRow}
          style={{ width }}
          aria-label={label}
          data-testid={testId}
          finalFocus={false}
          onKeyDown={(event) => {
            if (event.key !== "Tab") return;
            // Tab would otherwise move to the element after the menu's button, where the user wasn't before.
            event.preventDefault();
            event.preventBaseUIHandler();
            finish();
          }}
          onContextMenu={(event) => event.preventDefault()}
        >
          <FinishContext value={finish}>
            <Rows items={items} />
          </FinishContext>
        </Menu.Popup>
      </Menu.Positioner>
    </Menu.Portal>
  );
}

/**
 * Registers a menu that controls its own state as a layer of the page. The root of the menu needs `actionsRef`, and
 * must call `setOpen` for changes. Submenus have no `returnFocus`: they are finished with their parent menu.
 */
export function useMenuLayer(returnFocus?: () => void) {
  const actionsRef = useRef<Menu.Root.Actions>(null);
  const [isOpen, setOpen] = useState(false);
  const close = () => actionsRef.current?.close();
  const finish = () => {
    close();
    returnFocus?.();
  };
  useLayer(isOpen, close, returnFocus && { finish });
  return { actionsRef, isOpen, setOpen, finish };
}

const Rows = observer(({ items }: { items: MenuSource }) => {
  useLayoutEffect(() => layerStack.requireSelection(), []);
  return sectionsOf(typeof items === "function" ? items() : items).map(
    ({ itemKey, label, startSlot, items, hasLineAbove }) => (
      <Fragment key={itemKey}>
        {hasLineAbove && <Menu.Separator className="tessel-menu-divider" />}
        <Menu.Group>
          {(label || startSlot) && (
            <Menu.GroupLabel className="tessel-menu-heading">
              {startSlot}
              <span className="tessel-line">{label}</span>
            </Menu.GroupLabel>
          )}
          {items.map((item) =>
            item.options || item.panel ? (
              <Submenu key={item.itemKey} item={item} />
            ) : (
              <Row key={item.itemKey} item={item} />
            ),
          )}
        </Menu.Group>
      </Fragment>
    ),
  );
});

function Row({ item }: { item: MenuItem }) {
  const finish = use(FinishContext);
  const endPreview = useRef<() => void>(undefined);
  const stopPreview = () => {
    endPreview.current?.();
    endPreview.current = undefined;
  };
  useEffect(() => () => endPreview.current?.(), []);
  const isTicked = item.isSelected ?? item.isChecked;
  const choice = {
    role: item.isSelected === undefined ? "menuitemcheckbox" : "menuitemradio",
    "aria-checked": isTicked,
  };
  const common = {
    className: "tessel-menu-item",
    "data-testid": item.testId,
    ...item.attributes,
    "aria-current": item.current ? "page" : undefined,
    style: typeof item.current === "object" ? item.current : undefined,
    onClick(event: { preventBaseUIHandler(): void }) {
      // The library would return the focus to the row.
      event.preventBaseUIHandler();
      finish();
      item.onAction?.();
    },
  } as const;
  if (item.href && !item.isDisabled) {
    return (
      <Menu.LinkItem {...common} href={item.href} target={item.target ?? "_blank"} rel="noopener noreferrer">
        <MenuRow item={item} />
      </Menu.LinkItem>
    );
  }
  return (
    <Menu.Item
      {...(isTicked !== undefined && choice)}
      {...common}
      disabled={item.isDisabled}
      onFocus={() => {
        stopPreview();
        endPreview.current = item.preview?.();
      }}
      onBlur={stopPreview}
    >
      <MenuRow item={item} isTicked={isTicked} />
    </Menu.Item>
  );
}

function Submenu({ item }: { item: MenuItem }) {
  const { actionsRef, isOpen, setOpen } = useMenuLayer();
  const finish = use(FinishContext);
  const [isEntered, setEntered] = useState(false);
  return (
    <Menu.SubmenuRoot actionsRef={actionsRef} onOpenChange={setOpen} disabled={item.isDisabled}>
      <Menu.SubmenuTrigger
        className="tessel-menu-item"
        data-testid={item.testId}
        {...item.attributes}
        disabled={item.isDisabled}
        onKeyDownCapture={({ key }) => setEntered(["ArrowRight", "Enter", " "].includes(key))}
        onFocus={() => setEntered(false)}
        // The browser also reports that a menu has opened under a resting pointer. Only a moving pointer selects a row.
        onMouseEnter={(event) => event.preventBaseUIHandler()}
        // Keeps the focus in the open submenu or panel, for instance in its search field.
        onMouseDown={(event) => isOpen && event.preventDefault()}
        onClick={(event) => isOpen && event.preventBaseUIHandler()}
      >
        <MenuRow item={item} />
      </Menu.SubmenuTrigger>
      <Menu.Portal>
        {/* Aligns the first row with the row that has opened the submenu. */}
        <Menu.Positioner {...positioning("right-start", 2)} alignOffset={-4}>
          {item.panel ? (
            <Menu.Popup {...ignoreRestingPointer} className="tessel-floating tessel-menu-panel" role="dialog">
              <Suspense>
                <MenuPanel isEntered={isEntered} render={item.panel} close={finish} />
              </Suspense>
            </Menu.Popup>
          ) : (
            <Menu.Popup
              {...ignoreRestingPointer}
              ref={isEntered ? focusMenu : scrollToSelectedRow}
              className="tessel-floating tessel-menu"
              onFocus={focusSelectedRow}
            >
              <Rows items={item.options!} />
            </Menu.Popup>
          )}
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.SubmenuRoot>
  );
}
