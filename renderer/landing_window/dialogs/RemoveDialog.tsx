/*
 * Asks the user to confirm, then takes the entry off the recent list. `useModalAction` runs the
 * request and closes the dialog on success; until then `Confirmation` gets its busy flag and
 * failure text.
 */
import type { RecentFileEntry } from "@zorvy/desktop-ipc";
import { recentFileActions } from "../files/recentFileActions.ts";
import { Confirmation } from "./Confirmation.tsx";
import { t } from "./messages.tsx";
import { useModalAction } from "./useModalAction.ts";

/** Removes a missing file from the list. */
export function RemoveDialog({ entry }: { entry: RecentFileEntry }) {
  const { run, isBusy, failure } = useModalAction();
  const remove = () => run(() => recentFileActions.removeFromRecent(entry));
  return (
    <Confirmation
      {...{ isBusy, failure }}
      about="remove"
      title={t("remove_title")}
      name={entry.name}
      onConfirm={remove}
    />
  );
}
