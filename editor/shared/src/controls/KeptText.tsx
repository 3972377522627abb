import { MAX_KEY_INTERVAL_MS, TYPING_PAUSE_MS } from "@zorvy/constants";
import { TextArea } from "@zorvy/design-system";
import { type KeyboardEvent as ReactKeyboardEvent, useRef } from "react";

const UNSEEN = { position: "absolute", opacity: 0, pointerEvents: "none" } as const;

let field: HTMLTextAreaElement | null = null;

/** The field of the question that is open. */
export const keptTextField = () => field;

export interface KeptTextProps {
  label: string;
  value: string;
  /**
   * Whether Enter answers as soon as the question is there, unless it continues a text. For answers that lose nothing.
   */
  isAnsweredAtOnce?: boolean;
  onChange(text: string): void;
  /** What Enter and Space do once the user has had time to see the question. */
  onAnswer(): void;
}

/**
 * For a question that may come up while the user is typing. It has the keyboard, so that no key on its way answers, and
 * keeps the text. It is only seen once there is something in it.
 */
export function KeptText({ isAnsweredAtOnce, onAnswer, onChange, ...area }: KeptTextProps) {
  const { value } = area;
  const hasText = value.trim() !== "";
  const typedAt = useRef(performance.now());
  const handleKey = (event: ReactKeyboardEvent) => {
    const pause = hasText ? TYPING_PAUSE_MS : MAX_KEY_INTERVAL_MS;
    // What was pressed while the page had no place for it is typed anew.
    const isTypingOn = !event.isTrusted || performance.now() - typedAt.current <= pause;
    const isAnswer = event.key === "Enter" && isAnsweredAtOnce && !hasText;
    // From a text, Tab doesn't lead to a button that the next key would press.
    if (event.key === "Tab" && (hasText || isTypingOn) && !event.shiftKey) {
      event.preventDefault();
      // The browser tells of it as of any other input.
      document.execCommand("insertText", false, "\t");
    } else if (isAnswer || (/^(Enter| )$/.test(event.key) && !isTypingOn)) {
      event.preventDefault();
      onAnswer();
    }
  };
  return (
    <div style={hasText ? undefined : UNSEEN}>
      <TextArea
        {...area}
        ref={takeFocus}
        onChange={(text) => {
          onChange(text);
          // While the question is there, the user may press other keys again and again.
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
