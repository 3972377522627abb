/*
 * Renders menu entries as a labelled `nav` of flat buttons, grouped into sections, and moves the
 * focus between them by key. It keeps no state: each key press reads the buttons from the DOM
 * again, so the arrows cross section borders in display order.
 */
import type { KeyboardEvent } from "react";
import { Button } from "../buttons/Button.tsx";
import type { MenuEntries } from "../menus/MenuItem.ts";
import { sectionsOf } from "../menus/sectionsOf.ts";
import "./lists.css";

/**
 * The navigation and commands at the side of a window, with the same entries as a menu. Tab and the arrow keys move
 * through them.
 */
export function NavigationList({ label, items }: { label: string; items: MenuEntries }) {
  return (
    <nav className="tessel-navigation" aria-label={label} onKeyDown={moveFocus}>
      {sectionsOf(items).map(({ itemKey, label, items, hasLineAbove }) => (
        <div key={itemKey} data-divided={hasLineAbove}>
          {label && <div className="tessel-navigation-heading">{label}</div>}
          {items.map((item) => (
            <Button
              key={item.itemKey}
              view="flat"
              iconLeft={item.icon}
              isDisabled={item.isDisabled}
              aria-current={item.isSelected ? "page" : undefined}
              testId={item.testId}
              {...item.attributes}
              onClick={() => item.onAction?.()}
            >
              {item.startSlot}
              <span className="tessel-line">{item.label}</span>
              {item.midSlot}
            </Button>
          ))}
        </div>
      ))}
    </nav>
  );
}

function moveFocus(event: KeyboardEvent): void {
  // Disabled entries are left out, so the arrows skip them.
  const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>("button:enabled")];
  const index = buttons.indexOf(event.target as HTMLElement);
  const next = { ArrowUp: index - 1, ArrowDown: index + 1, Home: 0, End: -1 }[event.key];
  if (next === undefined) return;
  event.preventDefault();
  // Wraps at both ends. With 5 buttons, ArrowDown on the last gives 5 % 5 = 0, the first, and
  // ArrowUp on the first gives -1, which `at` counts from the end.
  buttons.at(next % buttons.length)!.focus();
}
