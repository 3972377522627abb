/*
 * Runs two users, Anna and Boris, in real windows against one test site, and compares what each
 * sees of the other. The tests cover names and carets in a text document, the room for menus in a
 * narrow window, and selected cells in a workbook. Because changes travel through the server, most
 * checks poll until the other window has caught up. A `|` in a text marks the position of the
 * caret.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { type Box, DrivenDocument, type DrivenWindow, DrivenWorkbook, makeDocument } from "@zorvy/main/testing";
import { workbookFile } from "@zorvy/workbook/testing";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { switchNetwork, TestSite } from "../testing/index.ts";

const ANNA = { id: 1, name: "Анна", canEdit: true };
const BORIS = { id: 2, name: "Борис", canEdit: true };

/** Returns the names of the other users in the header. */
const peopleIn = (window: DrivenWindow) =>
  window.evaluate(`[...document.querySelectorAll("[data-testid=people] [aria-label]")].map((sign) => sign.ariaLabel)`);

/**
 * Returns the distance of the other user's caret to the right of a position in the text, in steps of three pixels.
 * Returns `undefined` if the caret isn't drawn in that line.
 */
async function caretFrom(place: string, window: DrivenDocument): Promise<number | undefined> {
  // Takes the first path in the layer, which is enough with one other user whose selection is a
  // mere caret.
  const shown = `document.querySelector("[data-layer=collaborators] path")?.getBoundingClientRect().toJSON()`;
  const caret = await window.evaluate<Box | undefined>(shown);
  const { x, y } = await window.pointAt(place);
  // Rounding tolerates small differences: a caret 1 pixel to the right gives 0, one 2 pixels to
  // the right gives 1.
  return caret && y > caret.y && y < caret.y + caret.height ? Math.round((caret.x - x) / 3) : undefined;
}

/**
 * Waits until hovering the lower right corner of `cell` shows the other user's name, and hovering an empty cell
 * doesn't.
 */
async function expectFrame(name: string, cell: string, window: DrivenWorkbook): Promise<void> {
  const label = () => window.textOf(".zrv-collaborator");
  // Moves away first, so that a name still shown from an earlier hover can't satisfy the last
  // check.
  await window.hover(await window.centerOf("H9"));
  await expect.poll(label).toBeUndefined();
  const { x, y } = await window.cornerOf(cell);
  await window.hover({ x: x - 2, y: y - 2 });
  await expect.poll(label).toBe(name);
}

describe.skipIf(findWindowProblem())("the users of a document", () => {
  let site: TestSite;

  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());
  afterEach(() => site.closeWindows());

  test.each(["crdt", "legacy"] as const)(
    "see each other's names and carets, and don't see a user who is offline (%s)",
    async (editing) => {
      const text = makeDocument(["Стороны договорились о цене", "и о сроках"]);
      const file = await site.share(`${editing}.docx`, text, { editing });
      const anna = await DrivenDocument.of(await site.open(file, ANNA));
      const boris = await DrivenDocument.of(await site.open(file, BORIS));
      await expect.poll(() => peopleIn(anna)).toEqual(["Борис"]);
      await expect.poll(() => peopleIn(boris)).toEqual(["Анна"]);
      await anna.select("о це|не");
      await boris.select("Стороны| ");
      await expect.poll(() => caretFrom("о це|не", boris)).toBe(0);
      await expect.poll(() => caretFrom("Стороны| ", anna)).toBe(0);
      await anna.hover(await anna.pointAt("Стороны| "));
      await expect.poll(() => anna.textOf(".zrv-caret-name")).toBe("Борис");

      await boris.type(" договора");
      await expect.poll(() => caretFrom("договора| ", anna)).toBe(0);
      // Boris typed before Anna's caret in the same paragraph, so it has to move along with the
      // text in both windows.
      expect(await anna.text()).toContain("о це|не");
      expect(await caretFrom("о це|не", boris)).toBe(0);
      // Waits until this edit is saved, which leaves just the next one to be made offline.
      await boris.find("[data-testid=save-state][data-state=success]");

      await switchNetwork(false, boris);
      // Anna's list loses Boris, and his own list is emptied because he can't reach the server.
      for (const window of [anna, boris]) await expect.poll(() => peopleIn(window)).toEqual([]);
      await boris.type(" и");
      await boris.find("[data-testid=save-state][data-state=offline]");
      await expect.poll(() => caretFrom("договора| ", anna)).toBeUndefined();
      await switchNetwork(true, boris);
      await boris.find("[data-testid=save-state][data-state^=success]");
      // Anna's text lacks these words until the offline edit arrives. A failed search counts as
      // `undefined` until then.
      await expect.poll(() => caretFrom("договора и| ", anna).catch(() => undefined)).toBe(0);
      // Anna hasn't moved her caret in the meantime, but Boris has to see it again.
      await expect.poll(() => caretFrom("о це|не", boris)).toBe(0);

      await boris.close();
      await expect.poll(() => peopleIn(anna)).toEqual([]);
      await expect.poll(() => caretFrom("договора и| ", anna)).toBeUndefined();
    },
  );

  test("keep an open menu when another user leaves, and then get the menus that fit into the free space", async () => {
    const file = await site.share("узко.docx", makeDocument(["Цена"]), { editing: "crdt" });
    const anna = await DrivenDocument.of(await site.open(file, ANNA, { width: 780 }));
    const boris = await site.open(file, BORIS);
    await expect.poll(() => peopleIn(anna)).toEqual(["Борис"]);
    await anna.choose("more", "table");
    await anna.find("[data-action=deleteRows]");
    await boris.close();
    await expect.poll(() => peopleIn(anna)).toEqual([]);
    // Checked without waiting: the menu must still be open once the list is empty.
    expect(await anna.evaluate(`!!document.querySelector("[role=menu] [data-action=deleteRows]")`)).toBe(true);
    await anna.press("Escape", "Escape");
    // With Boris gone from the header, the table menu has moved from "more" into the menu bar
    // itself.
    await anna.find("[role=menubar] > [data-menu=table]");
  });

  test("see each other's selected cells, which move with their rows", async () => {
    const file = await site.share("бюджет.xlsx", await workbookFile({ sheets: { A: "<sheetData/>" } }));
    const anna = await DrivenWorkbook.of(await site.open(file, ANNA));
    const boris = await DrivenWorkbook.of(await site.open(file, BORIS));
    await boris.drag(await boris.centerOf("B3"), await boris.centerOf("C5"));
    await expectFrame("Борис", "C5", anna);
    await anna.click(await anna.centerOf("A2"));
    // A new row above row 2 pushes rows 3 to 5 down by one, so the corner of the frame goes from
    // C5 to C6 without a new selection by Boris.
    await anna.choose("insert", "AddRowsUp");
    await expectFrame("Борис", "C6", anna);
    await expectFrame("Анна", "A2", boris);
    await boris.close();
    await expect.poll(() => peopleIn(anna)).toEqual([]);
  });
});
