import { DesktopLogger } from "@zorvy/desktop-ipc";
import {
  AssetManager,
  appStore,
  desktopService,
  featureFlags,
  frameStore,
  isPrintPreparationRenderer,
  openEventService,
} from "@zorvy/editor-shared";
import { assetManager } from "@zorvy/graphics";
import { getLocale } from "@zorvy/i18n";
import { logger, service, when } from "@zorvy/signals";
import { createRoot } from "react-dom/client";
import { DocumentDesktopService } from "./desktop/DocumentDesktopService.ts";
import { loadDiagnostics } from "./diagnostics/loadDiagnostics.ts";
import { features } from "./features.ts";
import { DocumentPage } from "./page/DocumentPage.tsx";
import { documentApdex } from "./view/DocumentApdex.ts";
import { documentView } from "./view/DocumentView.ts";
import { zoomStore } from "./view/ZoomStore.ts";

/** Opens the window's document and shows it in an element of the page. */
export function startDocumentEditor(root: Element): void {
  // No service may be in use before all have their classes.
  service.override(logger, DesktopLogger);
  service.override(desktopService, DocumentDesktopService);
  service.override(assetManager, AssetManager);

  document.documentElement.lang = getLocale();
  service.instantiate(desktopService, featureFlags, zoomStore);
  if (isPrintPreparationRenderer()) return;
  service.instantiate(openEventService, documentApdex);
  void loadDiagnostics();
  frameStore.start(features);
  when(
    () => documentView.hasAppeared && appStore.isDocumentLoaded,
    () => void frameStore.show(),
  );
  createRoot(root).render(<DocumentPage />);
}
