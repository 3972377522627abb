import type { SeededRandom } from "@zorvy/utils/testing";
import { type DocumentNode, findAncestor, TableCellIdentity } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { characterAfter } from "../positions/positions.ts";
import { caretNodesIn } from "../testApi/StoryText.ts";

/** Sets a random caret or selection, mostly a short one in the body. Returns a description of it. */
export function selectAtRandom(document: DocumentNode, dice: SeededRandom): string {
  const story = dice.below(8) ? document : dice.pick([document, ...document.traversableRoots]);
  const places = caretNodesIn(story).filter(
    (node) => !findAncestor(node, (cell) => TableCellIdentity.is(cell) && cell.isInvisible),
  );
  const cursorIn = (at: number) => {
    const node = places[Math.min(at, places.length - 1)]!;
    const character = characterAfter({ node, index: dice.below(node.size + 1) });
    return dice.below(2) ? character.from : character.to;
  };
  const first = dice.below(places.length);
  // Limits the length of selections in short documents, whose text would otherwise soon be deleted.
  const reach = Math.min(dice.pick([0, 0, 0, 1, 1, 3, 6, 20]), Math.floor(places.length / 8));
  const anchor = cursorIn(first);
  if (reach) editorSelection.selectBetween(anchor, cursorIn(first + dice.below(reach)));
  else editorSelection.setCaret(anchor);
  return `at ${editorSelection.kind} ${first}`;
}
