import {
  appStore,
  documentHost,
  featureFlags,
  frameStore,
  isPrintPreparationRenderer,
  openEventService,
  useDesktopServices,
} from "@zorvy/editor-shared";
import { getLocale } from "@zorvy/i18n";
import { containerEpoch, service, when } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { createRoot } from "react-dom/client";
import { DocumentDesktopService } from "./desktop/DocumentDesktopService.ts";
import { loadDiagnostics } from "./diagnostics/loadDiagnostics.ts";
import { features } from "./features.ts";
import { DocumentPage } from "./page/DocumentPage.tsx";
import { documentApdex } from "./view/DocumentApdex.ts";
import { documentView } from "./view/DocumentView.ts";
import { zoomStore } from "./view/ZoomStore.ts";

/** Selects the services of the desktop application. Must be called before any service is used. */
export function useDesktopApplication(): void {
  useDesktopServices(DocumentDesktopService);
}

/** Opens the document and renders the editor in an element. All services must have their classes by then. */
export function startDocumentEditor(root: Element): void {
  document.documentElement.lang = getLocale();
  startServices();
  if (!isPrintPreparationRenderer()) createRoot(root).render(<CurrentPage />);
}

/**
 * Replaces all services and opens another document. `chooseServices` selects the services that open it. No state of the
 * previous document remains.
 */
export function restartDocumentEditor(chooseServices: () => void): void {
  service.rebuild(chooseServices);
  startServices();
}

function startServices(): void {
  service.instantiate(documentHost, featureFlags, zoomStore);
  if (isPrintPreparationRenderer()) return;
  service.instantiate(openEventService, documentApdex);
  void loadDiagnostics();
  frameStore.start(Object.values(features));
  when(
    () => documentView.hasAppeared && appStore.isDocumentLoaded,
    () => void frameStore.show(),
  );
}

/** The key recreates all components, because they hold references to the services. */
const CurrentPage = observer(() => <DocumentPage key={containerEpoch.get()} />);
