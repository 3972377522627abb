import { action, observable, service } from "@zorvy/signals";
import type { ReactNode } from "react";

export interface ModalDimensions {
  /** 400, 480 or 640 px wide; "sm" unless said otherwise. */
  size?: "sm" | "md" | "lg";
  /** In pixels, in place of a size. No dialog gets wider than the window. */
  width?: number;
}

export interface ModalOptions {
  /** Whether the user may dismiss it, by Escape for one; true unless said otherwise. */
  closable?: boolean;
  modalProps?: ModalDimensions;
  /** Called once when it is gone, also when it was dismissed or another took its place. */
  onHide?(): void;
}

/** The page's single dialog, which `Overlays` shows. */
export class ModalStore {
  @observable.ref accessor shown: (ModalOptions & { key: number; content: ReactNode }) | undefined;
  #opened = 0;

  get showModal(): boolean {
    return this.shown !== undefined;
  }

  /** Shows `content`, usually a `ModalFrame`, in place of the dialog that is open. Import its module first. */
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
