import type { MenuItem } from "@zorvy/design-system";
import { labelText } from "@zorvy/editor-shared";
import { devtoolsActions } from "./devtoolsFeature.ts";

/** Returns the developer tools' entries in the menu of the start window. */
export function devtoolsMenuItems(): readonly MenuItem[] {
  return devtoolsActions.map(({ name, label, icon, isActive, run }) => ({
    itemKey: name,
    testId: name,
    label: labelText(label),
    icon,
    isChecked: isActive?.() === true,
    onAction: () => void run(undefined, "Menu"),
  }));
}
