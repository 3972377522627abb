/*
 * Plays short two-user editing scripts against one shared text and reports who was notified that
 * both had replaced the same words, and with which words. `replaceTogether` runs a script in both
 * tracking modes through `replaceOnce`, which opens two users, applies the turns in order and
 * collects notifications in `met`. Only users who were notified are then asked for their
 * replacements, so an empty result means that nobody was told anything.
 */
import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { deleteBackward, typeText } from "@zorvy/document-editor/testing";
import type { SharedText } from "./SharedText.ts";

/**
 * What Anna and Boris type in place of what, and who is told of which words then. Her edits are the first at the server. They hear of each other
 * when they "meet", and at the end.
 */
export const replacements: readonly (readonly [name: string, turns: readonly string[], told: string])[] = [
  ["both replace a word", ["Anna g[hij]k X", "Boris g[hij]k Y"], "Boris: X"],
  ["both replace all of a text", ["Anna [st] X", "Boris [st] Y"], "Boris: X"],
  ["both replace words that overlap", ["Anna [ghi]j X", "Boris h[ijk]l Y"], "Boris: X"],
  ["both replace the end of a paragraph", ["Anna k[l¶m]n X", "Boris k[l¶m]n Y"], "Boris: X"],
  [
    "both replace many words",
    ["Anna a[b]c X", "Anna g[h]i X", "Anna [st] Z", "Boris a[b]c Y", "Boris g[h]i Y", "Boris [st] Y"],
    "Boris: X,Z",
  ],
  ["both delete a word before they write", ["Anna g[hij]k", "Boris g[hij]k", "Anna  X", "Boris  Y"], "Boris: X"],
  ["one goes on writing", ["Anna g[hij]k X", "Boris g[hij]k Y", "meet", "Anna X| Z"], "Boris: XZ"],
  ["one has closed the page before it could send", ["Anna g[hij]k X", "Boris g[hij]k Y", "reopen"], "Boris: X"],
  ["one only deletes what the other replaces", ["Anna g[hij]k X", "Boris g[hij]k"], ""],
  ["both replace words that touch", ["Anna g[hi]j X", "Boris i[jk]l Y"], ""],
  ["one writes beside a word that the other replaces", ["Anna g[hij]k X", "Boris g|h Y"], ""],
  ["one replaces what the other has written", ["Anna g[hij]k X", "meet", "Boris [X] Y"], ""],
];

/** Returns who is told of what, with tracked changes or without. */
export async function replaceTogether(text: SharedText, turns: readonly string[]): Promise<string> {
  // The runs use the same `text`, so the second one starts only after the first has closed its
  // users and called `forget`. Equal results collapse in the set: "Boris: X" twice gives "Boris:
  // X", while a difference between the modes shows up as "Boris: X or ...".
  const told = [await replaceOnce(text, turns, false), await replaceOnce(text, turns, true)];
  return [...new Set(told)].join(" or ");
}

async function replaceOnce(text: SharedText, turns: readonly string[], isTracked: boolean): Promise<string> {
  const users = { Anna: text.open(), Boris: text.open() };
  const met: string[] = [];
  // Looks the user up by name at the time of the call, so it has to run again whenever that entry
  // of `users` is replaced.
  const listen = (name: keyof typeof users) =>
    users[name].run(() => commandManager.as(EventCommandManager).replacedTogether(() => met.push(name)));
  listen("Anna");
  listen("Boris");
  // The added "meet" lets the last edits reach the other user before anything is collected.
  for (const turn of [...turns, "meet"]) {
    // "Anna g[hij]k X" selects and types X, and without a third part the selection is deleted. Two
    // spaces, as in "Anna  X", give an empty selection string.
    const [name, selection, typed] = turn.split(" ") as [keyof typeof users, string, string?];
    if (turn === "meet") await text.meet(users.Anna, users.Boris);
    else if (turn === "reopen") {
      users.Boris = await text.reopen(users.Boris);
      // The listener was registered with the user from before reopening, so the new one needs its
      // own.
      listen("Boris");
    } else users[name].edit(selection, () => (typed ? typeText(typed) : deleteBackward()), isTracked);
  }
  const told = met.flatMap((name) => {
    const user = users[name as keyof typeof users];
    const texts = user.run(() => commandManager.as(EventCommandManager).takeReplacements());
    // The list becomes text with commas, so X and Z give "Boris: X,Z".
    return texts.length ? `${name}: ${texts}` : [];
  });
  for (const user of Object.values(users)) user.close();
  text.forget();
  return told.join();
}
