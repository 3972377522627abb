import { modalStore } from "@zorvy/design-system";
import type { Answer } from "@zorvy/desktop-ipc";
import { useState } from "react";
import { showFileNotFound } from "./FileNotFoundDialog.tsx";
import { failureMessage } from "./messages.tsx";

/** Runs the action of an open dialog, one at a time. Closes the dialog if it succeeds, and otherwise sets `failure`. */
export function useModalAction() {
  const [isBusy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string>();

  async function run<Payload>(
    action: () => Promise<Answer<Payload>>,
    onSuccess: (payload: Payload) => void = modalStore.closeModal,
  ): Promise<void> {
    if (isBusy) return;
    const { shown } = modalStore;
    setBusy(true);
    const answer = await action();
    if (modalStore.shown !== shown) return;
    setBusy(false);
    setFailure(answer.ok ? undefined : failureMessage(answer.error));
    if (answer.ok) onSuccess(answer.payload);
    else if (answer.error === "not-found") showFileNotFound();
  }

  return { run, isBusy, failure, setFailure };
}
