/** The entry of the main process. */
import { join } from "node:path";
import { app, createWindow } from "@zorvy/desktop-shell";
import documentBridge from "./documentBridge.ts?script";

app.name = "lumoko-scrivo";
if (app.acquireInstanceLock()) {
  app.on("second-instance", openWindow);
  app.on("window-all-closed", () => app.quit());
  await app.whenReady();
  openWindow();
} else app.quit();

function openWindow(): void {
  const window = createWindow({
    ...app.primaryWorkArea(),
    minWidth: 700,
    minHeight: 400,
    title: "Lumoko Scrivo",
    bridgeScript: documentBridge,
  });
  window.on("ready-to-show", () => {
    window.maximize();
    window.show();
  });
  window.on("title-change", (event) => event.prevent());
  void window.page.load(join(app.pageFolder, "document_window/index.html"), { query: { ui: "ru" } });
}
