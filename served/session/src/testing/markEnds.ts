import { commandManager } from "@zorvy/document-editor/editing";
import { deleteBackward, typeText } from "@zorvy/document-editor/testing";
import { nodesBetween, ParagraphGlyphIdentity, TextIdentity } from "@zorvy/zizove";
import type { SharedText, TextUser } from "./SharedText.ts";

const acts = {
  enter: () => typeText("\n"),
  join: deleteBackward,
  propose: deleteBackward,
  undo: () => commandManager.undo(),
};

type Edit = readonly [act: keyof typeof acts, selection?: string];

/**
 * The second of two users has parted "ghijkl". What the first one does then, and what the second one does without knowing of that. In the
 * end, the marks of paragraphs that somebody proposes to delete are struck out: "¬".
 */
export const markedEnds: readonly (readonly [name: string, first: Edit, second: readonly Edit[], text: string])[] = [
  ["deleted that the other deletes with another one", ["propose", "g[hi¶jk]l"], [["join", "|jkl"]], "ghijkl¶"],
  ["taken back that the other deletes with another one", ["propose", "g[hi¶jk]l"], [["undo"]], "ghijkl¶"],
  ["deleted in front of one that the other deletes", ["propose", "[jkl¶]"], [["join", "|jkl"]], "ghijkl¬"],
  ["deleted, and put back", ["propose", "[ghi¶jkl¶]"], [["join", "|jkl"], ["undo"]], "ghi¬jkl¬"],
  ["deleted where the other begins a paragraph", ["enter", "|jkl"], [["join", "|jkl"]], "ghi¶¶jkl¶"],
];

/** Returns what both read then, whoever of them is the later one. */
export async function markEnds(text: SharedText, first: Edit, second: readonly Edit[]): Promise<string[]> {
  const read: string[] = [];
  for (const later of [0, 1]) {
    const users = [text.open(), text.open()] as const;
    const run = (user: TextUser, [act, selection = ""]: Edit) => user.edit(selection, acts[act], act === "propose");
    run(users[1], ["enter", "ghi|jkl"]);
    await text.meet(...users);
    // Whoever has done more is the later one.
    for (const letter of "XYZ") {
      users[later]!.edit("|st", () => typeText(letter));
      run(users[later]!, ["undo"]);
    }
    run(users[0], first);
    for (const edit of second) run(users[1], edit);
    await text.meet(...users);
    read.push(...users.map(markedText));
    for (const user of users) user.close();
    text.forget();
  }
  return read;
}

function markedText(user: TextUser): string {
  return user.run(() => {
    const { head, tail } = user.editor.document;
    let text = "";
    for (const node of nodesBetween(head!, tail!)) {
      if (TextIdentity.is(node)) text += node.value;
      else if (ParagraphGlyphIdentity.is(node)) text += node.del ? "¬" : "¶";
    }
    return text.slice(text.indexOf("g"), text.indexOf("mno"));
  });
}
