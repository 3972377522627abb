/*
 * Makes the same edits in two builds of the document page and expects the same XML in the saved
 * files. The page with sync switched on is placed next to the ordinary one under another name, and
 * the window configuration decides which of them a document gets. One application serves both
 * passes, and random attribute values are removed before the comparison.
 */
import { cpSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { strFromU8, unzipSync } from "fflate";
import { expect, test } from "vitest";
import { config } from "./config.ts";
import { buildApplication, buildPages, DrivenApplication, DrivenDocument, makeDocument } from "./testing/index.ts";

/** Attributes with random values. */
const drawn = / (qix:\w+|w14:paraId|w14:textId|w:rsid\w*)="[^"]*"/g;

/**
 * Runs in the page and looks through its loaded resources, which shows whether the sync client is
 * really in use.
 */
const LOADS_CLIENT = `performance.getEntriesByType("resource").some(({ name }) => name.includes("SyncClient"))`;

test.skipIf(findWindowProblem())(
  "a document whose edits are sent through the sync client is saved like any other",
  async () => {
    const pages = await buildPages({ EDITING_MODE: "legacy", DRAFTS: false, DESKTOP_SYNC: true });
    // The renaming has to come first: the copy below brings its own index.html, which would
    // replace this one.
    renameSync(join(pages, "document_window/index.html"), join(pages, "document_window/synced.html"));
    cpSync(join(await buildApplication(), "renderer"), pages, { recursive: true });
    let page = "";
    const window = {
      ...config.windows[DocumentKind.DOC]!,
      // A getter, because the value changes after the application has started. It yields
      // document_window/index.html in the first pass and document_window/synced.html in the
      // second.
      get page() {
        return `document_window/${page}.html`;
      },
    };
    const application = await DrivenApplication.start(
      { windows: { ...config.windows, [DocumentKind.DOC]: window } },
      pages,
    );

    const saved: string[] = [];
    // The loop assigns the outer variable instead of declaring one, otherwise the getter would
    // keep seeing an empty name.
    for (page of ["index", "synced"]) {
      const path = join(application.folder, `${page}.docx`);
      writeFileSync(path, makeDocument(["Стороны", "Предмет"]));
      const editor = await DrivenDocument.of(unwrap(await application.open(path), (reason) => new Error(reason)));
      await editor.select("Стороны|");
      await editor.type(" договора");
      await editor.press("Enter", "Mod+KeyB");
      await editor.type("Арендатор");
      // Undo followed by redo restores the text, but makes both steps pass through the editing
      // path under test.
      await editor.press("Mod+KeyZ", "Mod+KeyY");
      await editor.select("[Предмет]");
      await editor.press("Delete");
      unwrap(await application.saveAs(editor, path), (reason) => new Error(reason));
      // An event also names the section, so the file contains a section with only its id.
      saved.push(
        strFromU8(unzipSync(readFileSync(path))["word/document.xml"]!)
          .replace(drawn, "")
          .replace("<w:sectPr/>", ""),
      );
      expect(await editor.evaluate(LOADS_CLIENT)).toBe(page === "synced");
      await editor.close();
    }
    // Without this check, two files that had both lost the edits would still count as equal.
    expect(saved[0]).toContain("Арендатор");
    expect(saved[1]).toBe(saved[0]);
  },
);
