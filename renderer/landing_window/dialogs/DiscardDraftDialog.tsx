/*
 * Asks before a draft is discarded, and leaves the work to the drafts store through the shared
 * modal action.
 */
import type { RecoverableDraft } from "@zorvy/desktop-ipc";
import { recoverableDraftsStore } from "../files/RecoverableDraftsStore.ts";
import { Confirmation } from "./Confirmation.tsx";
import { t } from "./messages.tsx";
import { useModalAction } from "./useModalAction.ts";

/** Deletes the recovery copy of a document without a file. */
export function DiscardDraftDialog({ draft }: { draft: RecoverableDraft }) {
  const { run, isBusy, failure } = useModalAction();
  // The key identifies the draft; its display name only appears in the question. No follow-up step
  // is passed to `run`.
  const discard = () => run(() => recoverableDraftsStore.perform(draft.key, "discard"));
  return (
    <Confirmation
      {...{ isBusy, failure }}
      about="discard"
      title={t("discard")}
      name={draft.displayName}
      onConfirm={discard}
    />
  );
}
