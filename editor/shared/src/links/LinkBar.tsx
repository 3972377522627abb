import { Toolbar, ToolbarDivider } from "@zorvy/design-system";
import type { Action } from "../actions/Action.ts";
import { ActionButton } from "../controls/ActionButton.tsx";
import { t } from "./messages.ts";
import "./LinkBar.css";

interface LinkBarProps<Options> {
  /** The target of the link. */
  title: string;
  open: Action<Options>;
  /** Further actions for the link. */
  actions: readonly Action<Options>[];
  options?: Options;
}

/** The content of the pop-up for a link, which must have the class "zrv-link-popup". */
export function LinkBar<Options = void>({ title, open, actions, options }: LinkBarProps<Options>) {
  return (
    <Toolbar label={t("link")}>
      <ActionButton action={open} place="Popup" options={options}>
        <span className="tessel-line">{title}</span>
      </ActionButton>
      <ToolbarDivider />
      {actions.map((action) => (
        <ActionButton key={action.name} action={action} place="Popup" options={options} />
      ))}
    </Toolbar>
  );
}
