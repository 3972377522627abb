import type { PackageSnapshot } from "@zorvy/core-contracts";
import { SeededRandom } from "@zorvy/utils/testing";
import { type ModelTreeNode, nodesBetween, TableIdentity } from "@zorvy/zizove";
import type { RevisionGroup } from "../review/groups/RevisionGroup.ts";
import { revisionGroups } from "../review/groups/RevisionGroups.ts";
import { acceptActions, rejectActions } from "../review/reviewActions.ts";
import { StoryText } from "../testApi/StoryText.ts";
import { assertSame, TestEditor } from "./openEditor.ts";
import { selectAtRandom } from "./selectAtRandom.ts";

const SELECTIONS = 20;

/**
 * Accepts and rejects all revisions of a document: together, by their cards, and by selections. Throws unless all three
 * have the same result.
 */
export function checkReviewDecisions(source: PackageSnapshot, seed: number): void {
  for (const [decision, { all, card, here }] of Object.entries({ accept: acceptActions, reject: rejectActions })) {
    const resolve = (act: (editor: TestEditor) => unknown) => {
      const editor = new TestEditor(source);
      act(editor);
      all.run(undefined, "Menu");
      return { text: linesOf(editor), tables: countTables(editor) };
    };
    const compare = (resolved: ReturnType<typeof resolve>, how: string) => {
      const read = ({ text }: typeof resolved) => (resolved.tables === atOnce.tables ? text : text.replaceAll("¶", ""));
      assertSame(read(resolved), read(atOnce), `To ${decision} ${how}`);
    };
    const atOnce = resolve(() => {});
    const byCards = resolve(() => {
      // Revisions in read-only text remain.
      const tried = new Set<RevisionGroup>();
      const next = () => revisionGroups.groups.find((group) => !tried.has(group));
      for (let group = next(); group; group = next()) {
        tried.add(group);
        card.run(group, "Sidebar");
      }
    });
    compare(byCards, "one by one");
    const bySelections = resolve(({ document }) => {
      const dice = new SeededRandom(seed);
      for (let count = 0; count < SELECTIONS; count++) {
        selectAtRandom(document, dice);
        if (here.isEnabled!()) here.run(undefined, "Toolbar");
      }
    });
    compare(bySelections, "by selections");
  }
}

/** Returns the text of all stories without empty lines, whose number may differ. */
function linesOf(editor: TestEditor): string {
  return storiesOf(editor)
    .flatMap((story) => new StoryText(story).plain.split("¶"))
    .filter(Boolean)
    .join("¶");
}

/** The number of tables matters because a new table is kept if it contains another author's revisions. */
function countTables(editor: TestEditor): number {
  return storiesOf(editor).flatMap((story) => [...nodesBetween(story.head!, story.tail!)].filter(TableIdentity.is))
    .length;
}

function storiesOf({ document }: TestEditor): ModelTreeNode[] {
  return [document, ...document.traversableRoots];
}
