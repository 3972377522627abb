import { Overlays, Toaster } from "@zorvy/design-system";
import { logger } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { useEffect } from "react";
import { hubStore } from "./HubStore.ts";
import { RecentList } from "./recent/RecentList.tsx";
import { Sidebar } from "./sidebar/Sidebar.tsx";

/** The whole start page: ways to begin at the side, and the work of the last days beside them. */
export const Hub = observer(() => hubStore.isLoaded && <LoadedHub />);

function LoadedHub() {
  useEffect(() => {
    // Profiles show it, and whoever drives the page can wait for it.
    performance.mark("zorvy:landingReady");
    logger.info("Start window is ready", "desktop", { additional: { time: Date.now() } });
  }, []);
  return (
    <div className="zrv-hub">
      <Sidebar />
      <RecentList />
      <Overlays />
      <Toaster />
    </div>
  );
}
