/*
 * Runs shared editing from end to end, with a separate window for each user on one test site. The
 * whole set of tests runs once for each kind of editing, with its own file and with two windows,
 * Anna's and Boris's, that stay open throughout; a third user joins late where a freshly loaded
 * document is to be compared. Edits take time to reach the other window, so expectations about it
 * are mostly polled. The first test relies on the text that the file was shared with, while the
 * others replace it through begin.
 */
import { join } from "node:path";
import { app } from "@zorvy/desktop-shell";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { DrivenDocument, drawPicture, makeDocument, writeToClipboard } from "@zorvy/main/testing";
import { sleep } from "@zorvy/utils";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { TestSite } from "../testing/index.ts";

const ANNA = { id: 1, name: "Анна", canEdit: true };
const BORIS = { id: 2, name: "Борис", canEdit: true };
const VERA = { id: 3, name: "Вера", canEdit: true };

/** The text without the marks for the user's own selection. */
const textOf = async (window: DrivenDocument) => (await window.text()).replace(/[|[\]]/g, "");

/**
 * Returns the distinct states of the document in the given windows: a single one when all edits have been exchanged.
 */
const statesOf = async (...windows: DrivenDocument[]) => [
  ...new Set(await Promise.all(windows.map(async (window) => JSON.stringify(await window.state())))),
];

// Skipped as a whole where findWindowProblem reports something, since each test needs real
// windows.
describe.skipIf(findWindowProblem())("a text document that several users edit", () => {
  let site: TestSite;

  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());

  describe.each(["crdt", "legacy"] as const)("with %s editing", (editing) => {
    let anna: DrivenDocument;
    let boris: DrivenDocument;
    let open: (user: typeof ANNA) => Promise<DrivenDocument>;

    beforeAll(async () => {
      const file = await site.share(`${editing}.docx`, makeDocument(["Стороны", "Срок", "Цена"]), { editing });
      // Set here because the file exists only once the site has shared it. Tests use it to let a
      // further user join the same document.
      open = async (user) => DrivenDocument.of(await site.open(file, user));
      [anna, boris] = await Promise.all([open(ANNA), open(BORIS)]);
    });
    afterAll(() => Promise.all([anna.close(), boris.close()]));

    /** Replaces all text with these paragraphs, and waits until both users see them. */
    const begin = async (...lines: string[]) => {
      // Pasting over everything turns each line into a paragraph, so the lines "Стороны" and
      // "Срок" are awaited as "Стороны¶Срок¶". Waiting for Boris as well keeps his next edit from
      // landing in the text of the previous test.
      await writeToClipboard("text/plain", lines.join("\n"));
      await anna.press("Mod+KeyA", "Mod+KeyV");
      for (const window of [anna, boris]) await expect.poll(() => textOf(window)).toBe(`${lines.join("¶")}¶`);
    };

    test("is the same for all of them in the end", async () => {
      // Both users type in the same paragraph.
      await anna.clickAt("|Стороны");
      await boris.clickAt("Стороны|");
      // Typed at the same time at both ends of one paragraph, so neither user's words may displace
      // or split the other's.
      await Promise.all([anna.type("Обе "), boris.type(" договора")]);
      for (const window of [anna, boris])
        await expect.poll(() => textOf(window)).toBe("Обе Стороны договора¶Срок¶Цена¶");

      // Anna's caret still stands after "Обе ", so End first takes it past the words that Boris
      // has added.
      await anna.press("End", "Enter");
      await anna.type("и третьи лица");
      await boris.select("[Срок]");
      await boris.press("Mod+KeyB");

      await anna.choose("insert", "insertTable");
      await anna.click('.zrv-size-grid [data-size="2x2"]');
      await anna.type("Аренда\t120");
      await boris.select("[Цена]");
      await boris.press("Mod+Alt+KeyM");
      await boris.find("[data-card=draft] textarea:focus");
      await boris.type("Какая?");
      await boris.press("Mod+Enter");

      const picture = join(app.path("userData"), "flag.png");
      await drawPicture(anna, picture);
      // Not with a click, which would miss if the other user's comment arrived just before it.
      await anna.select("Срок|");
      await anna.pickFiles(() => anna.choose("insert", "insertPicture", "insertPictureFromFile"), picture);
      await expect.poll(() => textOf(boris)).toContain("Срок◻");

      // Undo reverts the user's own last edit, not the latest edit of all.
      await boris.clickAt("Цена|");
      await boris.type("?");
      await expect.poll(() => textOf(anna)).toContain("Цена?");
      await anna.clickAt("|Срок");
      await anna.type("Общий ");
      // Anna's words must have reached Boris before he undoes. Only then does the undo show that
      // it skips her later edit and removes his own "?".
      await expect.poll(() => textOf(boris)).toContain("Общий Срок◻");
      await boris.press("Mod+KeyZ");
      await expect.poll(() => textOf(anna)).toMatch(/Общий Срок◻¶Цена¶/);
      // Equal text isn't enough here: the state is compared as well, and one distinct value means
      // that the windows agree.
      await expect.poll(() => statesOf(anna, boris)).toHaveLength(1);

      // Vera has seen none of the edits happen, so her window shows whether the document loads as
      // the others have it.
      const vera = await open(VERA);
      expect(await textOf(vera)).toContain("Обе Стороны договора¶и третьи лица¶");
      await expect.poll(() => statesOf(anna, vera)).toHaveLength(1);
      await vera.close();
    });

    test("keeps its last paragraph when two users delete text around it", async () => {
      await begin("Стороны", "Срок");
      await anna.select("[Стороны¶]Срок");
      await boris.clickAt("|Срок");
      // Both deletions include the same paragraph mark: Anna removes "Стороны¶", Boris the mark
      // before "Срок". It may go only once, or "Срок" would lose its own mark, too. Likewise, the
      // two undos below must bring it back once, not twice.
      await Promise.all([anna.press("Delete"), boris.press("Backspace")]);
      for (const window of [anna, boris]) await expect.poll(() => textOf(window)).toBe("Срок¶");
      await Promise.all([anna.press("Mod+KeyZ"), boris.press("Mod+KeyZ")]);
      for (const window of [anna, boris]) await expect.poll(() => textOf(window)).toBe("Стороны¶Срок¶");

      const vera = await open(VERA);
      await expect.poll(() => statesOf(anna, boris, vera)).toHaveLength(1);
      expect(await textOf(vera)).toBe("Стороны¶Срок¶");
      await vera.close();
    });

    test("doesn't move on the screen while other users edit elsewhere", async () => {
      await begin(...Array.from({ length: 200 }, (_, index) => `Пункт ${index + 1}.`));
      const scrolled = () => anna.evaluate<number>(`document.querySelector("article").scrollTop`);

      await anna.clickAt("Пункт 3|.");
      await anna.evaluate(`document.querySelector("article").scrollTop = 3000`);
      // Replaces parts of two paragraphs with two others, far above what Anna sees. The number of
      // lines stays the same, so her scroll position must stay at exactly 3000.
      await boris.select("[Пункт 2.¶Пункт] 3.");
      await boris.type("Раздел\nНомер");
      await expect.poll(() => textOf(anna)).toContain("Раздел¶Номер 3.");
      expect(await scrolled()).toBe(3000);

      // Visible text doesn't move when text is inserted or deleted above it. The reference is the line with the caret
      // or, if that isn't visible, the first visible line.
      const placeOf = async (line: string) => (await anna.pointAt(line)).y;
      await anna.pointAt("Пункт 1[2]0.");
      await anna.evaluate(`document.querySelector("article").scrollTop += innerHeight / 2 - 200`);
      // In the first round Anna's caret is far up in "Пункт 3", so the first visible line is the
      // reference. The click at the end of the round puts the caret into "Пункт 125", which makes
      // that line the reference in the second.
      for (const line of ["Пункт 1[2]0.", "Пункт 1[2]5."]) {
        const before = await placeOf(line);
        const top = await scrolled();
        await boris.clickAt("|Пункт 5.");
        await boris.type("Ещё\n\n\n\n");
        // The growing scroll position shows that the new lines have arrived and been made up for.
        // Without this wait, the line would be found in its old place simply because nothing had
        // happened yet.
        await expect.poll(scrolled).toBeGreaterThan(top + 60);
        expect(Math.abs((await placeOf(line)) - before)).toBeLessThan(2);
        await anna.clickAt("Пункт 1|25.");
      }
      // The first visible lines may be deleted as well.
      await anna.clickAt("Пункт 3|0.");
      const before = await placeOf("Пункт 1[5]0.");
      // Covers the paragraphs 100 to 144, so that "Пункт 150", whose place is measured, survives.
      const lines = Array.from({ length: 45 }, (_, index) => `Пункт ${100 + index}.¶`).join("");
      await boris.select(`[${lines}]`);
      await boris.press("Delete");
      await expect.poll(() => textOf(anna)).not.toContain("Пункт 140.");
      await expect.poll(async () => Math.abs((await placeOf("Пункт 1[5]0.")) - before)).toBeLessThan(2);
      // At the end of the document, the number of pages changes as well.
      await anna.clickAt("Пункт 200|.");
      const last = await placeOf("Пункт [2]00.");
      const end = await scrolled();
      await boris.clickAt("|Пункт 5.");
      await boris.press("Mod+Enter");
      await expect.poll(scrolled).toBeGreaterThan(end + 60);
      expect(Math.abs((await placeOf("Пункт [2]00.")) - last)).toBeLessThan(2);
      await boris.press("Mod+KeyZ");
      // The undo takes the page break out again, so the scroll position must return to the very
      // same value, not just near it.
      await expect.poll(scrolled).toBe(end);
      expect(Math.abs((await placeOf("Пункт [2]00.")) - last)).toBeLessThan(2);
      // The same holds when the user replaces text in the whole document.
      await anna.press("Mod+KeyH");
      // The tab leads from the search field to the field for the replacement.
      await anna.type("Пункт 5\t");
      // Makes 216 characters out of 24, so that the replaced paragraphs grow by lines. The search
      // text occurs in "Пункт 5" and in 50 to 59, which all lie above the measured "Пункт 90".
      await anna.type("Пункт о сроках поставки ".repeat(9));
      const [seen, top] = [await placeOf("Пункт [9]0."), await scrolled()];
      await anna.click("[data-testid=replace-all]");
      await expect.poll(scrolled).toBeGreaterThan(top + 60);
      await expect.poll(async () => Math.abs((await placeOf("Пункт [9]0.")) - seen)).toBeLessThan(2);
      await anna.press("Escape");
      await anna.select("Номер 3|.");
      await anna.type("!");
      expect(await anna.text()).toContain("Номер 3!|.");
      await expect.poll(() => textOf(boris)).toContain("Номер 3!.");
    });

    test("keeps the focus in a reply while another user resolves the revision or deletes the comment that it belongs to", async () => {
      await begin("Стороны", "Срок поставки");
      await boris.select("[Срок]");
      await boris.press("Mod+Alt+KeyM");
      await boris.find("[data-card=draft] textarea:focus");
      await boris.type("Какой?");
      await boris.press("Mod+Enter");
      await anna.choose("review", "showReviewPanel");
      await anna.press("Mod+Shift+KeyE");
      await anna.clickAt("Стороны|");
      await anna.type(" договора");
      // Pressed before and after typing, so that only " договора" becomes a tracked change with a
      // card of its own.
      await anna.press("Mod+Shift+KeyE");
      const deleteComment = async () => {
        await boris.click("[data-card=thread] [data-testid=comment-menu]");
        await boris.click("[data-testid=comment-delete]");
      };
      // Each case names the card, where to click in the text, what Anna has begun to write, and
      // how Boris makes the card go away. The second case begins with nothing, since an empty
      // reply must keep the focus, too.
      for (const [card, place, begun, settle] of [
        ["change", "догов|ора", "Согласы", () => boris.click("[data-card=change] [data-action=acceptCard]")],
        ["thread", "Ср|ок", "", deleteComment],
      ] as const) {
        await anna.clickAt(place);
        await anna.click(`[data-card=${card}] [data-purpose=answer] textarea`);
        if (begun) await anna.type(begun);
        // Puts the caret before the last letter: "Соглас|ы". If the field is replaced without
        // losing the caret, the "н" typed afterwards gives "Согласны"; with the caret at the end
        // it would give "Согласын".
        await anna.press("ArrowLeft");
        await boris.find(`[data-card=${card}]`);
        await settle();
        // The card that the reply belonged to is gone, so the reply must live on in a draft that
        // has the focus.
        await anna.find("[data-card=draft] textarea:focus");
        await anna.type(begun ? "н" : "Согласны");
        expect(await anna.evaluate("document.activeElement.value")).toBe("Согласны");
        await anna.click("[data-card=draft] [data-testid=comment-cancel]");
      }
      expect(await textOf(anna)).toBe("Стороны договора¶Срок поставки¶");
    });

    test("keeps a comment or link that is being written if another user deletes its text, and reattaches it if the text comes back", async () => {
      await begin("Стороны", "Срок поставки", "Цена");
      const deleteAndWait = async () => {
        await boris.select("[Срок поставки¶]Цена");
        await boris.press("Delete");
        await expect.poll(() => textOf(anna)).toBe("Стороны¶Цена¶");
      };
      const undo = async () => {
        await boris.press("Mod+KeyZ");
        await expect.poll(() => textOf(anna)).toBe("Стороны¶Срок поставки¶Цена¶");
      };
      const begun = "[data-card=draft] textarea:focus";
      await anna.select("[Срок]");
      await anna.press("Mod+Alt+KeyM");
      await anna.find(begun);
      await anna.type("Как");
      await deleteAndWait();
      await anna.find("[data-card=draft] .zrv-review-note");
      await anna.type("ой?");
      // Sent while its text is deleted, the comment must stay a draft. Only the same keys after
      // the undo create the thread, attached to "Срок" again.
      await anna.press("Mod+Enter");
      await undo();
      await anna.press("Mod+Enter");
      await expect.poll(() => anna.textOf("[data-card=thread] blockquote")).toBe("Срок");
      // Deleting the text would also delete a comment that Boris has already received.
      await expect.poll(() => statesOf(anna, boris)).toHaveLength(1);
      await anna.click("[data-card=thread] [data-purpose=answer] textarea");
      await anna.type("Го");
      await deleteAndWait();
      await anna.find(begun);
      // The reply is written in three stages: "Го" in the thread, "д" in the draft that replaces
      // it, and the sending from the thread again. "Год" at the end shows that nothing was lost on
      // either change.
      await anna.type("д");
      await undo();
      await anna.find("[data-card=thread] [data-purpose=answer] textarea:focus");
      await anna.press("Mod+Enter");
      await expect.poll(() => anna.textOf("[data-card=thread] .tessel-comment:nth-of-type(2)")).toContain("Год");

      await anna.select("Срок [поставки]");
      await anna.press("Mod+KeyK");
      await anna.find("[data-testid=link-address]:focus, [data-testid=link-address] :focus");
      await anna.type("example.com");
      await deleteAndWait();
      // The link can't be applied while its words are gone, so the user gets a message. The
      // address must survive, because the second Enter after the undo has to apply it without
      // further typing.
      await anna.press("Enter");
      await expect.poll(() => anna.textOf("[data-testid=toast]")).toContain("удалил другой");
      await undo();
      await anna.press("Enter");
      await anna.clickAt("пост|авки");
      await anna.find("[data-testid=link-popup]");
      expect(await textOf(anna)).toBe("Стороны¶Срок поставки¶Цена¶");
    });

    test("lets a user drag words out of a paragraph in which another user is typing", async () => {
      await begin("Стороны", "Срок аренды", "Цена");
      await boris.clickAt("аренды|");
      await anna.select("[Срок] аренды");
      await anna.drag(await anna.pointAt("Ср|ок"), await anna.pointAt("|Стороны"), {
        // Runs while the mouse button is still down. The pause gives Boris's words time to reach
        // Anna's window in the middle of her drag.
        beforeRelease: async () => {
          await boris.type(" склада");
          await sleep(1000);
        },
      });
      for (const window of [anna, boris])
        await expect.poll(() => textOf(window)).toBe("Срок Стороны¶аренды склада¶Цена¶");
    });

    test("shows the edits of other users while a menu or the rest of the toolbar is open", async () => {
      await begin("Стороны", "Срок");
      // Makes the window narrow, so that part of the toolbar moves into the menu "moreTools".
      await anna.resize(950, 700);
      await boris.clickAt("Срок|");
      // Neither letter occurs in "Стороны" or "Срок", so finding it proves that the edit has
      // arrived.
      for (const [menu, letter] of [
        ["moreTools", "а"],
        ["table", "б"],
      ]) {
        await anna.click(`[data-menu=${menu}]`);
        await anna.find(".tessel-floating");
        await boris.type(letter!);
        await expect.poll(() => textOf(anna)).toContain(letter);
        // Looked for again after the edit, because showing it must not close the menu.
        await anna.find(".tessel-floating");
        await anna.press("Escape");
      }
    });
  });
});
