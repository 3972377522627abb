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

/** The start window's contents, which are empty until their data has been loaded. */
export const StartPage = observer(() => hubStore.isLoaded && accountStore.isReady && <LoadedPage />);

const LoadedPage = observer(() => {
  useEffect(() => {
    // Used by profiles and by tests that wait for the window.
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
