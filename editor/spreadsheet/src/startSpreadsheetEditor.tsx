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
import { outsideAnswers } from "./outside/outsideAnswers.ts";
import { SpreadsheetPage } from "./SpreadsheetPage.tsx";
import { usagePathOf } from "./usageStatistics/usagePathOf.ts";

/** Makes this a page of the desktop application. No service may be in use yet. */
export async function useDesktopApplication(): Promise<void> {
  if (initialState().hasFormulaServer) {
    const { ServerAnswers } = await import("./formulaServer/ServerAnswers.ts");
    service.override(outsideAnswers, ServerAnswers);
  }
  useDesktopServices(SpreadsheetDesktopService);
}

/** Opens the page's workbook and shows it in an element. All services must have their classes. */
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
