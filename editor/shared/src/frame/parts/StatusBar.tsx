import { Toolbar } from "@zorvy/design-system";
import { Slot } from "../Slot.tsx";
import { t } from "./messages.ts";

/** The bar below the document, with the position of the user and the view controls. */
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
