import { Toaster } from "@zorvy/design-system";
import { Region } from "../RegionNavigation.ts";

/** The notices. They only cover the document, because the panels next to it have fields and buttons at the bottom. */
export const Toasts = () => (
  <div className="zrv-toasts" data-region={Region.Toasts}>
    <Toaster />
  </div>
);
