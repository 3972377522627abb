import { createContext, use } from "react";

/** Whether a control is in a toolbar. `false` in popups of the toolbar. */
export const ToolbarContext = createContext(false);

/** Returns -1 for a control in a toolbar, which is reached by the arrow keys instead of Tab. */
export function useToolbarTabIndex(): -1 | undefined {
  return use(ToolbarContext) ? -1 : undefined;
}
