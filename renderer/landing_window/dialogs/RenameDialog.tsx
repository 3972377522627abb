/*
 * Lets the user edit a file name and sends the rename only if the name is valid and has changed.
 * Problems found here and failures of the request share one `failure` text, shown under the field.
 */
import { ModalFrame, modalStore, TextField } from "@zorvy/design-system";
import type { RecentFileEntry } from "@zorvy/desktop-ipc";
import { splitExtension, validateFileName } from "@zorvy/utils";
import { useLayoutEffect, useRef, useState } from "react";
import { recentFileActions } from "../files/recentFileActions.ts";
import { fileNameIssueMessage, t } from "./messages.tsx";
import { useModalAction } from "./useModalAction.ts";

/** Renames a file, whose extension stays. */
export function RenameDialog({ entry }: { entry: RecentFileEntry }) {
  const field = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState(entry.name);
  const { run, isBusy, failure, setFailure } = useModalAction();
  useLayoutEffect(() => {
    field.current!.focus();
    // Selects only the stem, so typing keeps the extension: for "report.docx" the range is 0 to 6.
    field.current!.setSelectionRange(0, splitExtension(entry.name).stem.length);
  }, [entry]);

  const change = (text: string) => {
    setTyped(text);
    // The old error described the previous text, so an edit clears it.
    setFailure(undefined);
  };
  const rename = () => {
    field.current!.focus();
    // An unchanged name closes the dialog without a request.
    const checked = validateFileName(typed, entry.name);
    if (!checked.ok) setFailure(fileNameIssueMessage(checked.issue));
    else if (checked.name === entry.name) modalStore.closeModal();
    else void run(() => recentFileActions.renameFile(entry, checked.name));
  };

  const buttons = [
    { text: t("cancel"), onClick: modalStore.closeModal },
    { text: t("rename"), view: "brand", isDisabled: isBusy, testId: "confirm", onClick: rename },
  ] as const;
  return (
    <ModalFrame title={t("rename_title")} buttons={buttons}>
      <TextField
        ref={field}
        size="lg"
        label={t("rename_field")}
        isLabelHidden
        value={typed}
        error={failure}
        onChange={change}
      />
    </ModalFrame>
  );
}
