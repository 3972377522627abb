import { action, observable, service } from "@zorvy/signals";
import type { ReactNode } from "react";

export interface ModalDimensions {
  /** The widths are 400, 480 and 640 px. Default: "sm". */
  size?: "sm" | "md" | "lg";
  /** In pixels, instead of `size`. Limited to the width of the window. */
  width?: number;
}

export interface ModalOptions {
  /** Whether the user can dismiss the dialog, for instance with Escape. Default: `true`. */
  closable?: boolean;
  modalProps?: ModalDimensions;
  /** Called once when the dialog is closed, dismissed or replaced. */
  onHide?(): void;
}

/** The single dialog of a page, which `Overlays` renders. */
export class ModalStore {
  @observable.ref accessor shown: (ModalOptions & { key: number; content: ReactNode }) | undefined;
  #opened = 0;

  get showModal(): boolean {
    return this.shown !== undefined;
  }

  /** Shows `content`, usually a `ModalFrame`, and closes the current dialog. Load the module of the content before. */
  @action openModal(content: ReactNode, { closable = true, ...options }: ModalOptions = {}): void {
    this.closeModal();
    this.shown = { ...options, closable, content, key: ++this.#opened };
  }

  @action.bound closeModal(): void {
    const { shown } = this;
    this.shown = undefined;
    shown?.onHide?.();
  }
}

export const modalStore = service(ModalStore);
