/** The entry of the start window. */
import { DesktopLogger } from "@zorvy/desktop-ipc";
import { getLocale } from "@zorvy/i18n";
import { logger, service } from "@zorvy/signals";
import { createRoot } from "react-dom/client";
import { Hub } from "./Hub.tsx";
import { hubStore } from "./HubStore.ts";

service.override(logger, DesktopLogger);
document.documentElement.lang = getLocale();
service.instantiate(hubStore);
createRoot(document.getElementById("root")!).render(<Hub />);
