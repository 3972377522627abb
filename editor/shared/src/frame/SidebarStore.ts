import { action, observable, service } from "@zorvy/signals";
import type { ComponentType } from "react";
import type { Action } from "../actions/Action.ts";
import type { LazyComponent } from "../rendering/lazyComponent.ts";
import { openForTyping } from "./openDialog.ts";

/** A panel beside the document. The frame gives it its title and its cross. */
export interface SidebarData {
  id?: string;
  title: string;
  component: LazyComponent<object>;
  /** Stays in sight below the component. */
  footer?: ComponentType;
  /** Leaves padding and scrolling to the component, as a long list needs. */
  isBare?: boolean;
  onBeforeClose?(): void;
  onClose?(): void;
}

/** A place beside the document that shows one panel at a time. */
export class SidebarStore {
  /** Another object each time that a panel is asked for, also while it is open: it gets the keyboard then. */
  @observable.ref accessor sidebarData: SidebarData | undefined;

  isShowing({ component }: SidebarData): boolean {
    return this.sidebarData?.component === component;
  }

  /** Shows a panel in place of the one that is open. */
  show(panel: SidebarData): Promise<void> {
    const open = action(() => {
      if (!this.isShowing(panel)) this.close();
      this.sidebarData = { ...panel };
    });
    return openForTyping(panel.component, open);
  }

  @action.bound close(): void {
    const panel = this.sidebarData;
    panel?.onBeforeClose?.();
    this.sidebarData = undefined;
    panel?.onClose?.();
  }
}

/** The place on the right of the document. */
export const sidebarStore = service(SidebarStore);

/** The place on the left, for panels in which one finds one's way in the document. */
export const leftPaneStore = service(SidebarStore);

/** Shows a panel, or closes it when it is there. */
export function panelAction(panel: SidebarData, look: Pick<Action, "name" | "icon">, place = sidebarStore): Action {
  const isActive = () => place.isShowing(panel);
  return { ...look, label: panel.title, isActive, run: () => (isActive() ? place.close() : place.show(panel)) };
}
