/*
 * Switches on three developer aids before a document window exists and then looks for their
 * traces: a formula in the new document, a debug layer and timing lines in the console. Finally it
 * exports a PDF and uses the positions of its words to check the vertical order of the formula.
 */
import { execFileSync } from "node:child_process";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { expect, test } from "vitest";
import { DrivenApplication, DrivenDocument } from "./testing/index.ts";

test.skipIf(findWindowProblem())("the developer aids work if they are switched on", async () => {
  const application = await DrivenApplication.start();
  const keys = JSON.stringify([FeatureFlagKey.FORMULAE, "zrv-time-metrics", "zrv-show-hits-canvas"]);
  // Stored before the document is created, so that its page finds the keys when it loads.
  await application.startWindow.evaluate(`${keys}.forEach((key) => localStorage.setItem(key, "true"))`);
  application.setFlags(FeatureFlagKey.FORMULAE);
  const window = await DrivenDocument.of(await application.create());
  await expect.poll(async () => (await window.text()).replace("|", "")).toBe("◻¶¶");
  await window.find('[data-layer="debug"]');

  // Only lines logged from here on are collected, so the edit that causes layout and painting has
  // to follow.
  await window.evaluate("void (window.printed = [], console.log = (line) => printed.push(line))");
  await window.select("◻¶|");
  await window.type("below");
  await window.waitFor(`["Layout", "Page painting"].every((mark) => printed.some((line) => line.startsWith(mark)))`);

  // No PDF has been requested yet.
  await window.waitFor(`performance.getEntriesByType("resource").some(({ name }) => name.includes("PdfFile"))`);
  const path = join(application.folder, "formula.pdf");
  expect(await application.exportPdf(window, path)).toMatchObject({ ok: true });
  // With -bbox, pdftotext gives the coordinates of each word, and yMax grows down the page.
  const words = execFileSync("pdftotext", ["-bbox", path, "-"], { encoding: "utf8" });
  const bottomOf = (word: string) => Number(new RegExp(`yMax="([\\d.]+)">${word}<`).exec(words)![1]);
  // From top to bottom: the numerator, the fraction bar, the denominator, and the next paragraph.
  const bottoms = ["4ac", "x", "2a", "below"].map(bottomOf);
  // The index counts from the shortened list, so bottoms[at] is the word before: x is compared
  // with 4ac, and must end more than 5 units lower.
  expect(bottoms.slice(1).every((bottom, at) => bottom > bottoms[at]! + 5)).toBe(true);
});
