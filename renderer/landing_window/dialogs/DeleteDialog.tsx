/*
 * Asks before a recent file is deleted, and runs the deletion through the shared modal action,
 * which supplies the busy state and the failure text.
 */
import { modalStore } from "@zorvy/design-system";
import type { DeleteOutcome, RecentFileEntry } from "@zorvy/desktop-ipc";
import { recentFileActions } from "../files/recentFileActions.ts";
import { Confirmation } from "./Confirmation.tsx";
import { t } from "./messages.tsx";
import { useModalAction } from "./useModalAction.ts";

/** Moves a file to the trash. If that isn't possible, asks whether to delete it permanently. */
export function DeleteDialog({ entry, permanently = false }: { entry: RecentFileEntry; permanently?: boolean }) {
  const { run, isBusy, failure } = useModalAction();
  const about = permanently ? "destroy" : "delete";
  // Any outcome but `deleted` opens this same dialog with `permanently` set, which switches its
  // texts from `delete` to `destroy` and needs a second confirmation.
  const finish = (outcome: DeleteOutcome) =>
    outcome === "deleted" ? modalStore.closeModal() : modalStore.openModal(<DeleteDialog entry={entry} permanently />);
  return (
    <Confirmation
      {...{ about, isBusy, failure }}
      title={t(`${about}_title`)}
      name={entry.name}
      onConfirm={() => run(() => recentFileActions.deleteFile(entry, permanently), finish)}
    />
  );
}
