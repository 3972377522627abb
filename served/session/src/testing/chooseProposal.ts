import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { revisionGroups, settleGroup, typeText } from "@zorvy/document-editor/testing";
import { changesSeenBy, openReviewer } from "./changesSeenBy.ts";
import type { SharedText, TextUser } from "./SharedText.ts";

const names = ["Anna", "Boris"] as const;
const verdicts = ["accept", "reject"] as const;

type Name = (typeof names)[number];
type Verdict = (typeof verdicts)[number];
type Users = Record<Name, TextUser>;

/** Where they do so: what they select, and what is around that. */
export const proposedPlaces = {
  "in the midst of a paragraph": ["g[hij]k", /¶g(.*)kl¶/],
  "at its end": ["g[hijkl]", /¶g(.*)¶mn/],
  "in a cell": ["[st]", /qr¶(.*)¶uv/],
} as const;

type Place = (typeof proposedPlaces)[keyof typeof proposedPlaces];

/** How two users propose numbers for one word: at once, and the first verdict may come before a page parts them, or the second one for the first one's. */
export const coursesOfProposing = ["at once", "at once, and quickly", "in turn"] as const;

type Course = (typeof coursesOfProposing)[number];

/**
 * Lets each settle what the other has proposed, in either order. Returns what is left of the place when both are accepted, only hers, only his, and
 * neither, with the numbers in their order.
 */
export async function chooseProposal(text: SharedText, place: Place, course: Course): Promise<string[]> {
  const left: string[] = [];
  for (const hers of verdicts) {
    for (const his of verdicts) {
      const seen = [
        ...(await settleInTurn(text, place, course, { Anna: hers, Boris: his })),
        ...(await settleInTurn(text, place, course, { Boris: his, Anna: hers })),
      ];
      left.push([...new Set(seen)].join(" or "));
    }
  }
  return left;
}

/**
 * Lets one of the two reject his own proposal, and the other one undo his, before or after he hears of that, or reject it at the same moment. Returns
 * what both read then, and the changes that they see.
 */
export async function takeBackBoth(text: SharedText, place: Place, course: Course): Promise<string[]> {
  const read = new Set<string>();
  for (const [first, second] of [names, names.toReversed()] as Name[][]) {
    for (const way of ["undo", "undo at once", "reject"]) {
      const users = await propose(text, place, course);
      settle(users[first!], first!, "reject");
      if (way === "undo") await text.meet(users.Anna, users.Boris);
      if (way === "reject") settle(users[second!], second!, "reject");
      else users[second!].run(() => commandManager.undo());
      await text.meet(users.Anna, users.Boris);
      for (const user of Object.values(users)) read.add([user.text, ...changesSeenBy(user)].join());
      leave(text, users);
    }
  }
  return [...read];
}

/**
 * Lets the author of the second of two numbers that were proposed at once take that, before he hears what the other's page makes of his first verdict.
 * Returns whether he is told that others have undone what he has accepted.
 */
export async function chooseQuickly(text: SharedText): Promise<boolean> {
  const users = await propose(text, proposedPlaces["in a cell"], "at once");
  const [own, others] = /12¶/.test(users.Anna.text) ? names : ([names[1], names[0]] as const);
  const [user, other] = [users[own], users[others]];
  let isTold = false;
  user.run(() =>
    commandManager.as(EventCommandManager).news.overruled(() => {
      isTold = true;
    }),
  );
  settle(user, others, "reject");
  await user.synchronize();
  await other.synchronize();
  settle(user, own, "accept");
  await text.meet(user, other);
  leave(text, users);
  return isTold;
}

async function settleInTurn(
  text: SharedText,
  place: Place,
  course: Course,
  settled: Readonly<Record<Name, Verdict>>,
): Promise<string[]> {
  const users = await propose(text, place, course);
  for (const [name, verdict] of Object.entries(settled) as [Name, Verdict][]) {
    settle(name === "Anna" ? users.Boris : users.Anna, name, verdict);
    await text.meet(users.Anna, users.Boris);
  }
  await partNumbers(text, users);
  const read = Object.values(users).map((user) => numbersIn(user, place));
  leave(text, users);
  return read;
}

async function propose(text: SharedText, [selection]: Place, course: Course): Promise<Users> {
  const [anna, boris] = names.map((name) => openReviewer(text, name)) as [TextUser, TextUser];
  anna.edit(selection, () => typeText("12"));
  const isInTurn = course === "in turn";
  if (isInTurn) await text.meet(anna, boris);
  boris.edit(isInTurn ? "[12]" : selection, () => typeText("34"));
  await text.meet(anna, boris);
  const users = { Anna: anna, Boris: boris };
  if (course !== "at once, and quickly") await partNumbers(text, users);
  return users;
}

async function partNumbers(text: SharedText, { Anna, Boris }: Users): Promise<void> {
  for (const user of [Anna, Boris]) user.run(() => commandManager.as(EventCommandManager).takeReplacements());
  await text.meet(Anna, Boris);
}

/** Settles what somebody has proposed, as far as it is still there. */
function settle(by: TextUser, name: Name, verdict: Verdict): void {
  by.run(() => {
    const group = revisionGroups.groups.find(({ firstRevision }) => firstRevision.author.name === name);
    if (group) settleGroup(group, verdict);
    commandManager.finishGrouping();
  });
}

/** What is left of the place, with the numbers in their order. */
function numbersIn(user: TextUser, [, around]: Place): string {
  return around.exec(user.text)![1]!.split(" ").sort().join(" ");
}

function leave(text: SharedText, users: Users): void {
  for (const user of Object.values(users)) user.close();
  text.forget();
}
