/*
 * Turns the action table into a list of labels and keys. A final "…" is cut from a label, and the
 * list can take the focus so that it can be scrolled by keyboard.
 */
import { ModalFrame } from "@zorvy/design-system";
import { labelText } from "../actions/Action.ts";
import { actionTable } from "../actions/ActionTable.ts";
import { shortcutOf } from "../actions/shortcutOf.ts";
import { helpText } from "./messages.ts";
import "./ShortcutsDialog.css";

/** The list of shortcuts, generated from the registered actions with a label. */
export function ShortcutsDialog() {
  // An empty `keys` array has the length 0 and is left out like a missing one.
  const actions = actionTable.actions.filter(({ keys, label }) => keys?.length && label);
  return (
    <ModalFrame title={helpText("shortcuts")} testId="shortcuts">
      <dl className="zrv-shortcuts" tabIndex={0}>
        {actions.map((action) => (
          <div key={action.name}>
            <dt>{labelText(action.label).replace(/…$/, "")}</dt>
            <dd>
              <kbd>{shortcutOf(action)}</kbd>
            </dd>
          </div>
        ))}
      </dl>
    </ModalFrame>
  );
}
