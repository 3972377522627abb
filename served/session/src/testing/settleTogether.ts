/*
 * Plays the verdicts of two users on one shared text twice, once for each order in which the users
 * are opened and handed to the meeting. Each pass collects the names of those who hear that they
 * were overruled, then undoes everything and looks whether the overrulings have been settled. The
 * answers of both passes go into one set, so equal answers merge and a difference between the
 * orders shows up in the result as "or".
 */
import { EventCommandManager, type Overruling } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { settleAllRevisions, settleSelection } from "@zorvy/document-editor/testing";
import type { SharedText } from "./SharedText.ts";

/**
 * Without a selection, a verdict applies to all revisions.
 */
type Settlement = readonly [verdict: "accept" | "reject" | "undo", selection?: string];

/** What Anna and Boris accept or reject at once, of all changes or a selection, and who is told that the other one's verdict counts. */
export const verdicts: readonly (readonly [
  name: string,
  settlements: { readonly [User in "Anna" | "Boris"]: readonly Settlement[] },
  told: string,
])[] = [
  ["one accepts all, and the other rejects all", { Anna: [["accept"]], Boris: [["reject"]] }, "Boris"],
  ["one rejects a word, and the other accepts all", { Anna: [["reject", "[de]f"]], Boris: [["accept"]] }, "Anna"],
  ["both reject all", { Anna: [["reject"]], Boris: [["reject"]] }, ""],
  ["they mean other changes", { Anna: [["accept", "[mn]"]], Boris: [["reject", "[de]f"]] }, ""],
  ["one has undone the rejecting", { Anna: [["accept"]], Boris: [["reject"], ["undo"]] }, ""],
  ["one has undone the accepting", { Anna: [["accept"], ["undo"]], Boris: [["reject"]] }, ""],
];

/** Returns who is told, whoever is first at the server. */
export async function settleTogether(text: SharedText, settlements: (typeof verdicts)[number][1]): Promise<string> {
  const told = new Set<string>();
  for (const names of [["Anna", "Boris"] as const, ["Boris", "Anna"] as const]) {
    const hearing: string[] = [];
    const overrulings: Overruling[] = [];
    const users = names.map((name) => {
      const user = text.open();
      // Both users share the imported commandManager, so subscribing, like undoing below, goes
      // through the user's own run.
      user.run(() =>
        commandManager.as(EventCommandManager).news.overruled((overruling) => {
          hearing.push(name);
          overrulings.push(overruling);
        }),
      );
      for (const [verdict, selection = ""] of settlements[name]) {
        if (verdict === "undo") user.run(() => commandManager.undo());
        else user.edit(selection, () => (selection ? settleSelection(verdict) : settleAllRevisions(verdict)));
      }
      return user;
    });
    await text.meet(...users);
    await text.meet(...users);
    // If Boris alone hears of it once in both passes, the set holds just "Boris". If nobody does,
    // it holds the empty string.
    told.add(hearing.join());
    for (const user of users) user.undoAll();
    await text.meet(...users);
    // isSettled is read only now, after both have undone everything and met again. With no
    // overrulings, this check passes.
    if (!overrulings.every(({ isSettled }) => isSettled)) told.add("for ever");
    for (const user of users) user.close();
    text.forget();
  }
  return [...told].join(" or ");
}
