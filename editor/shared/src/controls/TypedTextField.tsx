import { MAX_KEY_INTERVAL_MS, TYPING_PAUSE_MS } from "@zorvy/constants";
import { TextArea } from "@zorvy/design-system";
import { type KeyboardEvent as ReactKeyboardEvent, useRef } from "react";

const UNSEEN = { position: "absolute", opacity: 0, pointerEvents: "none" } as const;

let field: HTMLTextAreaElement | null = null;

/** Returns the field of the open dialog, or `null`. */
export const currentTypedTextField = () => field;

export interface TypedTextFieldProps {
  label: string;
  value: string;
  /**
   * Whether Enter confirms as soon as the dialog opens, unless it continues text. Only for choices that lose nothing.
   */
  canConfirmAtOnce?: boolean;
  onChange(text: string): void;
  /** Called for Enter and Space once the user has had time to notice the dialog. */
  onConfirm(): void;
}

/**
 * A text field for a dialog that can open while the user is typing. The field takes the focus and receives what the
 * user continues to type, so that these keys don't press a button of the dialog. The field is hidden while it is empty.
 */
export function TypedTextField({ canConfirmAtOnce, onConfirm, onChange, ...area }: TypedTextFieldProps) {
  const { value } = area;
  const hasText = value.trim() !== "";
  const typedAt = useRef(performance.now());
  const handleKey = (event: ReactKeyboardEvent) => {
    const pause = hasText ? TYPING_PAUSE_MS : MAX_KEY_INTERVAL_MS;
    // Untrusted events are keys that were held back and are now replayed.
    const isTypingOn = !event.isTrusted || performance.now() - typedAt.current <= pause;
    const isConfirmation = event.key === "Enter" && canConfirmAtOnce && !hasText;
    // While typing, Tab is inserted as text instead of moving to a button that the next key would press.
    if (event.key === "Tab" && (hasText || isTypingOn) && !event.shiftKey) {
      event.preventDefault();
      // `execCommand` fires the usual input events.
      document.execCommand("insertText", false, "\t");
    } else if (isConfirmation || (/^(Enter| )$/.test(event.key) && !isTypingOn)) {
      event.preventDefault();
      onConfirm();
    }
  };
  return (
    <div style={hasText ? undefined : UNSEEN}>
      <TextArea
        {...area}
        ref={takeFocus}
        onChange={(text) => {
          onChange(text);
          // Only changes of the text count as typing, so that pressing other keys doesn't prolong the delay.
          if (text.trim() !== value.trim()) typedAt.current = performance.now();
        }}
        onKeyDown={handleKey}
      />
    </div>
  );
}

function takeFocus(element: HTMLTextAreaElement | null): void {
  field = element;
  element?.setSelectionRange(element.value.length, element.value.length);
  element?.focus();
}
