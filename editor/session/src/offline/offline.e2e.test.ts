/*
 * Drives real windows against a test site to show that text typed without a network reaches the
 * document afterwards, in both ways of editing. One test has two tabs of the same user and a
 * second user who writes meanwhile; the other kills a tab before its edits are confirmed. Each
 * shares a file of its own first, since `open` joins whichever was shared last.
 */
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { DrivenDocument, makeDocument } from "@zorvy/main/testing";
import { withResolvers } from "@zorvy/utils";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { kill, type SharedFile, switchNetwork, TestSite } from "../testing/index.ts";

const ANNA = { id: 1, name: "Anna", canEdit: true };
const BORIS = { id: 2, name: "Boris", canEdit: true };

describe.skipIf(whyNoWindows()).each(["crdt", "legacy"] as const)("a text that is edited as %s", (editing) => {
  let site: TestSite;
  let file: SharedFile;
  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());

  const share = async (name: string) => {
    file = await site.share(name, makeDocument(["one two"]), { editing });
  };
  const open = async (user = ANNA) => DrivenDocument.of(await site.open(file, user));
  // Takes out one mark of the selection, which is enough for a caret; a selected stretch would
  // leave its second bracket.
  const textOf = async (window: DrivenDocument) => (await window.text()).replace(/[|[\]]/, "");

  test("goes on without a network in the tab that was used last, and joins what others write", async () => {
    await share("tabs.docx");
    const [first, second, boris] = [await open(), await open(), await open(BORIS)];
    await second.select("one| two");
    await second.type("A");
    await expect.poll(() => textOf(boris)).toBe("oneA two¶");

    await switchNetwork(false, first, second);
    await second.type("B");
    // The tab that was not used last stops being editable, and what is typed there next must leave
    // no trace.
    await first.waitFor(`document.querySelector("[data-action=bold]").disabled`);
    await first.type("lost");
    await second.type("C");
    await boris.select("one|A");
    await boris.type("D");
    expect([await textOf(first), await textOf(second), await textOf(boris)]).toEqual([
      "oneA two¶",
      "oneABC two¶",
      "oneDA two¶",
    ]);
    // D was put before the A that all had, B and C after it, so every window has to arrive at
    // "oneDABC".
    await switchNetwork(true, first, second);
    for (const window of [first, second, boris]) await expect.poll(() => textOf(window)).toBe("oneDABC two¶");
    for (const window of [first, second, boris]) await window.close();
  });

  test("has what was written in a closed tab, once", async () => {
    await share("closed.docx");
    const [anna, boris] = [await open(), await open(BORIS)];
    await anna.select("one| two");
    // The server gets the first letters, and Anna's page never learns of that.
    const stored = withResolvers();
    const { answers } = site.server;
    const original = { ...answers };
    for (const name of ["exchange", "exchangeNonConflict", "update", "updateNonConflict"] as const) {
      answers[name] = async (call) => {
        await original[name]!(call);
        stored.resolve();
        // Never settles, so the edit is stored while the page still counts it as unconfirmed.
        await new Promise(() => {});
      };
    }
    await anna.type("A");
    // The network may go only after the server has the A, or the test would not cover an edit that
    // is sent twice.
    await stored.promise;
    await switchNetwork(false, anna);
    await anna.type("BC");
    await boris.type("x");
    await kill(anna);
    // The page that opens next needs real answers. A repeated A would show as a second letter
    // here.
    Object.assign(answers, original);
    const again = await open();
    for (const window of [again, boris]) await expect.poll(() => textOf(window)).toBe("xoneABC two¶");
  });
});
