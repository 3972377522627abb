/*
 * Tests the tree's items and its store on small documents built from XML strings, without a
 * window. Some tests read the items directly, while others let a store follow the open editor,
 * search in it and then check its results, lines and selection. The editor has to be opened before
 * the store follows it, and the store is stopped after each test.
 */
import "@zorvy/mapper/testing";
import {
  deleteBackward,
  mixedDocumentBody,
  mixedDocumentParts,
  openEditor,
  typeText,
} from "@zorvy/document-editor/testing";
import { when } from "@zorvy/signals";
import { afterEach, expect, test, vi } from "vitest";
import { DocumentTreeStore } from "./DocumentTreeStore.ts";
import { TreeItem } from "./TreeItem.ts";

const p = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
const reference = (type: string, part: string) => `<w:headerReference w:type="${type}" r:id="${part}"/>`;
/**
 * Each section refers to a default and a first page header by the keys of the headers below, so
 * these keys serve as relationship ids.
 */
const sectionWith = (more: string) =>
  `<w:sectPr>${reference("default", "header")}${reference("first", "header2")}${more}</w:sectPr>`;
const headers = { header: `<w:hdr>${p("above all")}</w:hdr>`, header2: `<w:hdr>${p("above one")}</w:hdr>` };

let stop: (() => void) | undefined;
afterEach(() => stop?.());

function follow(): DocumentTreeStore {
  const tree = new DocumentTreeStore();
  stop = tree.follow();
  return tree;
}

/** Returns the texts or types of the search results. */
async function seek(tree: DocumentTreeStore, query: string): Promise<(string | undefined)[]> {
  tree.search(query);
  // The query is compared too, as the results of an earlier search may still be there and be
  // complete.
  await when(() => tree.found?.query === query && tree.found.isComplete);
  return tree.found!.items.map(({ text, typeName }) => text ?? typeName);
}

test("headers are described by the pages on which they appear", async () => {
  // The first section ends with the properties in its paragraph, the second with those at the end
  // of the body. Only the second has a title page, so the two default headers get different
  // labels.
  const body = `<w:p><w:pPr>${sectionWith("")}</w:pPr></w:p>${p("two")}${sectionWith("<w:titlePg/>")}`;
  const { document } = await openEditor(body, headers);
  const labels = () =>
    new TreeItem(document).children
      .slice(0, 2)
      .map((section) => section.children.flatMap(({ name, typeName }) => (name ? [typeName] : [])));
  expect(labels()).toEqual([
    ["header · all pages", "header · page 1"],
    ["header · pages 2+", "header · page 1"],
  ]);
  document.settings.evenAndOddHeaders = true;
  expect(labels().map(([first]) => first)).toEqual(["header · odd pages", "header · odd pages 3+"]);
});

test("the tree contains all parts of a document with unique paths, and reading it changes nothing", async () => {
  const editor = await openEditor(mixedDocumentBody, mixedDocumentParts);
  // Both snapshots are taken before the first item is read, so that a change caused by reading
  // shows up in the comparison at the end.
  const [state, saved] = [JSON.stringify(editor.state), JSON.stringify(editor.save())];
  const paths = new Set<string>();
  const types = new Set<string>();
  let count = 0;
  const look = (item: TreeItem) => {
    count++;
    paths.add(item.path);
    types.add(item.typeName);
    // JSON.stringify returns undefined for a value it can't represent, and the details view reads
    // the length of its result.
    expect(JSON.stringify(item.data)).toBeDefined();
    item.children.forEach(look);
  };
  look(new TreeItem(editor.document));
  // Two items with the same path would make the set smaller than the count.
  expect(paths.size).toBe(count);
  expect([...types]).toEqual(
    expect.arrayContaining(["TableCellNode", "Numbering", "AbstractNumbering", "CommentNode"]),
  );
  const styles = new TreeItem(editor.document).children.find(({ name }) => name === "styles")!;
  // An entry held by several collections of the styles must be listed once, so the number of
  // children equals the number of styles.
  expect(styles.children).toHaveLength(editor.document.styles.stylesList.size);
  expect([JSON.stringify(editor.state), JSON.stringify(editor.save())]).toEqual([state, saved]);
});

test("a search lists each node once, and selecting a node by its id expands its ancestors", async () => {
  await openEditor(`${p("one")}${p("Above it")}${sectionWith("")}`, headers);
  const tree = follow();
  expect(await seek(tree, "above")).toEqual(["Above it", "above all", "above one"]);
  // An empty query brings back the lines of the tree, where the first result stays selected and is
  // visible only if its ancestors are expanded.
  tree.search("");
  expect(tree.lines.map(({ text }) => text)).toContain("Above it");
  expect(tree.selected?.text).toBe("Above it");

  // This is the id of a relationship, not of a node, so it is resolved through the document's
  // relationships to the header's content.
  tree.navigateTo("header");
  expect(tree.selected?.typeName).toBe("header · all pages");
  expect(tree.hasNode("header3")).toBe(false);
});

test("the tree updates with the document, and deleted nodes disappear", async () => {
  const editor = await openEditor(`${p("one")}${p("two")}`);
  const tree = follow();
  expect(await seek(tree, "two")).toEqual(["two"]);
  editor.select("two|");
  // The text becomes "twofold", which still matches "two", so the repeated search must find the
  // same node with its new text.
  typeText("fold");
  await vi.waitFor(() => expect(tree.found!.items.map(({ text }) => text)).toEqual(["twofold"]));
  expect(tree.selected?.text).toBe("twofold");
  // The selection covers both paragraphs, so deleting it leaves nothing that matches, and the
  // selected item has to go as well.
  editor.select("[one¶twofold]");
  deleteBackward();
  await vi.waitFor(() => expect(tree.found!.count).toBe(0));
  expect(tree.selected).toBeUndefined();
});
