import { initialState } from "@zorvy/desktop-ipc";
import {
  actionTable,
  appStore,
  documentHost,
  featureFlags,
  frameStore,
  openEventService,
  useDesktopServices,
} from "@zorvy/editor-shared";
import { getLocale } from "@zorvy/i18n";
import { service, when } from "@zorvy/signals";
import { createRoot } from "react-dom/client";
import { SpreadsheetDesktopService } from "./desktop/SpreadsheetDesktopService.ts";
import { features } from "./features.ts";
import { externalValueProvider } from "./outside/externalValueProvider.ts";
import { SpreadsheetPage } from "./SpreadsheetPage.tsx";
import { usagePathOf } from "./usageStatistics/usagePathOf.ts";

/** Sets up the services for the desktop application. Must be called before any service is used. */
export async function useDesktopApplication(): Promise<void> {
  if (initialState().hasFormulaServer) {
    const { ServerValueProvider } = await import("./formulaServer/ServerValueProvider.ts");
    service.override(externalValueProvider, ServerValueProvider);
  }
  useDesktopServices(SpreadsheetDesktopService);
}

/** Opens the workbook of this window and renders it into an element. All services must be configured before. */
export function startSpreadsheetEditor(root: Element): void {
  document.documentElement.lang = getLocale();
  service.instantiate(documentHost, featureFlags, openEventService);
  actionTable.defaultPath = usagePathOf;
  frameStore.start(Object.values(features));
  when(
    () => appStore.isDocumentLoaded,
    () => void frameStore.show(),
  );
  createRoot(root).render(<SpreadsheetPage />);
}
