/*
 * Connects the save state of `documentHost` with an indicator, which renders again when the state
 * or `isSaving` changes.
 */
import { observer } from "@zorvy/signals/react";
import type { ComponentProps } from "react";
import { SaveStateIndicator } from "../controls/SaveStateIndicator.tsx";
import { documentHost, type SaveState } from "../host/DocumentHost.ts";
import { saveStateText } from "./saveStateText.ts";

/**
 * One row per state: the state, its icon and its label. The labels are looked up once, when the
 * module loads.
 */
const looks: ComponentProps<typeof SaveStateIndicator<SaveState>>["looks"] = [
  ["saved", "check", saveStateText("saved")],
  ["changed", "edit", saveStateText("changed")],
  ["saving", "refresh", saveStateText("saving")],
  ["failed", "danger", saveStateText("failed")],
];

/** Shows whether the file contains all changes. */
export const SaveStateView = observer(() => (
  <SaveStateIndicator looks={looks} state={documentHost.saveState} isBusy={documentHost.isSaving} />
));
