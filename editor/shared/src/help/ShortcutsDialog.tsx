import { ModalFrame } from "@zorvy/design-system";
import { textOf } from "../actions/Action.ts";
import { actionTable } from "../actions/ActionTable.ts";
import { shortcutOf } from "../actions/shortcutOf.ts";
import { helpText } from "./messages.ts";
import "./ShortcutsDialog.css";

/** The keys of all actions that have a name. It is made from the table that runs them, so it can't be out of date. */
export function ShortcutsDialog() {
  const actions = actionTable.actions.filter(({ keys, label }) => keys?.length && label);
  return (
    <ModalFrame title={helpText("shortcuts")} testId="shortcuts">
      <dl className="zrv-shortcuts" tabIndex={0}>
        {actions.map((action) => (
          <div key={action.name}>
            <dt>{textOf(action.label).replace(/…$/, "")}</dt>
            <dd>
              <kbd>{shortcutOf(action)}</kbd>
            </dd>
          </div>
        ))}
      </dl>
    </ModalFrame>
  );
}
