import { action, observable, service } from "@zorvy/signals";
import type { ComponentType } from "react";
import type { Action } from "../actions/Action.ts";
import type { LazyComponent } from "../rendering/lazyComponent.ts";
import { openHoldingInput } from "./openDialog.ts";

/** A panel next to the document. The frame adds its title and a close button. */
export interface SidebarData {
  id?: string;
  title: string;
  component: LazyComponent<object>;
  /** Content that stays visible below the scrolling component. */
  footer?: ComponentType;
  /** Whether the component handles padding and scrolling itself, as a long list needs. */
  isBare?: boolean;
  onBeforeClose?(): void;
  onClose?(): void;
}

/** An area next to the document that shows one panel at a time. */
export class SidebarStore {
  /** A new object each time a panel is requested, so that an open panel takes the focus again. */
  @observable.ref accessor sidebarData: SidebarData | undefined;

  isShowing({ component }: SidebarData): boolean {
    return this.sidebarData?.component === component;
  }

  /** Shows a panel, and closes the current one. */
  show(panel: SidebarData): Promise<void> {
    const open = action(() => {
      if (!this.isShowing(panel)) this.close();
      this.sidebarData = { ...panel };
    });
    return openHoldingInput(panel.component, open);
  }

  @action.bound close(): void {
    const panel = this.sidebarData;
    panel?.onBeforeClose?.();
    this.sidebarData = undefined;
    panel?.onClose?.();
  }
}

/** The area to the right of the document. */
export const sidebarStore = service(SidebarStore);

/** The area to the left of the document, for navigation panels. */
export const leftPaneStore = service(SidebarStore);

/** Returns an action that opens a panel, or closes it if it is open. */
export function createPanelAction(
  panel: SidebarData,
  look: Pick<Action, "name" | "icon">,
  place = sidebarStore,
): Action {
  const isActive = () => place.isShowing(panel);
  return { ...look, label: panel.title, isActive, run: () => (isActive() ? place.close() : place.show(panel)) };
}
