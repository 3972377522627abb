/*
 * Drives document windows through search, replacement and spelling. The helpers build documents
 * from raw WordprocessingML, `write` puts one in a new file and `open` opens a path, so a test can
 * open the same file twice. Marks are counted from the drawn layers, because they aren't part of
 * the text. Most checks wait for the window to reach a state, as searching and spelling finish
 * some time after the key press. In the expected texts, | is the caret and square brackets enclose
 * the selection.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { DrivenApplication, DrivenDocument, packBody } from "./testing/index.ts";

const run = (text: string, properties = "") =>
  `<w:r><w:rPr>${properties}</w:rPr><w:t xml:space="preserve">${text}</w:t></w:r>`;
const p = (...runs: string[]) => `<w:p>${runs.join("")}</w:p>`;
/**
 * The box is VML with a fixed size. One test replaces the literal "height:40pt" to make it taller,
 * so the two must match.
 */
const textBox = (content: string) =>
  `<w:r><w:pict><v:shape xmlns:v="urn:schemas-microsoft-com:vml" type="#_x0000_t202" style="width:150pt;height:40pt"><v:textbox><w:txbxContent>${content}</w:txbxContent></v:textbox></v:shape></w:pict></w:r>`;
const SAVE_STATE = `document.querySelector('[data-testid="save-state"]')?.dataset.state`;
const testId = (id: string) => `[data-testid="${id}"]`;

/** Returns the number of separate marks in a layer. */
const marksIn = (layer: string) =>
  `[...document.querySelectorAll('[data-layer="${layer}"] path')].flatMap((path) => path.getAttribute("d").match(/M/g)).length`;

describe.skipIf(findWindowProblem())("search and spelling in a window", () => {
  let application: DrivenApplication;
  let files = 0;

  // Takes a path instead of bytes, so that what was saved can be opened again.
  async function open(path: string) {
    const window = await DrivenDocument.of(unwrap(await application.open(path), (reason) => new Error(reason)));
    onTestFinished(() => window.close());
    return window;
  }

  // The counter gives each call a new file. The other parts, such as footnotes or a header, are
  // optional.
  function write(body: string, others?: Record<string, string>): string {
    const path = join(application.folder, `${++files}.docx`);
    writeFileSync(path, packBody(body, others));
    return path;
  }

  beforeAll(async () => {
    application = await DrivenApplication.start();
  });

  test("a word with three formats is found and replaced, the search continues at the start, and one undo restores all replacements", async () => {
    // The first "договор" is split over three runs, "до", "го" and "вор", so the search must join
    // text across formats.
    const window = await open(
      write(p(run("Этот до", "<w:b/>"), run("го"), run("вор и Договор", "<w:i/>")) + p(run("a banana"))),
    );
    const shows = (count: string) =>
      expect.poll(() => window.textOf(testId("search-count"))).toMatch(new RegExp(count));
    await window.press("Mod+KeyF");
    await window.type("договор");
    await shows("^1 .+ 2$");
    expect(await window.text()).toBe("Этот [договор] и Договор¶a banana¶");
    // Going back from the first match continues at the last one, and F3 then goes from the last to
    // the first.
    await window.press("Shift+Enter");
    await shows("^2 .+ 2$");
    await window.press("F3");
    await shows("^1 .+ 2$");
    // With case respected, "Договор" no longer matches and one of the two remains.
    await window.click(testId("search-form-case-sensitive-checkbox"));
    await shows("^1 .+ 1$");

    await window.choose("edit", "replace");
    // Tab leads to the replacement field only from the search field, so the focus must have
    // arrived there first.
    await window.waitFor(`document.activeElement.matches('${testId("search-text")}')`);
    await window.press("Tab");
    await window.type("акт\n");
    expect(await window.text()).toBe("Этот акт| и Договор¶a banana¶");
    // The replacement takes the format of the start of the match, which is bold, and not that of
    // its italic end.
    expect(await window.findNodes({ text: "Этот акт" })).toMatchObject([{ fontWeight: "bold" }]);

    await window.press("Mod+KeyH");
    await window.type("a");
    await window.press("Tab");
    await window.type("aa");
    await window.click(testId("replace-all"));
    // Each "a" is replaced once, and the new text isn't searched again, although it contains the
    // query.
    expect((await window.text()).replace(/[[\]|]/g, "")).toBe("Этот акт и Договор¶aa baanaanaa¶");
    // The four matches became "aa", so there are now eight.
    await window.waitFor(`${marksIn("search")} === 8`);
    await window.press("Mod+KeyZ");
    // One undo takes back all four replacements and selects the first match again.
    expect(await window.text()).toBe("Этот акт и Договор¶[a] banana¶");
    await window.press("Escape");
    await window.waitFor(`${marksIn("search")} === 0 && !document.querySelector("search")`);

    // Keys can be pressed faster than the renderer executes them.
    await window.select("[a] banana");
    // The keys are sent without waiting for one another, but must work in order: F3 selects the
    // first "a" in "banana", Escape returns to the text, and the arrow puts the caret after that
    // letter.
    await Promise.all([window.press("F3"), window.press("Escape"), window.press("ArrowRight")]);
    expect(await window.text()).toBe("Этот акт и Договор¶a ba|nana¶");

    await window.select("[banana]");
    // The selected word becomes the query, without any typing.
    await window.press("Mod+KeyF");
    await shows("^1 .+ 1$");
    await window.press("Escape");
    // After Escape, the match is still selected in the text, so typing replaces it.
    await window.type("kiwi");
    expect(await window.text()).toBe("Этот акт и Договор¶a kiwi|¶");

    // An additional Enter does nothing, because nothing is left to replace.
    await window.press("Mod+KeyH");
    await window.type("kiwi\tfig\t\t\n\n");
    expect((await window.text()).replace(/[[\]|]/g, "")).toBe("Этот акт и Договор¶a fig¶");
    // A single undo is enough, so the additional Enter didn't add a step of its own.
    await window.press("Mod+KeyZ");
    expect((await window.text()).replace(/[[\]|]/g, "")).toBe("Этот акт и Договор¶a kiwi¶");
  });

  test("matches in a text box, a note and a header are marked, and the next one can be on another page or in the header", async () => {
    const section = `<w:sectPr><w:headerReference xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships" w:type="default" r:id="header"/></w:sectPr>`;
    const body =
      p(run("срок"), '<w:r><w:footnoteReference w:id="1"/></w:r>', textBox(p(run("в рамке срок")))) +
      p('<w:r><w:br w:type="page"/></w:r>', run("последний срок")) +
      section;
    const footnotes = `<w:footnote w:id="1">${p(run("в сноске срок"))}</w:footnote>`;
    const window = await open(write(body, { footnotes, header: p(run("срок сверху")) }));
    await window.press("Mod+KeyH");
    await window.type("срок");
    // Four matches are in the body, the text box, the note and the second page. The header appears
    // on both pages and adds two.
    await window.waitFor(`${marksIn("search")} === 6`);
    // Typing selected the first match. Three steps go past the text box and the note to the second
    // page, whose index is 1.
    await window.press("Enter", "Enter", "Enter");
    expect(await window.selection()).toMatchObject({ pageIndex: 1, text: expect.stringContaining("последний [срок]") });
    // The header comes after the body, and the next Enter returns to the start of the body.
    await window.press("Enter");
    expect(await window.text()).toBe("[срок] сверху¶");
    await window.press("Enter");
    expect(await window.text()).toMatch(/^\[срок]◻/);
  });

  test("a match at the end of a long text box is scrolled into view", async () => {
    const lines = p(run("строка")).repeat(40) + p(run("срок"));
    // The taller box has room for its 41 lines, so its end is far below its start.
    const window = await open(write(p(textBox(lines).replace("height:40pt", "height:650pt"), run("рамка"))));
    await window.press("Mod+KeyF");
    await window.type("срок");
    const edges = (selector: string) => `document.querySelector('${selector}').getBoundingClientRect()`;
    const mark = '[data-layer="search-selected"] path';
    await window.find(mark);
    // The whole mark must be within the visible area of the document, not just exist.
    await window.waitFor(
      `${edges(mark)}.top > ${edges("article")}.top && ${edges(mark)}.bottom < ${edges("article")}.bottom`,
    );
  });

  test("misspelt words are marked and corrected, and ignored or added words stay unmarked after reopening", async () => {
    const path = write(p(run("Ещё ещё "), run("превет", "<w:b/>"), run(" and recieve, кракозябла и Зорви.")));
    let window = await open(path);
    const hasMarks = (count: number) => window.waitFor(`${marksIn("spelling")} === ${count}`);
    // Waits for a suggestion in the menu before clicking, as the menu can open before the
    // suggestions are known.
    const choose = async (word: string, action: string) => {
      await window.clickAt(word, { button: "right" });
      await window.find(`[data-action^="correctSpelling"]`);
      await window.click(`[data-action="${action}"]`);
    };
    // The four are "превет", "recieve", "кракозябла" and "Зорви". The repeated "Ещё ещё" gets no
    // mark.
    await hasMarks(4);
    // Marking words must not count as a change of the document.
    expect(await window.evaluate(SAVE_STATE)).toBe("saved");
    await choose("превет", "correctSpelling.привет");
    await hasMarks(3);
    expect(await window.findNodes({ text: "привет" })).toMatchObject([{ fontWeight: "bold" }]);
    await choose("кракозябла", "ignoreSpelling");
    await hasMarks(2);
    await choose("Зорви", "addToDictionary");
    await hasMarks(1);

    await window.select("Зорви.|");
    await window.type(" recieve");
    // A round trip to the window, so that the typed letters have arrived before the count is read
    // once, without polling.
    await window.selection();
    // The word at the caret isn't marked while it may still be unfinished. The space after it ends
    // the word and adds the second mark.
    expect(await window.evaluate(marksIn("spelling"))).toBe(1);
    await window.type(" ");
    await hasMarks(2);
    await window.press("F7");
    await window.waitFor(`document.querySelector("dialog input, [role=dialog] input")?.value === "receive"`);
    await window.press("Enter");
    // Enter accepts the suggestion for the first "recieve". The one typed at the end stays as it
    // was.
    await expect.poll(() => window.text()).toContain("receive, кракозябла и Зорви. recieve|");
    await window.press("Escape");
    await window.press("Mod+KeyS");
    await window.waitFor(`${SAVE_STATE} === "saved"`);
    await window.close();

    window = await open(path);
    // Just the last "recieve" is marked: the ignored word and the added word are still accepted
    // after reopening.
    await hasMarks(1);
    await window.choose("review", "autoSpelling");
    await hasMarks(0);
    // Turning off the automatic marks must not turn off the check on demand.
    await window.press("F7");
    await window.waitFor(`document.querySelector("[role=dialog] mark")?.textContent === "recieve"`);
    await window.click(testId("ignore"));
    await window.find(testId("spelling-done"));
    // Enter closes the message that the check is done, so that the undo reaches the document.
    await window.press("Enter", "Mod+KeyZ");
    await window.waitFor(`${SAVE_STATE} === "saved"`);
  });

  test("a page gets its marks after a jump to it", async () => {
    const newPage = "<w:r><w:br w:type='page'/></w:r>";
    const window = await open(write(p(run("превет и recieve")) + p(newPage).repeat(8) + p(run("кракозябла"))));
    // The third misspelt word is eight page breaks further down and has no mark yet.
    await window.waitFor(`${marksIn("spelling")} === 2`);
    // The browser limits the value to the largest possible one, so this jumps to the end.
    await window.evaluate(`document.querySelector("article").scrollTop = 1e6`);
    // The last page has its mark, and those of the first page are no longer drawn.
    await window.waitFor(`${marksIn("spelling")} === 1`);
  });

  test("without a dictionary, the user is informed and can keep typing", async () => {
    const window = await open(write(p()));
    // Every message to a worker now names a file that doesn't exist instead of the dictionary.
    // This must happen before the first word is typed.
    await window.evaluate(`{
      const { postMessage } = Worker.prototype;
      Worker.prototype.postMessage = function (message) {
        postMessage.call(this, JSON.parse(JSON.stringify(message).replaceAll(".dic", ".missing")));
      };
    }`);
    await window.type("превет ");
    await window.waitFor(`document.body.textContent.includes("Проверка орфографии недоступна")`);
    // The failed check must not block the text or take the focus from it.
    await window.type("мир");
    expect(await window.text()).toBe("превет мир|¶");
  });
});
