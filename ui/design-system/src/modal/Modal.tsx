import { Dialog } from "@base-ui/react/dialog";
import { type ComponentProps, createContext, type ReactNode } from "react";
import { keepFocus } from "../focus/keepFocus.ts";
import { wrapTabFocus } from "../layers/focusRegion.ts";
import { useFocusReturn, useInitialFocus, useLayer } from "../layers/useLayer.ts";
import type { CloseHandler } from "../layers/useOverlay.ts";
import type { ModalDimensions } from "./ModalStore.ts";
import "./Modal.css";

export interface ModalProps extends ModalDimensions {
  /** Called when the user closes the dialog. If omitted, the dialog can't be dismissed. */
  onClose?(): void;
  /**
   * Whether a click outside closes the dialog. Default: `false`, because an accidental click must not discard the
   * input.
   */
  closeOnInteractOutside?: boolean;
  children: ReactNode;
}

/** Closes the surrounding dialog, or `undefined` if it can't be dismissed. */
export const ModalCloseContext = createContext<(() => void) | undefined>(undefined);

/**
 * A dialog in the centre of the window, visible while it is mounted. It traps the focus and restores it afterwards.
 * Usually opened through `modalStore`. Render it directly for a dialog above another one, or on a page without
 * `Overlays`.
 */
export function Modal({ size = "sm", width, onClose, closeOnInteractOutside = false, children }: ModalProps) {
  return (
    <ModalLayer
      ref={useInitialFocus()}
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
  /** Whether the page behind can't be scrolled. Default: `true`. */
  locksPage?: boolean;
  /** Whether to restore the previous focus. Default: `true`. */
  returnsFocus?: boolean;
  backdropClass: string;
  /** Properties of the element around the dialog and its backdrop. */
  root?: Omit<ComponentProps<typeof Dialog.Portal>, "className" | "style"> &
    Pick<ComponentProps<"div">, "className" | "style"> &
    Readonly<Record<`data-${string}`, string | undefined>>;
}

/** The behaviour of a dialog without its appearance. The `ref` must focus the dialog or an element in it. */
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
      <Dialog.Portal {...root} onKeyDown={wrapTabFocus}>
        <Dialog.Backdrop className={backdropClass} forceRender onMouseDown={keepFocus} />
        <Dialog.Popup {...popup} initialFocus={false} finalFocus={false} />
      </Dialog.Portal>
    </Dialog.Root>
  );
}
