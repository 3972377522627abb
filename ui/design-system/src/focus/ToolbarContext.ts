import { createContext, use } from "react";

/** Whether a control stands in a toolbar. What floats out of one is not in it any more. */
export const ToolbarContext = createContext(false);

/** The tab index of a control: in a toolbar the arrows reach it, and Tab doesn't. */
export function useToolbarTabIndex(): -1 | undefined {
  return use(ToolbarContext) ? -1 : undefined;
}
