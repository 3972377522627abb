import { observer } from "@zorvy/signals/react";
import type { ComponentProps } from "react";
import { StateSign } from "../controls/StateSign.tsx";
import { documentHost, type SaveState } from "../host/DocumentHost.ts";
import { saveStateText } from "./saveStateText.ts";

const looks: ComponentProps<typeof StateSign<SaveState>>["looks"] = [
  ["saved", "check", saveStateText("saved")],
  ["changed", "edit", saveStateText("changed")],
  ["saving", "refresh", saveStateText("saving")],
  ["failed", "danger", saveStateText("failed")],
];

/** Shows whether the file contains all changes. */
export const SaveStateView = observer(() => (
  <StateSign looks={looks} state={documentHost.saveState} isBusy={documentHost.isSaving} />
));
