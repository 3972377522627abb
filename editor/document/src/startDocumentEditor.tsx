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

/** Makes this a page of the desktop application. No service may be in use yet. */
export function useDesktopApplication(): void {
  useDesktopServices(DocumentDesktopService);
}

/** Opens the page's document and shows it in an element. All services must have their classes. */
export function startDocumentEditor(root: Element): void {
  document.documentElement.lang = getLocale();
  startServices();
  if (!isPrintPreparationRenderer()) createRoot(root).render(<CurrentPage />);
}

/**
 * Lets the page go on with another document, which the services open that this chooses. Nothing of the old ones is
 * left.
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

/** Components keep what they have made of the services. */
const CurrentPage = observer(() => <DocumentPage key={containerEpoch.get()} />);
