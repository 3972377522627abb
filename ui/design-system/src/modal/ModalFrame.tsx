import { Dialog } from "@base-ui/react/dialog";
import { type ReactNode, use } from "react";
import { Button, type ButtonView } from "../buttons/Button.tsx";
import { IconButton } from "../buttons/IconButton.tsx";
import { t } from "../messages.ts";
import { ModalCloseContext } from "./Modal.tsx";

export interface ModalButton {
  text: string;
  onClick(): void;
  /** Enter presses the "brand" button. */
  view?: ButtonView;
  isDisabled?: boolean;
  className?: string;
  testId?: string;
}

export interface ModalFrameProps {
  /** Limited to three lines. */
  title: string;
  /** From left to right, with the main button last. Buttons don't close the dialog automatically. */
  buttons?: readonly ModalButton[];
  /** The action of the close button, if it does more than dismiss the dialog. */
  onClose?(): void;
  testId?: string;
  children?: ReactNode;
}

/** The content of a `Modal`: a title, a scrolling body whose children are 12 px apart, and a row of buttons. */
export function ModalFrame({ title, buttons = [], onClose, testId, children }: ModalFrameProps) {
  const dismiss = use(ModalCloseContext);
  const close = onClose ?? dismiss;
  return (
    <form className="tessel-modal-frame" data-testid={testId} noValidate onSubmit={(event) => event.preventDefault()}>
      <div className="tessel-modal-header" data-entered-last>
        <Dialog.Title className="tessel-modal-title">{title}</Dialog.Title>
        {close && <IconButton icon="close" label={t("close")} hotkey="Esc" onClick={() => close()} />}
      </div>
      <div className="tessel-modal-body">{children}</div>
      {buttons.length > 0 && (
        <div className="tessel-modal-footer">
          {buttons.map(({ text, onClick, ...button }) => (
            <Button
              key={text}
              {...button}
              type={button.view === "brand" ? "submit" : "button"}
              onClick={() => onClick()}
            >
              {text}
            </Button>
          ))}
        </div>
      )}
    </form>
  );
}
