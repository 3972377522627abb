import { documentFocus } from "@zorvy/editor-shared";
import { type KeyboardEvent, useState } from "react";

/**
 * A text that is written when its field is left, or with Enter. Escape gives it up, and Alt+Enter begins another line where
 * `hasLines` allows that. `write` isn't called for a text that hasn't changed, nor for one that `isWrong`.
 */
export function useDraft(
  stored: string,
  write: (text: string) => void,
  { hasLines = false, isWrong = (_: string): boolean => false } = {},
) {
  const [draft, setDraft] = useState<string>();
  const finish = (text: string | undefined) => {
    setDraft(undefined);
    if (text !== undefined && text !== stored && !isWrong(text)) write(text);
  };
  return {
    value: draft ?? stored,
    onChange: setDraft,
    onBlur: () => finish(draft),
    onKeyDown(event: KeyboardEvent<HTMLInputElement | HTMLTextAreaElement>) {
      if (event.key !== "Enter" && event.key !== "Escape") return;
      event.preventDefault();
      event.stopPropagation();
      if (event.key === "Enter" && event.altKey) {
        if (!hasLines) return;
        const { value, selectionStart, selectionEnd } = event.currentTarget;
        event.currentTarget.setRangeText("\n", selectionStart!, selectionEnd!, "end");
        setDraft(`${value.slice(0, selectionStart!)}\n${value.slice(selectionEnd!)}`);
        return;
      }
      finish(event.key === "Enter" ? draft : undefined);
      documentFocus.focus();
    },
  };
}
