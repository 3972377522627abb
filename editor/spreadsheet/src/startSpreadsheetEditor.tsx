import { DesktopLogger, firstState } from "@zorvy/desktop-ipc";
import {
  AssetManager,
  appStore,
  desktopService,
  featureFlags,
  frameStore,
  openEventService,
} from "@zorvy/editor-shared";
import { assetManager } from "@zorvy/graphics";
import { getLocale } from "@zorvy/i18n";
import { logger, service, when } from "@zorvy/signals";
import { createRoot } from "react-dom/client";
import { SpreadsheetDesktopService } from "./desktop/SpreadsheetDesktopService.ts";
import { features } from "./features.ts";
import { outsideAnswers } from "./outside/outsideAnswers.ts";
import { SpreadsheetPage } from "./SpreadsheetPage.tsx";

/** Opens the window's workbook and shows it in an element of the page. */
export async function startSpreadsheetEditor(root: Element): Promise<void> {
  // No service may be in use before all have their classes.
  if (firstState().hasFormulaServer) {
    const { ServerAnswers } = await import("./outside/ServerAnswers.ts");
    service.override(outsideAnswers, ServerAnswers);
  }
  service.override(logger, DesktopLogger);
  service.override(desktopService, SpreadsheetDesktopService);
  service.override(assetManager, AssetManager);

  document.documentElement.lang = getLocale();
  service.instantiate(desktopService, featureFlags, openEventService);
  frameStore.start(features);
  when(
    () => appStore.isDocumentLoaded,
    () => void frameStore.show(),
  );
  createRoot(root).render(<SpreadsheetPage />);
}
