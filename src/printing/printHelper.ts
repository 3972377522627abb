/**
 * The entry of the print helper: `--print FILE TITLE PARENT LABELS`. It asks the user how a PDF shall be printed, hands
 * it to the printing system, and tells the application each step in a line of JSON.
 */
import { Console } from "node:console";
import { mkdtempSync, rmdirSync, rmSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { PrintHelperEvent } from "@zorvy/desktop";
import { app, printers } from "@zorvy/desktop-shell";
import { askUser } from "./askUser.ts";
import { printOptions } from "./printOptions.ts";
import { readPageSizes } from "./readPageSizes.ts";

// The standard output belongs to the protocol.
globalThis.console = new Console(process.stderr);
const tell = (event: PrintHelperEvent) => process.stdout.write(`${JSON.stringify(event)}\n`);
const failed = (code: string): PrintHelperEvent => ({ event: "failed", code });

const [mode, path, title = "", , labels] = process.argv.slice(2);
if (mode === "--print" && path && labels) void print(path, labels).catch(unexpected).then(end);
else end(failed("invalid-arguments"));

function end(lastWord: PrintHelperEvent): void {
  tell(lastWord);
  app.quit();
}

/** Returns the last word. */
async function print(path: string, labels: string): Promise<PrintHelperEvent> {
  settleBeside(path);
  // The browser starts meanwhile.
  app.startBrowser();
  const [pages, available] = await Promise.all([readFile(path).then(readPageSizes), printers.list()]);
  if (!pages.length) return failed("invalid-pdf");
  if (!available.length) return failed("no-printer");
  tell({ event: "prepared", pages });

  // The application says so when the document's window has come before the dialog.
  process.stdin.on("data", () => app.windows()[0]?.show());
  const offer = { title, printers: available, pageCount: pages.length, labels: JSON.parse(labels) };
  const choice = await askUser(offer, () => tell({ event: "dialog-open" }));
  if (!choice) return { event: "cancelled" };
  // A printing system that has gone meanwhile has certainly got nothing, which can't be said once it was tried.
  tell({ event: "preparing-output" });
  if (!(await printers.list()).some(({ name }) => name === choice.printer)) return failed("printer-unavailable");

  tell({ event: "submitting" });
  const { printer, copies } = choice;
  const answer = await printers.submit({ printer, path, title, copies, options: printOptions(choice, pages) });
  if (answer === "accepted") return { event: "accepted" };
  return failed(answer === "refused" ? "submission-refused" : "submission-unanswered");
}

/** Keeps all that the browser writes beside the PDF, and only as long as this process lives. */
function settleBeside(path: string): void {
  const folder = mkdtempSync(join(dirname(path), "dialog-"));
  app.name = process.env.ZORVY_APPLICATION ?? app.name;
  app.temporaryFolder = folder;
  let isAbandoned = false;
  // The input ends with the application, which then can't remove the document.
  process.stdin.resume().on("end", () => {
    isAbandoned = true;
    app.quit();
  });
  process.stdout.on("error", () => {});
  process.on("exit", () => {
    rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
    if (!isAbandoned) return;
    rmSync(path, { force: true });
    rmdirSync(dirname(path));
  });
}

function unexpected(error: unknown): PrintHelperEvent {
  console.error(error);
  return failed("unexpected-error");
}
