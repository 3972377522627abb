// @vitest-environment happy-dom
import { toastStore } from "@zorvy/design-system/core";
import { searchBarStore } from "@zorvy/editor-shared";
import { afterEach, expect, test, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { PlainText } from "../positions/PlainText.ts";
import { endOf, paragraphOf } from "../positions/positions.ts";
import { openEditor } from "../testing/index.ts";
import { sketchedTable } from "../testing/sketchedTables.ts";
import { equation, link, p, run, table } from "../testing/xml.ts";
import { insertParagraphMark } from "../typing/insertParagraphMark.ts";
import { typeText } from "../typing/typeText.ts";
import { SearchScenario, searchStore } from "./SearchStore.ts";

/**
 * Run properties in WordprocessingML, passed to `run`. The language matters for case: in Turkish,
 * "i" pairs with "İ" and "ı" with "I".
 */
const [BOLD, HIDDEN, TURKISH] = ["<w:b/>", "<w:vanish/>", '<w:lang w:val="tr-TR"/>'];
const deleted = (text: string) => `<w:del w:id="1" w:author="A"><w:r><w:delText>${text}</w:delText></w:r></w:del>`;

/**
 * The bar has to be open before the search starts, because the store drops its results while it is
 * closed. A search may go on in later timer slices, so the helper waits until no scenario is left.
 */
async function search(body: string, text: string, parts?: Parameters<typeof openEditor>[1]) {
  const editor = await openEditor(body, parts);
  searchBarStore.open();
  searchStore.search(text, false);
  await vi.waitFor(() => expect(searchStore.searchScenario).toBeUndefined());
  return editor;
}

/**
 * Cuts the matches out of the source text, so that the expected values show their original
 * spelling and a shifted offset would be noticed.
 */
const found = () => searchStore.searchResultList.map(({ source, start, end }) => source.text.slice(start, end));

// The store is shared by the tests. Closing the bar ends the search and empties the results, and
// restoring the mocks brings back the real clock.
afterEach(() => {
  searchBarStore.close();
  vi.restoreAllMocks();
});

// In "aaaaa", matches begin at 0 and 2, and the last letter is too short for a third. "İ" becomes
// two code units in lowercase, so offsets counted in a lowercased text would be wrong after "İİ".
// In a Turkish paragraph "İş" doesn't match the beginning of "Işık", while in the other one it
// matches both "İş" and "IŞ".
test.each([
  ["matches without overlaps", p("aaaaa"), "aa", ["aa", "aa"]],
  ["a single character", p("aba") + p("") + table(["A"]) + p("a"), "a", ["a", "a", "A", "a"]],
  ["a letter that is longer in lowercase", p("İİ Слово istanbul İSTANBUL"), "istanbul", ["istanbul", "İSTANBUL"]],
  ["each letter of a Turkish text", p(run("iş İŞ Işık", TURKISH)) + p("İş IŞ"), "İş", ["iş", "İŞ", "İş", "IŞ"]],
  [
    "an uppercase letter without a dot in either language",
    p(run("ısı isi", TURKISH)) + p("ısı isi"),
    "ISI",
    ["ısı", "isi"],
  ],
  ["a non-breaking space", p("ст.\u00a05"), "ст. 5", ["ст.\u00a05"]],
  ["a soft hyphen", p(`${run("до")}<w:r><w:softHyphen/></w:r>${run("говор")}`), "договор", ["договор"]],
  ["text around hidden and deleted text", p(run("a") + run("ab", HIDDEN) + deleted("ab") + run("b")), "ab", ["ab"]],
  [
    "a cell merged with one of another size, but no covered cell",
    sketchedTable("a < b / ^ c ^").replaceAll(p(""), p("x")),
    "x",
    ["x"],
  ],
  ["no match across an equation or a paragraph mark", p(run("a") + equation + run("ba")) + p("b"), "ab", []],
])("the search finds %s", async (_, body, text, expected) => {
  await search(body, text);
  expect(found()).toEqual(expected);
});

test("previous and next start at the caret and continue in a circle, and the results depend on case and are updated after edits", async () => {
  const editor = await search(p("one Two") + p("two three two"), "two");
  // `go` completes a pending search synchronously, so the text with its selection in brackets can
  // be read without waiting.
  const go = (direction: "next" | "prev") => {
    searchStore.go(direction);
    return editor.text;
  };
  expect(editor.text).toBe("one [Two]¶two three two¶");
  // With three results, "prev" from index 0 gives (-1 + 3) % 3 = 2, and "next" from there gives 3
  // % 3 = 0.
  expect([go("prev"), go("next")]).toEqual(["one Two¶two three [two]¶", "one [Two]¶two three two¶"]);
  editor.select("th|ree");
  // The caret is in no result, so nothing is current. Two results begin before it, and "prev"
  // takes the second of them, index 1.
  expect([searchStore.selectedIndex, go("prev")]).toEqual([-1, "one Two¶[two] three two¶"]);
  // A result that begins exactly at the caret counts as the next one.
  editor.select("three |two");
  expect(go("next")).toBe("one Two¶two three [two]¶");
  // All three results begin before a caret inside the last one, so the closest index is 3, which
  // wraps to 0.
  editor.select("three t|wo");
  expect(go("next")).toBe("one [Two]¶two three two¶");

  searchStore.search("two", true);
  editor.select("one|");
  typeText(" two");
  // After typing, the list waits for a pause, but the controller already gives the matches of a
  // single paragraph, which the highlights use.
  expect(searchStore.searchController.resultsIn(PlainText.of(paragraphOf(editorSelection.caret!)))).toHaveLength(1);
  await vi.waitFor(() => expect(found()).toHaveLength(3));
  expect(editor.text).toBe("one two| Two¶two three two¶");
  commandManager.undo();
  expect(found()).toHaveLength(2);
});

test("a long search runs in slices, and a new search text stops it", async () => {
  // An empty search text starts no search. This only opens the document and the bar before the
  // clock is replaced.
  await search(p("ab ".repeat(1000)), "");
  let now = 0;
  // Each reading of the clock advances it by 40 ms, more than the 35 ms of a slice, so the search
  // is suspended at its first time check, on the 200th call of `keepSearching`.
  vi.spyOn(performance, "now").mockImplementation(() => (now += 40));
  const counts: number[] = [];
  const stop = searchStore.onSearch((event) => event.type === "complete" && counts.push(event.count));
  searchStore.search("a");
  // The suspended search has published its partial results, but hasn't reported completion.
  expect(found().length).toBeGreaterThan(0);
  expect(counts).toEqual([]);
  searchStore.search(" ab");
  // The first "ab" has no space before it, so 999 of the 1000 match. A single count also shows
  // that the stopped search for "a" never completed.
  await vi.waitFor(() => expect(counts).toEqual([999]));
  stop();
});

// Closing the bar finishes the search at once, and an edit restarts it as a manual one, so both
// select the first "abc". Moving the caret turns it into a search after an edit, which leaves the
// selection alone.
test.each<[string, () => void, string]>([
  ["the user closes the bar", () => searchBarStore.close(), "ab¶-¶[abc] abc¶"],
  ["another user has edited the text", () => searchStore.executeSearch(SearchScenario.AfterEdit), "ab¶-¶[abc] abc¶"],
  ["the user has moved the caret", () => editorSelection.setCaret(endOf(fileStore.document!)), "ab¶-¶abc abc|¶"],
])("an unfinished search selects its match or leaves the selection unchanged when %s", async (_, act, expected) => {
  // The dashes keep the search from reaching "abc" in its first slice: even with jumps of four
  // characters they take 250 steps, more than the 200 between time checks.
  const editor = await search(p("ab") + p("-".repeat(1000)) + p("abc abc"), "ab");
  let now = 0;
  vi.spyOn(performance, "now").mockImplementation(() => (now += 40));
  searchStore.search("abc");
  expect(editor.text).toMatch(/^\[ab\]/);
  act();
  await vi.waitFor(() => expect(searchStore.searchScenario).toBeUndefined());
  expect(editor.text.replace(/-+/, "-")).toBe(expected);
});

// The replacement takes the formatting of the run where the match begins, and runs that become
// empty disappear. Hidden and deleted text inside the match stays, after the new word.
test.each([
  [
    "three runs",
    p(run("x до", BOLD) + run("го") + run("вор y", "<w:i/>")),
    p(run("x акт", BOLD) + run(" y", "<w:i/>")),
  ],
  ["a link", p(link("договор")), p(link("акт"))],
  [
    "hidden and deleted text, which are kept",
    p(run("до") + run("тайна", HIDDEN) + run("го") + deleted("нет") + run("вор")),
    p(run("акт") + run("тайна", HIDDEN) + deleted("нет")),
  ],
])("a word can be replaced in %s", async (_, body, expected) => {
  // The expected body is also opened and saved by the editor, so that both sides are compared in
  // the same saved form.
  const { savedBody } = await openEditor(expected);
  const editor = await search(body, "договор");
  searchStore.replaceText = "акт";
  editor.run(() => searchStore.replace());
  expect(editor.savedBody).toBe(savedBody);
});

test("a lowercase replacement gets the case of each match, unless the search is case-sensitive", async () => {
  const editor = await search(p("ГОРОДСКОГО ПОСЕЛЕНИЯ, Поселения, поселения"), "поселения");
  // Reads the result before undoing it, so that each call starts from the original text.
  const replaceBy = (text: string) => {
    searchStore.replaceText = text;
    searchStore.replaceAll();
    const { plainText } = editor;
    commandManager.undo();
    return plainText;
  };
  // Capitalizing skips the opening quotation mark and changes the first letter after it.
  expect(replaceBy("«округа» № 1")).toBe("ГОРОДСКОГО «ОКРУГА» № 1, «Округа» № 1, «округа» № 1¶");
  // A replacement that contains a capital is inserted as typed, whatever the case of the match.
  expect(replaceBy("МО")).toBe("ГОРОДСКОГО МО, МО, МО¶");
  searchStore.search("ПОСЕЛЕНИЯ", true);
  await vi.waitFor(() => expect(searchStore.searchScenario).toBeUndefined());
  expect(replaceBy("округа")).toBe("ГОРОДСКОГО округа, Поселения, поселения¶");
});

test("replacing doesn't search the replacements, and replacing all is one undo step", async () => {
  const editor = await search(p("a banana") + table(["a"]) + p(), "a");
  searchStore.replaceText = "aa";
  searchStore.replace();
  // The search continues from the caret after the inserted "aa", so its second letter isn't taken
  // as the next match.
  expect(editor.text).toBe("aa b[a]nana¶a¶¶");
  editor.run(() => searchStore.replaceAll());
  // The six matches from before the command are each doubled once: two in "aa", three in "banana"
  // and one in the table.
  expect(editor.plainText).toBe("aaaa baanaanaa¶aa¶¶");
  searchStore.replaceText = "";
  editor.run(() => searchStore.replaceAll());
  expect([editor.plainText, found()]).toEqual([" bnn¶¶¶", []]);
});

test("a match in a note is found but not replaced, and the user is notified", async () => {
  const footnotes = `<w:footnotes><w:footnote w:id="1">${p("cat in a note")}</w:footnote></w:footnotes>`;
  const body = p(`${run("cat")}<w:r><w:footnoteReference w:id="1"/></w:r>`) + p("cat");
  const editor = await search(body, "cat", { footnotes });
  searchStore.replaceText = "dog";
  searchStore.go("next");
  // The current result is in the note, so nothing is replaced and the next result is selected.
  searchStore.replace();
  expect(editor.text).toBe("cat◻¶[cat]¶");
  searchStore.replaceAll();
  expect([editor.plainText, found()]).toEqual(["dog◻¶dog¶", ["cat"]]);
  editor.select("dog|◻");
  insertParagraphMark();
  searchStore.go("next");
  // A match in a note only gets a caret beside its reference, which the new paragraph mark has
  // moved to the second paragraph.
  expect(editor.text).toBe("dog¶◻|¶dog¶");
  // The last message comes from `replaceAll`: three results minus two replacements leave one.
  expect(toastStore.toasts.at(-1)).toMatchObject({ feedback: "warning", children: expect.stringContaining("1") });
});
