import { documentFocus, pendingEdits } from "@zorvy/editor-shared";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";

/**
 * The state of a text field that is written when it loses the focus, on Enter, and before the workbook is saved or
 * closed. Escape discards the text, and Alt+Enter inserts a line break with `hasLines`. Unchanged text isn't written.
 * Text for which `isWrong` returns true isn't either, but stays in the field so that the user can correct it.
 */
export function useTextDraft(
  stored: string,
  write: (text: string) => void,
  { hasLines = false, isWrong = (_: string): boolean => false } = {},
) {
  const [draft, setDraft] = useState<string>();
  const isGivenUp = useRef(false);
  const value = draft ?? stored;
  useEffect(() => (value === stored ? undefined : pendingEdits.onFinish(() => void (isWrong(value) || write(value)))));
  return {
    value,
    onChange: setDraft,
    onBlur() {
      const isWritten = !isGivenUp.current && value !== stored;
      isGivenUp.current = false;
      if (isWritten && isWrong(value)) return;
      setDraft(undefined);
      if (isWritten) write(value);
    },
    onKeyDown(event: KeyboardEvent<HTMLInputElement | HTMLTextAreaElement>) {
      const { key, altKey, nativeEvent, currentTarget } = event;
      if ((key !== "Enter" && key !== "Escape") || nativeEvent.isComposing) return;
      event.preventDefault();
      event.stopPropagation();
      if (key === "Enter" && altKey) {
        if (!hasLines) return;
        const { selectionStart, selectionEnd } = currentTarget;
        currentTarget.setRangeText("\n", selectionStart!, selectionEnd!, "end");
        setDraft(currentTarget.value);
        return;
      }
      if (key === "Enter" && value !== stored && isWrong(value)) return;
      isGivenUp.current = key === "Escape";
      documentFocus.focus();
    },
  };
}
