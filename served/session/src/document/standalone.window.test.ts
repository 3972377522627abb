/*
 * Drives a real window through the standalone page twice, first with nothing stored and then with
 * a snapshot in the browser's storage, and checks the text, the picture and that the server was
 * asked for nothing.
 */
import { ooxmlFileToJson } from "@zorvy/core-contracts";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { addPicture, DrivenDocument, makeDocument } from "@zorvy/main/testing";
import { fromBase64 } from "@zorvy/utils";
import { expect, onTestFinished, test } from "vitest";
import { openWindow, TestSite } from "../testing/index.ts";
import { showsPicture } from "../testing/showsPicture.ts";

const RED_DOT = fromBase64(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVQI12N45+ICAAOaAXd+1s4sAAAAAElFTkSuQmCC",
);

test.skipIf(findWindowProblem())(
  "a web page without a server opens an empty document, or the snapshot that is stored in its browser",
  async () => {
    const site = await TestSite.start();
    onTestFinished(site.close);
    site.keep("alone", {}, { profile: "standalone" });
    const window = await openWindow("Anna");
    onTestFinished(() => window.close());
    const open = async () => {
      await window.window.page.load(`${site.server.origin}/document_window/index.html?request-path=alone`);
      // The page sets this mark at the very end of loading, so typing can start right after it.
      await window.waitFor(`performance.getEntriesByName("zorvy:editorReady").length`);
      return DrivenDocument.of(window);
    };
    const empty = await open();
    await empty.type("Act");
    // The bar is the caret, which follows the typed text.
    expect(await empty.text()).toBe("Act|¶");

    const file = addPicture(makeDocument(["Parties"]), "Parties", RED_DOT);
    const snapshot = await ooxmlFileToJson(file, { embedAssets: true });
    // Storage belongs to the site's origin, so this has to run after the first opening.
    // `JSON.stringify` turns the text into a string literal for the evaluated code.
    const keep = (text: string) => window.evaluate(`localStorage.setItem("zrv-snapshot", ${JSON.stringify(text)})`);
    await keep(snapshot);
    const stored = await open();
    expect(await stored.text()).toBe("|Parties◻¶");
    // The picture may appear later than the mark, hence the polling.
    await expect.poll(() => showsPicture(stored)).toBe(true);
    expect(site.server.asked).toEqual([]);
  },
);
