/** The build puts its own values here, and leaves out what its pages don't need. */
declare const EDITING_MODE: "legacy" | "crdt";
declare const DESKTOP_SYNC: boolean;

/** What a server writes into the pages that it serves. */
declare const AppSettings: object | undefined;

/** The entry of the window that shows text documents. It is this small so that the page shows something at once. */
const { startDocumentEditor, useDesktopApplication } = await import("@zorvy/document-editor");
if (typeof AppSettings === "object") {
  const { useSession } = await import("@zorvy/session-editor/document");
  await useSession();
  const { services, promotions, devtools } = AppSettings as {
    services?: object;
    promotions?: object;
    devtools?: boolean;
  };
  if (services) (await import("@zorvy/services-menu")).useServices();
  if (promotions) (await import("@zorvy/promotions")).usePromotions();
  if (devtools) await (await import("@zorvy/served-devtools/document")).startServedDevtools();
} else {
  if (EDITING_MODE === "crdt") (await import("@zorvy/document-crdt")).keepEventHistory();
  else if (DESKTOP_SYNC) (await import("@zorvy/document-crdt")).keepCommandHistory();
  if (DESKTOP_SYNC) (await import("@zorvy/session-editor/desktop")).syncWithDesktop();
  useDesktopApplication();
  const { rendererStateBootstrap } = globalThis as { rendererStateBootstrap?: { devtools?: object } };
  if (rendererStateBootstrap?.devtools) (await import("@zorvy/devtools/document")).startDevtools();
}
startDocumentEditor(document.getElementById("root")!);

export {};
