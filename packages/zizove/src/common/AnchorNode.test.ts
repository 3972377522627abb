import { expect, it } from "vitest";
import { openAndSave } from "../testing/openAndSave.ts";
import { run } from "../testing/textXml.ts";
import { AnchorNode } from "./AnchorNode.ts";
import { ModelTreeNode } from "./ModelTreeNode.ts";
import { nodesBetween } from "./walk.ts";

const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
const begin = `${mark("begin")}<w:r><w:instrText>HYPERLINK "a.html"</w:instrText></w:r>${mark("separate")}`;

const bodies = {
  "a link": `<w:p><w:hyperlink w:anchor="top">${run("a")}</w:hyperlink></w:p>`,
  "a field over two paragraphs": `<w:p>${begin}${run("a")}</w:p><w:p>${run("b")}${mark("end")}</w:p>`,
};

/** Removes a node, and returns a function that creates it again from its snapshot, as undo does. */
function takeOut(node: ModelTreeNode): () => void {
  const snapshot = JSON.stringify(node.snap());
  const previous = node.prevSibling!;
  node.removeSelf();
  return () => ModelTreeNode.from(JSON.parse(snapshot)).appendToTarget(previous);
}

const both = (first: ModelTreeNode, second: ModelTreeNode) => () => {
  for (const restore of [takeOut(first), takeOut(second)].reverse()) restore();
};

const edits: Record<string, (start: AnchorNode) => () => void> = {
  "its start": (start) => takeOut(start),
  "its end": ({ end }) => takeOut(end),
  "its start, then its end": (start) => both(start.end, start),
  "its end, then its start": (start) => both(start, start.end),
  "the paragraph of its start": (start) => takeOut(start.parent!),
  "the paragraph of its end": ({ end }) => takeOut(end.parent!),
};

it.each(Object.keys(bodies).flatMap((body) => Object.keys(edits).map((edit) => [body, edit])))(
  "%s is complete after restoring %s from snapshots",
  async (name, edit) => {
    const body = bodies[name as keyof typeof bodies];
    const saved = await openAndSave(body, {
      change(document) {
        const findStart = () =>
          [...document.sections[0]!.firstChild!.children].find((node) => node instanceof AnchorNode)!;
        edits[edit!]!(findStart())();
        const start = findStart();
        const text = [...nodesBetween(start, start.end)].find((node) => node.length === 1)!;
        expect(text.anchorMeta.allRefs()).toEqual([start]);
      },
    });
    expect(saved.body.replace(/ qix:_id="[^"]*"/g, "")).toBe(body);
  },
);

it("removes a field from the file if its end marker was deleted with its paragraph", async () => {
  const saved = await openAndSave(bodies["a field over two paragraphs"], {
    change: (document) => document.sections[0]!.lastChild!.removeSelf(),
  });
  expect(saved.body).toBe(`<w:p>${run("a")}</w:p>`);
});
