/*
 * Runs the link, field and contents commands with random arguments. What a command does depends on
 * the document at that moment: `link` edits the selected link or inserts one if there is none, and
 * contents are only inserted while there are fewer than two that can be updated.
 */
import type { SeededRandom } from "@zorvy/utils/testing";
import type { TocNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { insertContents } from "../fields/contents/insertContents.ts";
import { applyTocSettings } from "../fields/contents/settings/applyTocSettings.ts";
import { tocPresets } from "../fields/contents/settings/tocSettings.ts";
import type { PageLookup } from "../fields/createPageFieldContext.ts";
import { isUpdatable } from "../fields/fieldsAround.ts";
import { applyFields, selectedFields } from "../fields/updateFields.ts";
import { editLink, insertLink, type LinkRequest, removeLink } from "../links/linkCommands.ts";
import { selectedHyperlink } from "../links/linksAt.ts";
import { documentOutline } from "../outline/DocumentOutline.ts";
import type { RandomCommand } from "./randomCommands.ts";

/**
 * Searches again on each call, because earlier commands can add or remove contents. The result is
 * a new array, so changing the document doesn't disturb a loop over it.
 */
const allContents = () => [...commandManager.document.tocs].filter(isUpdatable) as TocNode[];

function requestOf(dice: SeededRandom): LinkRequest {
  // Without headings, undefined is the only choice, and the request has just the address.
  // Otherwise it can have both an address and a paragraph.
  const paragraph = dice.pick([undefined, ...documentOutline.outlineList])?.heading;
  return { url: 'https://example.com/?a="1"&b', paragraph, text: dice.pick(["сюда", "<&>", undefined]) };
}

/** Returns random page numbers, because a layout for each command would take too long. */
function anyPages(dice: SeededRandom): PageLookup {
  // `below(12)` gives 0 to 11, so pages run from 1 to 12. Each call rolls again, so asking twice
  // for the same target can give two numbers.
  return { isReady: true, pageOf: () => ({ pageNumber: 1 + dice.below(12), pageNumberStyle: { fmt: "decimal" } }) };
}

/** The commands for links, fields and tables of contents. */
export const randomLinkCommands: Readonly<Record<string, RandomCommand>> = {
  link: { weight: 2, run: (dice) => (selectedHyperlink() ? editLink : insertLink)(requestOf(dice)) },
  removeLink: {
    run() {
      const link = selectedHyperlink();
      if (link) removeLink(link);
    },
  },
  insertContents: { run: () => allContents().length < 2 && insertContents() },
  updateFields: { run: (dice) => applyFields(dice.below(2) ? selectedFields() : allContents(), anyPages(dice)) },
  applyTocSettings: {
    isUntracked: true,
    run(dice) {
      const change = dice.pick([
        ...Object.values(tocPresets),
        { headingLevels: [1, 1] as const, levelIndents: { 1: 30 } },
      ]);
      // Changes the first contents at most, and nothing if there are none.
      for (const contents of allContents().slice(0, 1)) applyTocSettings(contents, change);
    },
  },
};
