/**
 * The entry point of the print helper: `--print FILE TITLE PARENT LABELS`. It asks the user how to print a PDF, sends
 * it to the printing system, and reports each step to the application as a line of JSON.
 */
import { Console } from "node:console";
import { mkdtempSync, rmdirSync, rmSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { PrintHelperEvent } from "@zorvy/desktop";
import { app, printers } from "@zorvy/desktop-shell";
import { printOptions } from "./printOptions.ts";
import { readPageSizes } from "./readPageSizes.ts";
import { showPrintDialog } from "./showPrintDialog.ts";

// The standard output is reserved for the protocol.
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

/** Returns the last event to report. */
async function print(path: string, labels: string): Promise<PrintHelperEvent> {
  settleBeside(path);
  // The browser starts while the file is read.
  app.startBrowser();
  const [pages, available] = await Promise.all([readFile(path).then(readPageSizes), printers.list()]);
  if (!pages.length) return failed("invalid-pdf");
  if (!available.length) return failed("no-printer");
  tell({ event: "prepared", pages });

  // The application requests this when the document's window covers the dialog.
  process.stdin.on("data", () => app.windows()[0]?.show());
  const offer = { title, printers: available, pageCount: pages.length, labels: JSON.parse(labels) };
  const choice = await showPrintDialog(offer, () => tell({ event: "dialog-open" }));
  if (!choice) return { event: "cancelled" };
  // If the printing system has stopped since then, nothing was printed for certain. After an attempt to print, that
  // would be unknown.
  tell({ event: "preparing-output" });
  if (!(await printers.list()).some(({ name }) => name === choice.printer)) return failed("printer-unavailable");

  tell({ event: "submitting" });
  const { printer, copies } = choice;
  const answer = await printers.submit({ printer, path, title, copies, options: printOptions(choice, pages) });
  if (answer === "accepted") return { event: "accepted" };
  return failed(answer === "refused" ? "submission-refused" : "submission-unanswered");
}

/** Makes the browser write its files next to the PDF, and deletes them when this process ends. */
function settleBeside(path: string): void {
  const folder = mkdtempSync(join(dirname(path), "dialog-"));
  app.name = process.env.ZORVY_APPLICATION ?? app.name;
  app.temporaryFolder = folder;
  let isAbandoned = false;
  // The input closes when the application ends. In this case, the application can't delete the document, so this
  // process does.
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
