import { action, computed, observable, service } from "@zorvy/signals";
import type { ReactNode } from "react";
import type { NoticeAction } from "../notices/NoticeAction.ts";
import type { Tone } from "../theme/Tone.ts";

const DEFAULT_TIMEOUT_MS = 6000;
/** More toasts would cover a small window. */
const MAX_VISIBLE = 3;

export interface ToastOptions {
  /** A visible toast with the same id is replaced. To keep it instead, check `has` before. */
  id?: string;
  /** Of several toasts of the same kind, only the latest is shown. */
  kind?: string;
  feedback: Tone;
  title?: string;
  children?: ReactNode;
  /** Whether there is a close button. Default: `true`. */
  hasClose?: boolean;
  /** Duration in milliseconds, or `Infinity`. By default, errors stay until they are closed. */
  timeout?: number;
  /**
   * Whether the toast reports a continuing state. Its time only begins with the next user action, because the user may
   * be away, and then the toast is folded instead of closed. If it is created again with another text, it isn't
   * announced as a new one.
   */
  isPersistent?: boolean;
  /** Each action also closes the toast. */
  actions?: readonly NoticeAction[];
}

export type Toast = ToastOptions &
  Required<Pick<ToastOptions, "id" | "hasClose" | "timeout">> & {
    /** Number of the announcement. */
    news: number;
    /** Whether only the text of an existing toast has changed. */
    isKnown: boolean;
    isFolded: boolean;
  };

/**
 * The temporary notices of a page. Toasts that are created before the `Toaster` is mounted wait for it, including their
 * duration.
 */
export class ToastStore {
  /** Oldest first. */
  @observable.ref accessor toasts: readonly Toast[] = [];
  /**
   * Height in pixels that the toasts cover at the bottom of the page. Code that scrolls to a position must keep it
   * above this area.
   */
  @observable.ref accessor height = 0;
  #created = 0;

  /** Shows a toast and returns its id. */
  @action create({ id = `toast-${this.#created + 1}`, hasClose = true, timeout, ...options }: ToastOptions): string {
    timeout ??= options.feedback === "danger" && hasClose ? Infinity : DEFAULT_TIMEOUT_MS;
    const old = this.toasts.find((toast) => toast.id === id);
    const known = options.isPersistent ? old : undefined;
    const { news, isFolded } = known ?? { news: ++this.#created, isFolded: false };
    const toast = { ...options, id, hasClose, timeout, news, isFolded, isKnown: known !== undefined };
    this.toasts = old ? this.toasts.map((other) => (other === old ? toast : other)) : [...this.toasts, toast];
    return id;
  }

  /** The visible toasts, oldest first. The others appear again when these are closed. */
  @computed get shown(): readonly Toast[] {
    const isLatest = ({ kind }: Toast, index: number, toasts: readonly Toast[]) =>
      kind === undefined || !toasts.slice(index + 1).some((later) => later.kind === kind);
    return this.toasts
      .filter(({ isFolded }) => !isFolded)
      .filter(isLatest)
      .slice(-MAX_VISIBLE);
  }

  has(id: string): boolean {
    return this.toasts.some((toast) => toast.id === id);
  }

  @action close(id: string): void {
    this.toasts = this.toasts.filter((toast) => toast.id !== id);
  }

  /** Must be called when the duration of a toast has passed. */
  @action expire({ id, isPersistent }: Toast): void {
    if (isPersistent)
      this.toasts = this.toasts.map((toast) => (toast.id === id ? { ...toast, isFolded: true } : toast));
    else this.close(id);
  }

  /** Folds all lasting toasts, or shows them again when the user requests it. */
  @action setFolded(isFolded: boolean): void {
    this.toasts = this.toasts.map((toast) =>
      toast.isPersistent ? { ...toast, isFolded, isKnown: false, news: ++this.#created } : toast,
    );
  }
}

export const toastStore = service(ToastStore);
