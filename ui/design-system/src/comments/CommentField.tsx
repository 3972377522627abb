import { observer } from "@zorvy/signals/react";
import { type KeyboardEvent, useState } from "react";
import { Button } from "../buttons/Button.tsx";
import { TextArea } from "../fields/TextArea.tsx";
import { layerStack } from "../layers/LayerStack.ts";
import { t } from "./messages.ts";
import { type FocusedText, takeRestoredSelection, type UnsentTexts } from "./UnsentTexts.ts";
import "./comments.css";

export interface CommentFieldProps {
  /** Whether the field is for a new comment, a reply or the changes to an existing comment. */
  purpose: "add" | "answer" | "save";
  unsent: UnsentTexts;
  textKey: string;
  /** The stored text of a comment that is being edited. */
  sent?: string;
  /** Whether the field gets the focus when it appears. */
  autoFocus?: boolean;
  isDisabled?: boolean;
  /** Returns whether the text was accepted. Otherwise, it stays in the field. */
  onSend(text: string): boolean;
  onCancel?(): void;
}

/** A text field for a comment. Ctrl+Enter sends the comment. Escape cancels only if the text is unchanged. */
export const CommentField = observer((props: CommentFieldProps) => {
  const { purpose, unsent, textKey, sent, autoFocus, isDisabled, onSend, onCancel } = props;
  const [resumed] = useState(() => takeRestoredSelection(textKey));
  const [takeFocus] = useState(() => focuser(resumed));
  const text = unsent.get(textKey) ?? "";
  const isBlank = !text.trim();
  const label = t(purpose === "answer" ? "answer" : "comment");
  const finish = () => {
    unsent.delete(textKey);
    layerStack.focusDocument?.();
  };
  const send = () => {
    if (!isBlank && onSend(text)) finish();
  };
  const cancel = () => {
    finish();
    onCancel?.();
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    if (event.key === "Escape" && (isBlank || text === sent)) cancel();
    if (event.key !== "Enter" || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    send();
  };
  return (
    <div className="tessel-comment-field" data-purpose={purpose} data-text-key={textKey}>
      <TextArea
        ref={autoFocus || resumed ? takeFocus : undefined}
        label={label}
        isLabelHidden
        placeholder={label}
        rows={purpose === "answer" ? 1 : 2}
        value={text}
        onChange={(value) => unsent.set(textKey, value)}
        // Reports to the owner of the texts that the user is about to write.
        onFocus={() => unsent.set(textKey, text)}
        onKeyDown={handleKey}
      />
      {(text || purpose !== "answer") && (
        <div className="tessel-comment-buttons">
          <Button view="flat" size="sm" testId="comment-cancel" onClick={cancel}>
            {t("cancel")}
          </Button>
          <Button view="brand" size="sm" testId="comment-send" isDisabled={isBlank || isDisabled} onClick={send}>
            {t(purpose)}
          </Button>
        </div>
      )}
    </div>
  );
});

/** Returns a `ref` that focuses the field. Without a selection, the caret is placed at the end. */
function focuser(selection: FocusedText["selection"] | undefined) {
  let selected = selection;
  return (area: HTMLTextAreaElement | null) => {
    if (!area) return;
    const end = area.value.length;
    area.focus({ preventScroll: true });
    area.setSelectionRange(...(selected ?? [end, end]));
    selected = undefined;
  };
}
