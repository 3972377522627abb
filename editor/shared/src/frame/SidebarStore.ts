import { action, observable, service } from "@zorvy/signals";
import type { ComponentType } from "react";

/** A panel beside the document. The frame gives it its title and its cross. */
export interface SidebarData {
  id?: string;
  title: string;
  component: ComponentType;
  /** Stays in sight below the component. */
  footer?: ComponentType;
  /** Leaves padding and scrolling to the component, as a long list needs. */
  isBare?: boolean;
  onBeforeClose?(): void;
  onClose?(): void;
}

/** A place beside the document that shows one panel at a time. */
export class SidebarStore {
  @observable.ref accessor sidebarData: SidebarData | undefined;

  isShowing({ component }: SidebarData): boolean {
    return this.sidebarData?.component === component;
  }

  /** Shows a panel in place of the one that is open. The focus stays where it is. */
  @action show(panel: SidebarData): void {
    if (!this.isShowing(panel)) this.close();
    this.sidebarData = panel;
  }

  @action.bound close(): void {
    const panel = this.sidebarData;
    panel?.onBeforeClose?.();
    this.sidebarData = undefined;
    panel?.onClose?.();
  }

  toggle(panel: SidebarData): void {
    if (this.isShowing(panel)) this.close();
    else this.show(panel);
  }
}

/** The place on the right of the document. */
export const sidebarStore = service(SidebarStore);

/** The place on the left, for panels in which one finds one's way in the document. */
export const leftPaneStore = service(SidebarStore);
