/**
 * Windows, dialogs and worker processes on an installed browser. `app` is the application itself:
 *
 *     app.name = "editor";
 *     if (!app.acquireInstanceLock()) app.quit();
 *     await app.whenReady();
 *     const window = createWindow({ width: 800, height: 600, show: true });
 *     await window.page.load(join(app.path("appFolder"), "renderer/document_window/index.html"));
 */
import { App } from "./app/App.ts";
import type { Window, WindowOptions } from "./window/Window.ts";

export const app = new App();

export function createWindow(options: WindowOptions): Window {
  return app.createWindow(options);
}

export { dialogs, type FileFilter } from "./dialogs/dialogs.ts";
export { PreventableEvent } from "./events/PreventableEvent.ts";
export type { LocatedFile } from "./files/fileOperations.ts";
export { serveFiles } from "./files/serveFiles.ts";
export { userFiles } from "./files/UserFiles.ts";
export type { Page } from "./page/Page.ts";
export { desktopEntryText } from "./system/desktopEntry.ts";
export { printers } from "./system/printers.ts";
export { releaseMemory } from "./system/releaseMemory.ts";
export { surviveTerminalClose } from "./system/surviveTerminalClose.ts";
export { system } from "./system/system.ts";
export type { Window } from "./window/Window.ts";
export { forkWorker, type Worker, workerProcesses } from "./worker/forkWorker.ts";
export { runWorkerInProcess, type WorkerProgram } from "./worker/runWorkerInProcess.ts";
export { type WorkerParent, workerParent } from "./worker/workerParent.ts";
