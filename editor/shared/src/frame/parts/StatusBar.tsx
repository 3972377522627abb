import { Toolbar } from "@zorvy/design-system";
import { Slot } from "../Slot.tsx";
import { t } from "./messages.ts";

/** The line below the document: where the user is, and what can be done with the view. */
export function StatusBar() {
  return (
    <Toolbar label={t("status_bar")}>
      <div className="zrv-status-left">
        <Slot name="statusLeft" />
      </div>
      <Slot name="statusRight" />
    </Toolbar>
  );
}
