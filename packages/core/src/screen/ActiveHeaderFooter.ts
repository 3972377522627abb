import { action, observable, service } from "@zorvy/signals";
import type { HeaderFooterKind } from "@zorvy/zizove";

/** The header or footer that is being edited. */
export class ActiveHeaderFooter {
  /** The index of the page. The page object itself is replaced after each edit. */
  @observable.ref accessor page: number | undefined;
  @observable.ref accessor kind: HeaderFooterKind | undefined;

  get isActive(): boolean {
    return this.page !== undefined && this.kind !== undefined;
  }

  isEditing(page: number, kind: HeaderFooterKind): boolean {
    return this.page === page && this.kind === kind;
  }

  @action set(page: number, kind: HeaderFooterKind): void {
    this.page = page;
    this.kind = kind;
  }

  @action clear(): void {
    this.page = this.kind = undefined;
  }
}

export const activeHeaderFooter = service(ActiveHeaderFooter);
