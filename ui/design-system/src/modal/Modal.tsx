import { Dialog } from "@base-ui/react/dialog";
import { type ComponentProps, createContext, type ReactNode } from "react";
import { keepFocus } from "../focus/keepFocus.ts";
import { goRound } from "../layers/enterPlace.ts";
import { useFocusReturn, useKeyboard, useLayer } from "../layers/useLayer.ts";
import type { CloseHandler } from "../layers/useOverlay.ts";
import type { ModalDimensions } from "./ModalStore.ts";
import "./Modal.css";

export interface ModalProps extends ModalDimensions {
  /** The user asks to close it. Without this it can't be dismissed. */
  onClose?(): void;
  /** Off by default: a stray click must not throw away what was typed into a form. */
  closeOnInteractOutside?: boolean;
  children: ReactNode;
}

/** How the dialog around a component is dismissed, if it can be. */
export const ModalCloseContext = createContext<(() => void) | undefined>(undefined);

/**
 * A dialog in the middle of the window, shown as long as it is mounted. It holds the focus, and gives it back. Most are
 * opened through `modalStore`; render one yourself for a dialog over a dialog, or on a page without `Overlays`.
 */
export function Modal({ size = "sm", width, onClose, closeOnInteractOutside = false, children }: ModalProps) {
  return (
    <ModalLayer
      ref={useKeyboard()}
      backdropClass="tessel-modal-backdrop"
      className="tessel-modal"
      data-size={size}
      style={{ width }}
      onClose={onClose && (() => onClose())}
      closeOnInteractOutside={closeOnInteractOutside}
    >
      <ModalCloseContext value={onClose}>{children}</ModalCloseContext>
    </ModalLayer>
  );
}

export interface ModalLayerProps extends ComponentProps<"div"> {
  onClose?: CloseHandler | undefined;
  closeOnInteractOutside: boolean;
  /** Off for one behind which the page may still scroll. */
  locksPage?: boolean;
  /** Off where somebody else says what has the focus when it closes. */
  returnsFocus?: boolean;
  backdropClass: string;
  /** What the element around the dialog and its backdrop gets. */
  root?: Omit<ComponentProps<typeof Dialog.Portal>, "className" | "style"> &
    Pick<ComponentProps<"div">, "className" | "style"> &
    Readonly<Record<`data-${string}`, string | undefined>>;
}

/**
 * All of a dialog but its look, and where its focus begins: the `ref` has to focus something inside, or the dialog
 * itself.
 */
export function ModalLayer(props: ModalLayerProps) {
  const { onClose, closeOnInteractOutside, locksPage = true, returnsFocus, backdropClass, root, ...popup } = props;
  useFocusReturn(returnsFocus);
  useLayer(true, (event) => onClose?.(event, "esc"), { isModal: true });
  return (
    <Dialog.Root
      open
      modal={locksPage || "trap-focus"}
      disablePointerDismissal={!closeOnInteractOutside}
      onOpenChange={(_, { event }) => onClose?.(event, "click")}
    >
      <Dialog.Portal {...root} onKeyDown={goRound}>
        <Dialog.Backdrop className={backdropClass} forceRender onMouseDown={keepFocus} />
        <Dialog.Popup {...popup} initialFocus={false} finalFocus={false} />
      </Dialog.Portal>
    </Dialog.Root>
  );
}
