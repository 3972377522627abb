/** The entry of the start window. */
import {
  analytics,
  DesktopLogger,
  desktopUpdateNoticeStore,
  initialState,
  supportReportStore,
} from "@zorvy/desktop-ipc";
import { getLocale } from "@zorvy/i18n";
import { logger, service } from "@zorvy/signals";
import { createRoot } from "react-dom/client";
import { accountStore } from "./account/AccountStore.ts";
import { hubStore } from "./HubStore.ts";
import { landingApi } from "./landingApi.ts";
import { StartPage } from "./StartPage.tsx";

// Comes before the stores are instantiated, so that they start with the desktop logger in place.
service.override(logger, DesktopLogger);
document.documentElement.lang = getLocale();
analytics.count(["Hub", "Page", "desktop", "App_action"]);
service.instantiate(hubStore);
service.instantiate(accountStore);
supportReportStore.connect(landingApi);
desktopUpdateNoticeStore.connect(landingApi);
// The dynamic import loads the developer tools only if the flag is set. The page waits for them,
// so their items are there at the first render.
if (initialState().devtools) hubStore.developerItems = (await import("@zorvy/devtools/hub")).startDevtools();
createRoot(document.getElementById("root")!).render(<StartPage />);
