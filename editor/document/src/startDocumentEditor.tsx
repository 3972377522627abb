import { desktopService, handleFileKeys } from "@zorvy/editor-shared";
import { getLocale } from "@zorvy/i18n";
import { service } from "@zorvy/signals";
import { createRoot } from "react-dom/client";
import { DocumentDesktopService } from "./DesktopService/DocumentDesktopService.ts";
import { DocumentPage } from "./DocumentPage/DocumentPage.tsx";

/** Opens the window's document and shows it in an element of the page. */
export function startDocumentEditor(root: Element): void {
  // No service may be in use before all have their classes.
  service.override(desktopService, DocumentDesktopService);

  document.documentElement.lang = getLocale();
  service.instantiate(desktopService);
  handleFileKeys();
  createRoot(root).render(<DocumentPage />);
}
