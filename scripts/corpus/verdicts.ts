import { join } from "node:path";
import {
  acceptActions,
  type RevisionGroup,
  rejectActions,
  revisionGroups,
  TestEditor,
} from "@zorvy/document-editor/testing";
import {
  type DocumentNode,
  type ModelTreeNode,
  nodesBetween,
  ParagraphGlyphIdentity,
  type RevisionNode,
  TableIdentity,
  TextIdentity,
} from "@zorvy/zizove";
import { rewriteEach } from "./common/rewriteEach.ts";

/**
 * Accepts and rejects the revisions in every text document of a folder, every other one by its card and the others
 * together by the menu command: verdicts FROM TO [PATTERN]. Saves the files to TO/accept and TO/reject. Reports cards
 * that affect more than their own revisions, and files with remaining revisions.
 */
export default async function resolveRevisions([from, to, pattern = ""]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- verdicts FROM TO [PATTERN]");
  for (const [verdict, actions] of Object.entries({ accept: acceptActions, reject: rejectActions })) {
    const gone = verdict === "accept" ? "del" : "ins";
    await rewriteEach(from, join(to, verdict), new RegExp(`(${pattern}).*\\.docx$`, "i"), (source) => {
      const editor = new TestEditor(source);
      const changes: string[] = [];
      // The next card takes the index of the resolved one, so every other card is skipped.
      for (let index = 0; index < revisionGroups.groups.length; index++) {
        const card = revisionGroups.groups[index]!;
        const expected = lettersOf(editor.document, gone, new Set(card.revisions));
        actions.card.run(card, "Sidebar");
        const letters = lettersOf(editor.document, gone);
        if (!keepsMore(card) && letters !== expected)
          changes.push(`card ${index + 1}:\n  ${letters}\nin place of\n  ${expected}`);
      }
      actions.all.run(undefined, "Menu");
      const snapshot = editor.save();
      const texts = Object.entries(snapshot).filter(([path]) => /\/(document|header|footer)[^/]*\.xml$/.test(path));
      const left = new Set(JSON.stringify(texts).match(/"w:(ins|del|move\w+|cell(Ins|Del|Merge)|\w+Change)"/g));
      if (left.size) changes.push(`keeps ${[...left]}, ${revisionGroups.groups.length} cards`);
      return { snapshot, changes };
    });
  }
}

/**
 * Returns the text with the authors who have inserted or deleted it, as it must be after some revisions were resolved.
 */
function lettersOf(
  document: DocumentNode,
  gone: "ins" | "del",
  settled: ReadonlySet<RevisionNode> = new Set(),
): string {
  const isGone = (node: ModelTreeNode) => node[gone] !== undefined && settled.has(node[gone]);
  const authorOf = (mark: RevisionNode | undefined) => (mark && !settled.has(mark) ? mark.author.name : "");
  let [letters, before] = ["", ""];
  for (const node of nodesBetween(document.head!, document.tail!)) {
    if (!(TextIdentity.is(node) || ParagraphGlyphIdentity.is(node)) || !node.length || isGone(node)) continue;
    const marks = `{${authorOf(node.ins)}-${authorOf(node.del)}}`;
    letters += (marks === before ? "" : marks) + node.value;
    before = marks;
  }
  return letters;
}

/**
 * Whether resolving a card also affects other revisions or keeps more than its text: moves include the revisions inside
 * them, and a table or a paragraph before a table stays if another user's text depends on it.
 */
function keepsMore({ isMove, revisions }: RevisionGroup): boolean {
  return (
    isMove ||
    revisions.some((revision) => {
      const { isLeaf, parent } = revision.getTreeNode() ?? {};
      return !isLeaf || TableIdentity.is(parent?.nextSibling);
    })
  );
}
