import { Overlays, Toaster } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useEffect } from "react";
import { hubStore } from "./HubStore.ts";
import { RecentList } from "./recent/RecentList.tsx";
import { Sidebar } from "./sidebar/Sidebar.tsx";

/** The whole start page: ways to begin at the side, and the work of the last days beside them. */
export const Hub = observer(() => hubStore.isLoaded && <LoadedHub />);

function LoadedHub() {
  // Profiles show it, and whoever drives the page can wait for it.
  useEffect(() => void performance.mark("zorvy:landingReady"), []);
  return (
    <div className="zrv-hub">
      <Sidebar />
      <RecentList />
      <Overlays />
      <Toaster />
    </div>
  );
}
