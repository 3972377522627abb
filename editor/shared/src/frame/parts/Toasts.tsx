import { Toaster } from "@zorvy/design-system";
import { Region } from "../RegionNavigation.ts";

/** The notices, over the document alone: the panels beside it have fields and buttons at their lower ends. */
export const Toasts = () => (
  <div className="zrv-toasts" data-region={Region.Toasts}>
    <Toaster />
  </div>
);
