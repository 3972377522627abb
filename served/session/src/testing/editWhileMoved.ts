import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager, editorSelection } from "@zorvy/document-editor/editing";
import { cutToMove, deleteBackward, moveTextRange, pasteMoved, typeText } from "@zorvy/document-editor/testing";
import type { SharedText, TextUser } from "./SharedText.ts";

/**
 * What one moves to the top while the other deletes something, begins a line or pastes it elsewhere, and what is told to both: words that are gone, or
 * behind the caret those to which the notice leads. Words that are gone are there again once their deletion is undone. It doesn't matter whose paste
 * wins.
 */
export const editsOfMoved: readonly (readonly [
  moved: string,
  selection: string,
  pasted: string,
  told: readonly string[],
])[] = [
  ["[ghijkl¶]", "[ghijkl¶]", "", ["ghijkl", "|ghijkl"]],
  ["[ghijkl¶]", "[ghijkl]", "", ["ghijkl", "|ghijkl"]],
  ["[ghijkl¶]", "g[hi]j", "", []],
  ["[ghijkl¶]", "|ghi", "", []],
  ["[ghijkl¶]", "|ghi", "\n", []],
  ["[ghijkl¶]", "[ghijkl¶]", "yz¶|¶", ["|ghijkl"]],
  ["[ghijkl¶]", "[ghijkl¶]", "|abcdef", []],
  ["[ghijkl¶]", "[ghijkl]", "yz¶|¶", ["|ghijkl"]],
  ["g[hij]kl", "g[hij]kl", "yz¶|¶", ["|hij"]],
  ["g[hij]kl", "[ghijkl¶]", "", ["hij", "|hij"]],
  ["g[hij]kl", "g[hi]j", "", []],
  ["g[hij]kl", "[abcdef¶]", "", []],
  ["gh[ijkl¶mno]pqr", "[ghijkl¶]", "", ["ijkl", "|ijkl"]],
];

/** Where both move something, it is the same whether they drag it or cut it out, and whether that is tracked. */
export const waysOfMoving = [
  { isDragged: false, isTracked: false },
  { isDragged: false, isTracked: true },
  { isDragged: true, isTracked: false },
  { isDragged: true, isTracked: true },
] as const;

export async function editWhileMoved(
  text: SharedText,
  [moved, selection, pasted]: (typeof editsOfMoved)[number],
  { isDragged, isTracked }: (typeof waysOfMoving)[number],
): Promise<string[]> {
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const move = isDragged ? drag : cutAndPaste;
  move(anna, moved, "|abcdef", isTracked);
  if (pasted === "\n") boris.edit(selection, () => typeText(pasted), false);
  else if (pasted) move(boris, selection, pasted, isTracked);
  else boris.edit(selection, deleteBackward, false);
  await text.meet(...users);
  const misplaced = users.flatMap((user) =>
    user.run(() => commandManager.as(EventCommandManager).takeMisplacedWords()).map((words) => [user, words] as const),
  );
  const look = () =>
    misplaced.map(([user, words]) =>
      user.run(() => {
        commandManager.as(EventCommandManager).showWords(words);
        return words.range ? /\|\w+/.exec(user.editor.text)![0].slice(0, words.text.length + 1) : words.text;
      }),
    );
  const told = look();
  if (misplaced.some(([, { range }]) => !range)) {
    boris.run(() => commandManager.undo());
    await text.meet(...users);
    told.push(...look());
  }
  // Each notice goes once the other has undone what he did.
  for (const [user, words] of misplaced) {
    for (const other of users) if (other !== user) other.undoAll();
    await text.meet(...users);
    if (!user.run(() => words.range && words.isInPlace)) told.push("elsewhere");
  }
  for (const user of users) user.close();
  text.forget();
  return told;
}

function drag(user: TextUser, selection: string, place: string, isTracked: boolean): void {
  const target = user.run(() => user.editor.select(place) && editorSelection.caret!);
  user.edit(selection, () => moveTextRange(target, editorSelection.ranges), isTracked);
}

function cutAndPaste(user: TextUser, selection: string, place: string, isTracked: boolean): void {
  let bringBack!: ReturnType<typeof cutToMove>;
  user.edit(selection, () => (bringBack = cutToMove(editorSelection.ranges)), isTracked);
  user.edit(place, () => pasteMoved(bringBack), isTracked);
}
