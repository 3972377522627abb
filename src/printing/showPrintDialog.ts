/*
 * Opens the dialog's window, gives its page the offer through message handlers, and waits on one
 * promise. The page's answer, a closed window, a lost page process or a failed load can settle it;
 * the first one decides, and the window is then destroyed.
 */
import { join } from "node:path";
import {
  bindTable,
  type PrintChoice,
  type PrintOffer,
  printDialogChannels,
  registerHandlers,
  windowPorts,
} from "@zorvy/desktop-ipc";
import { app, createWindow } from "@zorvy/desktop-shell";
import { VError, withResolvers } from "@zorvy/utils";
import bridgeScript from "./dialogBridge.ts?script";

const SIZE = { width: 520, height: 420 };

/** Shows the print dialog. Returns null if the user cancels or closes it, and rejects if it crashes. */
export async function showPrintDialog(offer: PrintOffer, onShown: () => void): Promise<PrintChoice | null> {
  await app.whenReady();
  const screen = app.primaryWorkArea();
  // A work area of 1920 by 1080 gives x = 700 and y = 165, a quarter of the free height.
  const position = { x: (screen.width - SIZE.width) >> 1, y: Math.max(0, screen.height - SIZE.height) >> 2 };
  const window = createWindow({ ...SIZE, position, contentSizing: true, show: true, bridgeScript });
  const answer = withResolvers<PrintChoice | null>();
  window.on("close", () => answer.resolve(null));
  // After a "close" event this changes nothing, because the promise already holds null.
  window.on("closed", () => answer.reject(new VError("The dialog's window has gone")));
  window.page.on("process-lost", () => answer.reject(new VError("The dialog's page has ended")));

  const address = app.pageAddress(join(app.pageFolder, "print_window/index.html"));
  windowPorts.configure(window, address);
  let wasShown = false;
  // Both handlers below call this, so onShown runs before an answer is passed on, and not again.
  const noteShown = () => {
    if (!wasShown) onShown();
    wasShown = true;
  };
  registerHandlers(bindTable(printDialogChannels(), windowPorts.makeAdapter(window)), {
    GetOffer: (_, ok) => ok(offer),
    Shown: (_, ok) => {
      noteShown();
      return ok();
    },
    Answer: (choice, ok) => {
      noteShown();
      answer.resolve(choice);
      return ok();
    },
  });
  window.page.load(address, { query: { ui: process.env.ZORVY_LANGUAGE ?? "" } }).catch(answer.reject);
  return answer.promise.finally(() => window.destroy());
}
