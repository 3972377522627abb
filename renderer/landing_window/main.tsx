/** The entry of the start window. */
import { analytics, DesktopLogger, supportReportStore } from "@zorvy/desktop-ipc";
import { getLocale } from "@zorvy/i18n";
import { logger, service } from "@zorvy/signals";
import { createRoot } from "react-dom/client";
import { Hub } from "./Hub.tsx";
import { hubStore } from "./HubStore.ts";
import { landingApi } from "./landingApi.ts";

service.override(logger, DesktopLogger);
document.documentElement.lang = getLocale();
analytics.count(["Hub", "Page", "desktop", "App_action"]);
service.instantiate(hubStore);
supportReportStore.connect(landingApi);
createRoot(document.getElementById("root")!).render(<Hub />);
