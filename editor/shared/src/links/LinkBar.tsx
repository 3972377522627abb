import { Toolbar, ToolbarDivider } from "@zorvy/design-system";
import type { Action } from "../actions/Action.ts";
import { ActionButton } from "../controls/ActionButton.tsx";
import { t } from "./messages.ts";
import "./LinkBar.css";

interface LinkBarProps<Options> {
  /** Where the link leads. */
  title: string;
  open: Action<Options>;
  /** What else can be done with it. */
  actions: readonly Action<Options>[];
  options?: Options;
}

/** The inside of a pop-up with the class "zrv-link-popup", which hangs on a link. */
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
