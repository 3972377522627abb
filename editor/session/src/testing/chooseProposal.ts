import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { revisionGroups, revisionMode, settleGroup, typeText } from "@zorvy/document-editor/testing";
import { localSession } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { changesSeenBy } from "./changesSeenBy.ts";
import type { SharedText } from "./SharedText.ts";

const names = ["Anna", "Boris"] as const;
const verdicts = ["accept", "reject"] as const;

/** Where they do so: what they select, and what is around that. */
export const proposedPlaces = {
  "in the midst of a paragraph": ["g[hij]k", /¶g(.*)kl¶/],
  "at its end": ["g[hijkl]", /¶g(.*)¶mn/],
  "in a cell": ["[st]", /qr¶(.*)¶uv/],
} as const;

type Place = (typeof proposedPlaces)[keyof typeof proposedPlaces];

/**
 * Lets two users propose numbers for one word, at once or the second one for the first one's. Then each settles what the other has proposed, in either
 * order. Returns what is left of the place when both are accepted, only hers, only his, and neither, with the numbers in their order.
 */
export async function chooseProposal(text: SharedText, place: Place, isAtOnce: boolean): Promise<string[]> {
  const left: string[] = [];
  for (const hers of verdicts) {
    for (const his of verdicts) {
      const seen = [
        ...(await settleInTurn(text, place, isAtOnce, { Anna: hers, Boris: his })),
        ...(await settleInTurn(text, place, isAtOnce, { Boris: his, Anna: hers })),
      ];
      left.push([...new Set(seen)].join(" or "));
    }
  }
  return left;
}

async function settleInTurn(
  text: SharedText,
  [selection, around]: Place,
  isAtOnce: boolean,
  settled: Readonly<Record<string, (typeof verdicts)[number]>>,
): Promise<string[]> {
  const users = names.map((name) => {
    const user = text.open();
    user.run(() => {
      service.instantiate(revisionMode);
      localSession.userName = name;
    });
    changesSeenBy(user);
    return user;
  });
  const [anna, boris] = users as [(typeof users)[0], (typeof users)[0]];
  anna.edit(selection, () => typeText("12"));
  if (!isAtOnce) await text.meet(...users);
  boris.edit(isAtOnce ? selection : "[12]", () => typeText("34"));
  await text.meet(...users);
  for (const user of users) user.run(() => commandManager.as(EventCommandManager).takeReplacements());
  await text.meet(...users);
  for (const [name, verdict] of Object.entries(settled)) {
    const by = name === "Anna" ? boris : anna;
    by.run(() => {
      const group = revisionGroups.groups.find(({ firstRevision }) => firstRevision.author.name === name);
      if (group) settleGroup(group, verdict);
      commandManager.finishGrouping();
    });
    await text.meet(...users);
  }
  const read = users.map((user) => around.exec(user.text)![1]!.split(" ").sort().join(" "));
  for (const user of users) user.close();
  text.forget();
  return read;
}
