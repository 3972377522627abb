/** What a server writes into the pages that it serves. */
declare const AppSettings: object | undefined;

/** The entry of the window that shows workbooks. It is this small so that the page shows something at once. */
const { startSpreadsheetEditor, useDesktopApplication } = await import("@zorvy/spreadsheet-editor");
if (typeof AppSettings === "object") {
  const { useSession } = await import("@zorvy/session-editor/spreadsheet");
  await useSession();
  const { services, promotions, devtools } = AppSettings as {
    services?: object;
    promotions?: object;
    devtools?: boolean;
  };
  if (services) (await import("@zorvy/services-menu")).useServices();
  if (promotions) (await import("@zorvy/promotions")).usePromotions();
  if (devtools) await (await import("@zorvy/served-devtools/spreadsheet")).startServedDevtools();
} else {
  await useDesktopApplication();
  const { rendererStateBootstrap } = globalThis as { rendererStateBootstrap?: { devtools?: object } };
  if (rendererStateBootstrap?.devtools) (await import("@zorvy/devtools/spreadsheet")).startDevtools();
}
startSpreadsheetEditor(document.getElementById("root")!);

export {};
