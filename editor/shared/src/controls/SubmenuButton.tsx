/*
 * Renders a submenu in one of two forms: a split button if it has a main action, otherwise a
 * single button that opens it. In both, a panel takes precedence over entries.
 */
import { DropdownMenu, PopoverButton, SplitButton, ToolbarButton } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { type Action, labelText } from "../actions/Action.ts";
import { actionTable } from "../actions/ActionTable.ts";
import type { Submenu } from "../actions/Entry.ts";
import { toMenuEntries } from "../actions/toMenuEntries.ts";
import { useObserved } from "../rendering/useObserved.ts";
import { useActionButton } from "./ActionButton.tsx";

/** A submenu as a toolbar button. */
export function SubmenuButton({ submenu }: { submenu: Submenu }) {
  // The two forms are separate components because they call different hooks, which must not be
  // called conditionally within one component.
  const { mainAction } = submenu;
  return mainAction ? <WithAction submenu={submenu} action={mainAction} /> : <Plain submenu={submenu} />;
}

const Plain = observer(({ submenu }: { submenu: Submenu }) => {
  const { name, icon, entries = [], panel: Panel } = submenu;
  const { label, isDisabled } = useObserved(
    () => ({ label: labelText(submenu.label), isDisabled: !actionTable.isEnabled(submenu) }),
    [submenu],
  );
  const trigger = (
    <ToolbarButton label={label} icon={icon} hasChevron isDisabled={isDisabled} data-menu={name}>
      {icon ? undefined : label}
    </ToolbarButton>
  );
  // `items` is a function, so the entries are converted when it is called, not while the button
  // renders.
  if (!Panel) return <DropdownMenu trigger={trigger} items={() => toMenuEntries(entries, "Toolbar")} />;
  return (
    <PopoverButton trigger={trigger} label={label}>
      {(close) => <Panel close={close} />}
    </PopoverButton>
  );
});

const WithAction = observer(({ submenu, action }: { submenu: Submenu; action: Action<any> }) => {
  const { name, entries = [], panel: Panel } = submenu;
  // Label, icon and disabled state come from the main action here, not from the submenu.
  const button = { ...useActionButton(action), testId: name };
  if (Panel) return <SplitButton {...button} panel={(close) => <Panel close={close} />} />;
  return <SplitButton {...button} items={() => toMenuEntries(entries, "Toolbar")} />;
});
