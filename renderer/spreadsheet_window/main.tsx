/**
 * The entry point of the window for workbooks. It loads everything else dynamically, so that the window has content at
 * once.
 */
const { AppSettings: settings, rendererStateBootstrap: firstState } = globalThis as {
  /** Only set in web pages of a server. */
  AppSettings?: { profile?: string; services?: object; promotions?: object; devtools?: boolean };
  rendererStateBootstrap?: { devtools?: object };
};
if (firstState?.devtools) (await import("@zorvy/devtools/measuring")).measureCalls();
const { startSpreadsheetEditor, useDesktopApplication } = await import("@zorvy/spreadsheet-editor");
if (settings?.profile) {
  const { setUpSession } = await import("@zorvy/session-editor/spreadsheet");
  await setUpSession();
  const { services, promotions, devtools } = settings;
  if (services) (await import("@zorvy/services-menu")).setUpServices();
  if (promotions) (await import("@zorvy/promotions")).setUpPromotions();
  if (devtools) await (await import("@zorvy/served-devtools/spreadsheet")).startServedDevtools();
} else {
  await useDesktopApplication();
  if (firstState?.devtools) (await import("@zorvy/devtools/spreadsheet")).startDevtools();
}
startSpreadsheetEditor(document.getElementById("root")!);

export {};
