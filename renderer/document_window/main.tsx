import { mode } from "./envFeatureFlag.ts";

/** Replaced by the build, which removes unused code. */
declare const DESKTOP_SYNC: boolean;

/**
 * The entry point of the window for text documents. It loads everything else dynamically, so that the window has
 * content at once.
 */
const { AppSettings: settings, rendererStateBootstrap: firstState } = globalThis as {
  /** Only set in web pages of a server. */
  AppSettings?: { profile?: string; services?: object; promotions?: object; devtools?: boolean };
  rendererStateBootstrap?: { devtools?: object };
};
if (firstState?.devtools) (await import("@zorvy/devtools/measuring")).measureCalls();
const { startDocumentEditor, useDesktopApplication } = await import("@zorvy/document-editor");
if (settings?.profile) {
  const { setUpSession } = await import("@zorvy/session-editor/document");
  await setUpSession();
  const { services, promotions, devtools } = settings;
  if (services) (await import("@zorvy/services-menu")).setUpServices();
  if (promotions) (await import("@zorvy/promotions")).setUpPromotions();
  if (devtools) await (await import("@zorvy/served-devtools/document")).startServedDevtools();
} else {
  if (mode === "crdt") (await import("@zorvy/document-crdt")).enableEventHistory();
  else if (DESKTOP_SYNC) (await import("@zorvy/document-crdt")).enableCommandHistory();
  if (DESKTOP_SYNC) (await import("@zorvy/session-editor/desktop")).syncWithDesktop();
  useDesktopApplication();
  if (firstState?.devtools) (await import("@zorvy/devtools/document")).startDevtools();
}
startDocumentEditor(document.getElementById("root")!);
