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
import type { SharedText } from "./SharedText.ts";

const marks = {
  link: () => insertLink({ url: "example.com" }),
  comment: () => randomCommands.addComment!.run(new Dice(1)),
  format: () => randomCommands.toggleFontStyle!.run(new Dice(1)),
};

type Edits = readonly [mark: keyof typeof marks, word: string, place: string, typed: string];

/** What one marks as what, where the other types what meanwhile, and what both read then. */
export const markedWords = [
  ["link", "gh[ijkl]", "ijkl|", "XY", ["gh[_ijkl_]XY", "ghijklXYZ", "gh[_ijkl_]XYZ"]],
  ["comment", "gh[ijkl]", "ijkl|", "XY", ["gh[ijkl]XY", "ghijklXYZ", "gh[ijkl]XYZ"]],
  ["comment", "gh[ijkl]", "ijkl|", "\nXY", ["gh[ijkl]¶XY", "ghijkl¶XYZ", "gh[ijkl]¶XYZ"]],
  ["link", "[ghi]jkl", "|ghi", "XY", ["XY[_ghi_]jkl", "XYZghijkl", "XYZ[_ghi_]jkl"]],
  ["comment", "[ghi]jkl", "|ghi", "XY", ["XY[ghi]jkl", "XYZghijkl", "XYZ[ghi]jkl"]],
  ["comment", "[ghi]jkl", "|ghi", "XY\n", ["XY¶[ghi]jkl", "XY¶Zghijkl", "XY¶[Zghi]jkl"]],
  ["link", "[ghijkl]", "|ghi", "XY", ["XY[_ghijkl_]", "XYZghijkl", "XYZ[_ghijkl_]"]],
  ["link", "gh[ij]kl", "gh|i", "XY", ["ghXY[_ij_]kl", "ghXYZijkl", "ghXYZ[_ij_]kl"]],
  ["comment", "gh[ij]kl", "gh|i", "XY", ["ghXY[ij]kl", "ghXYZijkl", "ghXYZ[ij]kl"]],
  ["format", "gh[ij]kl", "gh|i", "XY", ["ghXY_ij_kl", "ghXYZijkl", "ghXYZ_ij_kl"]],
  ["format", "gh[ij]kl", "ij|k", "XY", ["gh_ijXY_kl", "ghijXYZkl", "gh_ijXYZ_kl"]],
  ["format", "gh[ijkl]", "ijkl|", "XY", ["gh_ijklXY_", "ghijklXYZ", "gh_ijklXYZ_"]],
  ["format", "[ghi]jkl", "|ghi", "XY", ["_XYghi_jkl", "XYZghijkl", "_XYZghi_jkl"]],
  ["link", "gh[ij]kl", "ij|k", "XY", ["gh[_ij_]XYkl", "ghijXYZkl", "gh[_ij_]XYZkl"]],
  ["comment", "gh[ij]kl", "ij|k", "XY", ["gh[ij]XYkl", "ghijXYZkl", "gh[ij]XYZkl"]],
] as const;

/** The text with its links and comments in brackets, and underscores around what looks like no other text. */
function readMarks({ head, tail }: DocumentNode): string {
  const read = Array.from(nodesBetween(head!, tail!), (node) => {
    if (TextIdentity.is(node)) return ownRunProps(node) ? `_${node.value}_` : node.value;
    if (ParagraphGlyphIdentity.is(node)) return "¶";
    return node instanceof AnchorNode ? "[" : node instanceof AnchorEndNode ? "]" : "";
  });
  return read.join("").replaceAll("__", "");
}

/**
 * Lets one mark a word while another types beside it, who then goes on. Returns what both read: at first, whether changes are tracked or not, and
 * once the mark is undone and done again.
 */
export async function markWord(text: SharedText, ...edits: Edits): Promise<string[]> {
  const [first, ...others] = await markOnce(text, edits);
  // Tracked words keep the looks with which they were typed.
  const tracked = edits[0] === "format" ? [] : [await markOnce(text, edits, 0), await markOnce(text, edits, 1)];
  return [[...new Set([first, ...tracked.map(([line]) => line)])].join(" or "), ...others] as string[];
}

/** All pages put edits that are made at once into one order. Whoever has done more is the later one, if changes are tracked. */
async function markOnce(text: SharedText, [mark, word, place, typed]: Edits, later?: 0 | 1): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const isTracked = later !== undefined;
  const read: string[] = [];
  const meet = async () => {
    await text.meet(...users);
    const seen = users.map((user) => user.run(() => readMarks(user.editor.document)).slice("abcdef¶".length));
    read.push([...new Set(seen.map((line) => line.split("¶mno")[0]))].join(" or "));
  };
  if (isTracked) users[later].edit("yz|", () => typeText("-"));
  anna.edit(place, () => typeText(typed), isTracked);
  boris.edit(word, marks[mark], isTracked);
  await meet();
  anna.edit("", () => typeText("Z"), isTracked);
  for (const step of ["undo", "redo"] as const) {
    boris.run(() => commandManager[step]());
    await meet();
  }
  for (const user of users) user.close();
  text.forget();
  return read;
}
