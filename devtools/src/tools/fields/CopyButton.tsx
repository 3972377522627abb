/*
 * Renders a small copy icon for a given text. The caller supplies the label and the message to
 * log, so that a warning in the log tells which copy failed.
 */
import { IconButton } from "@zorvy/design-system";
import { logger } from "@zorvy/signals";
import { CopyToClipboardButton } from "../../tasks/CopyToClipboardButton.tsx";

interface CopyButtonProps {
  text: string;
  label: string;
  /** The message that is logged if copying fails. */
  complaint: string;
}

export function CopyButton({ text, label, complaint }: CopyButtonProps) {
  return (
    <CopyToClipboardButton
      text={text}
      onCopy={(_, result) => {
        // A failed copy arrives as a result and not as an exception, so it has to be checked here.
        if (!result.ok) logger.warn(complaint, "ui", { error: result.error });
      }}
    >
      <IconButton icon="copy" size="sm" label={label} />
    </CopyToClipboardButton>
  );
}
