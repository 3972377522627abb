import { Menu } from "@base-ui/react/menu";
import { observer } from "@zorvy/signals/react";
import { createContext, Fragment, Suspense, use, useEffect, useLayoutEffect, useRef, useState } from "react";
import { layerStack } from "../layers/LayerStack.ts";
import { type Anchor, type Placement, positioning } from "../layers/positioning.ts";
import { useLayer } from "../layers/useLayer.ts";
import type { MenuItem, MenuSource } from "./MenuItem.ts";
import { MenuPanel } from "./MenuPanel.tsx";
import { MenuRow } from "./MenuRow.tsx";
import { enterAtChosenRow, enterAtFirstRow, enterMenu, pointerAtRest, showChosenRow } from "./openAtChoice.ts";
import { sectionsOf } from "./sectionsOf.ts";

/** Closes the whole menu, and gives the focus back at once. */
const FinishContext = createContext(() => {});

interface MenuPopupProps {
  items: MenuSource;
  placement: Placement;
  offset: number;
  anchor?: Anchor;
  label?: string;
  testId?: string | undefined;
  width?: number | undefined;
  /** Whether a key has opened it without a button. */
  isByKey?: boolean;
  /** Closes it and gives the focus back at once, since a row is about to act. */
  finish(): void;
}

/** The open part of every kind of menu. Its owner looks after the focus. */
export function MenuPopup({ items, placement, offset, anchor, label, testId, width, isByKey, finish }: MenuPopupProps) {
  return (
    <Menu.Portal>
      <Menu.Positioner {...positioning(placement, offset, anchor)}>
        <Menu.Popup
          {...pointerAtRest}
          ref={enterMenu}
          className="tessel-floating tessel-menu"
          onFocus={isByKey ? enterAtFirstRow : enterAtChosenRow}
          style={{ width }}
          aria-label={label}
          data-testid={testId}
          finalFocus={false}
          onKeyDown={(event) => {
            if (event.key !== "Tab") return;
            // What follows the menu's button in the page has nothing to do with where the user was.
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
 * Makes a menu that holds its own state one of the page's layers. Its root takes `actionsRef` and reports changes. A
 * sub-menu has no focus to return: it is finished with the menu that it belongs to.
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
  useLayoutEffect(() => layerStack.countOnPlace(), []);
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
      // The library would take the focus back to the row.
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
        // A menu that opens under a resting pointer is entered by it, too. Only one that moves selects a row.
        onMouseEnter={(event) => event.preventBaseUIHandler()}
        // The focus stays in what has opened beside the row, such as a search field.
        onMouseDown={(event) => isOpen && event.preventDefault()}
        onClick={(event) => isOpen && event.preventBaseUIHandler()}
      >
        <MenuRow item={item} />
      </Menu.SubmenuTrigger>
      <Menu.Portal>
        {/* Its first row stands level with the row that opened it. */}
        <Menu.Positioner {...positioning("right-start", 2)} alignOffset={-4}>
          {item.panel ? (
            <Menu.Popup {...pointerAtRest} className="tessel-floating tessel-menu-panel" role="dialog">
              <Suspense>
                <MenuPanel isEntered={isEntered} render={item.panel} close={finish} />
              </Suspense>
            </Menu.Popup>
          ) : (
            <Menu.Popup
              {...pointerAtRest}
              ref={isEntered ? enterMenu : showChosenRow}
              className="tessel-floating tessel-menu"
              onFocus={enterAtChosenRow}
            >
              <Rows items={item.options!} />
            </Menu.Popup>
          )}
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.SubmenuRoot>
  );
}
