import { action, computed, observable, service } from "@zorvy/signals";
import type { ReactNode } from "react";
import type { NoticeAction } from "../notices/NoticeAction.ts";
import type { Tone } from "../theme/Tone.ts";

const DEFAULT_TIMEOUT_MS = 6000;
/** More would cover a small window. */
const MOST_SHOWN = 3;

export interface ToastOptions {
  /** A toast of this id that is still shown is replaced. Ask `has` first to keep it instead. */
  id?: string;
  /** Of several that tell the same kind of thing, only the latest is shown. */
  kind?: string;
  feedback: Tone;
  title?: string;
  children?: ReactNode;
  /** Whether it has a cross; true unless said otherwise. */
  hasClose?: boolean;
  /** How long it is shown, in milliseconds, or `Infinity`. By default a failure stays until it is closed. */
  timeout?: number;
  /**
   * It tells of something that goes on. Its time begins when the user does something, as he may be away, and then it is
   * only folded. Created again meanwhile, it says something else, but that is no news.
   */
  isLasting?: boolean;
  /** Each closes the toast too. */
  actions?: readonly NoticeAction[];
}

export type Toast = ToastOptions &
  Required<Pick<ToastOptions, "id" | "hasClose" | "timeout">> & {
    /** Which news it tells. */
    news: number;
    /** Whether it has been told in other words. */
    isKnown: boolean;
    isFolded: boolean;
  };

/** The passing notices of a page. Those made before the `Toaster` is there wait for it, and their time with them. */
export class ToastStore {
  /** Oldest first. */
  @observable.ref accessor toasts: readonly Toast[] = [];
  /**
   * How much they cover at the bottom, in pixels. Some stay for long, so whoever scrolls to a place brings it above
   * them.
   */
  @observable.ref accessor height = 0;
  #created = 0;

  /** Shows a toast, and returns its id. */
  @action create({ id = `toast-${this.#created + 1}`, hasClose = true, timeout, ...options }: ToastOptions): string {
    timeout ??= options.feedback === "danger" && hasClose ? Infinity : DEFAULT_TIMEOUT_MS;
    const old = this.toasts.find((toast) => toast.id === id);
    const known = options.isLasting ? old : undefined;
    const { news, isFolded } = known ?? { news: ++this.#created, isFolded: false };
    const toast = { ...options, id, hasClose, timeout, news, isFolded, isKnown: known !== undefined };
    this.toasts = old ? this.toasts.map((other) => (other === old ? toast : other)) : [...this.toasts, toast];
    return id;
  }

  /** Those that there is room for, oldest first. The others come back as these go. */
  @computed get shown(): readonly Toast[] {
    const isLatest = ({ kind }: Toast, index: number, toasts: readonly Toast[]) =>
      kind === undefined || !toasts.slice(index + 1).some((later) => later.kind === kind);
    return this.toasts
      .filter(({ isFolded }) => !isFolded)
      .filter(isLatest)
      .slice(-MOST_SHOWN);
  }

  has(id: string): boolean {
    return this.toasts.some((toast) => toast.id === id);
  }

  @action close(id: string): void {
    this.toasts = this.toasts.filter((toast) => toast.id !== id);
  }

  /** To be called when the time of a toast is up. */
  @action pass({ id, isLasting }: Toast): void {
    if (isLasting) this.toasts = this.toasts.map((toast) => (toast.id === id ? { ...toast, isFolded: true } : toast));
    else this.close(id);
  }

  /** Folds all lasting toasts, or shows them again, to a user who asks for them. */
  @action fold(isFolded: boolean): void {
    this.toasts = this.toasts.map((toast) =>
      toast.isLasting ? { ...toast, isFolded, isKnown: false, news: ++this.#created } : toast,
    );
  }
}

export const toastStore = service(ToastStore);
