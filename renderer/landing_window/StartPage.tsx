import { Overlays, Toaster } from "@zorvy/design-system";
import { logger } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { useEffect } from "react";
import { accountStore } from "./account/AccountStore.ts";
import { Introduction } from "./account/Introduction.tsx";
import { SignInScreen } from "./account/SignInScreen.tsx";
import { Hub } from "./Hub.tsx";
import { hubStore } from "./HubStore.ts";

const SURFACES = { introduction: Introduction, "sign-in": SignInScreen, hub: Hub };

/** The whole start page, from the moment on that it has something to show. */
export const StartPage = observer(() => hubStore.isLoaded && accountStore.isReady && <LoadedPage />);

const LoadedPage = observer(() => {
  useEffect(() => {
    // Profiles show it, and whoever drives the page can wait for it.
    performance.mark("zorvy:landingReady");
    logger.info("Start window is ready", "desktop", { additional: { time: Date.now() } });
  }, []);
  const Surface = SURFACES[accountStore.surface];
  return (
    <>
      <Surface />
      <Overlays />
      <Toaster />
    </>
  );
});
