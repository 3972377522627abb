import { commandManager } from "@zorvy/document-editor/editing";
import { insertLink, randomCommands, typeText } from "@zorvy/document-editor/testing";
import { Dice } from "@zorvy/utils/testing";
import {
  AnchorEndNode,
  AnchorNode,
  type DocumentNode,
  nodesBetween,
  ownRunProps,
  ParagraphGlyphIdentity,
  TextIdentity,
} from "@zorvy/zizove";
import type { SharedText, TextUser } from "./SharedText.ts";

const marks = {
  link: () => insertLink({ url: "example.com" }),
  comment: () => randomCommands.addComment!.run(new Dice(1)),
};

/** What one marks, what the other types behind it, and what both read then. */
export const lastWords = [
  ["link", "XY", ["gh[_ijkl]XY", "ghijklXYZ", "gh[_ijkl]XYZ"]],
  ["comment", "XY", ["gh[ijkl]XY", "ghijklXYZ", "gh[ijkl]XYZ"]],
  ["comment", "\nXY", ["gh[ijkl]¶XY", "ghijkl¶XYZ", "gh[ijkl]¶XYZ"]],
] as const;

/** The text with its links and comments in brackets, and an underscore before what looks like a link. */
function readMarks({ head, tail }: DocumentNode): string {
  const read = Array.from(nodesBetween(head!, tail!), (node) => {
    if (TextIdentity.is(node)) return (ownRunProps(node)?.styleId ? "_" : "") + node.value;
    if (ParagraphGlyphIdentity.is(node)) return "¶";
    return node instanceof AnchorNode ? "[" : node instanceof AnchorEndNode ? "]" : "";
  });
  return read.join("");
}

/**
 * Lets one mark the last word of a paragraph while another types behind it, who then goes on. Returns what both read: at first, and once the
 * mark is undone and done again.
 */
export async function markLastWord(text: SharedText, mark: keyof typeof marks, typed: string): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const act = (user: TextUser, edit: () => unknown) =>
    user.run(() => {
      edit();
      commandManager.finishGrouping();
    });
  const read: string[] = [];
  const meet = async () => {
    await text.meet(...users);
    const seen = users.map((user) => user.run(() => readMarks(user.editor.document)).slice("abcdef¶".length));
    read.push([...new Set(seen.map((line) => line.split("¶mno")[0]))].join(" or "));
  };
  anna.run(() => anna.editor.select("ijkl|"));
  act(anna, () => typeText(typed));
  boris.run(() => boris.editor.select("gh[ijkl]"));
  act(boris, marks[mark]);
  await meet();
  act(anna, () => typeText("Z"));
  for (const step of ["undo", "redo"] as const) {
    boris.run(() => commandManager[step]());
    await meet();
  }
  for (const user of users) user.close();
  text.forget();
  return read;
}
