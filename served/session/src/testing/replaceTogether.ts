/*
 * Plays scenes between two users, Anna and Boris, that are written as lists of short strings, and
 * returns what each is told of the other's replacements or what the text reads in the end. The
 * tables pair such scenes with the expected outcome. One interpreter opens the users, carries out
 * the turns and adds a last meeting; the exported functions then read from the open users and
 * close them. The shared text serves one scene after another, so each must be left before the next
 * begins. A separate scene with three users is written out by hand.
 */
import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { deleteBackward, settleAllRevisions, typeText } from "@zorvy/document-editor/testing";
import { localSession } from "@zorvy/editor-shared";
import type { SharedText, TextUser } from "./SharedText.ts";

/**
 * The keys are the first words of the turns, so a name cut from a turn finds its user directly.
 */
type Users = Record<"Anna" | "Boris", TextUser>;

/**
 * A turn consists of a name, a selection and what is typed. Brackets enclose what is selected, and
 * the letters around them say where: Anna selects "hij" between "g" and "k" and types "X". After
 * they have met, Boris selects that "X" and types "Y".
 */
const replacedAgain = ["Anna g[hij]k X", "meet", "Boris [X] Y", "meet"];
/**
 * A turn without a third part deletes its selection, here "st". In "r¶|" the caret stands right
 * behind the paragraph end that follows "r", which is where "st" was, and Boris types "45" there.
 */
const deleted = ["Anna [st]", "meet", "Boris r¶| 45"];

/**
 * What Anna and Boris type in place of what, and who is told of which words then. Her edits are the first at the server. They hear of each other
 * when they "meet", and at the end.
 */
export const replacements: readonly (readonly [name: string, turns: readonly string[], told: string])[] = [
  ["both replace a word", ["Anna g[hij]k X", "Boris g[hij]k Y"], "Anna: Y,Boris: X"],
  ["both replace all of a text", ["Anna [st] X", "Boris [st] Y"], "Anna: Y,Boris: X"],
  ["both replace words that overlap", ["Anna [ghi]j X", "Boris h[ijk]l Y"], "Anna: Y,Boris: X"],
  ["both replace the end of a paragraph", ["Anna k[l¶m]n X", "Boris k[l¶m]n Y"], "Anna: Y,Boris: X"],
  [
    "both replace many words",
    ["Anna a[b]c X", "Anna g[h]i X", "Anna [st] Z", "Boris a[b]c Y", "Boris g[h]i Y", "Boris [st] Y"],
    "Anna: Y,Boris: X,Z",
  ],
  [
    "both delete a word before they write",
    ["Anna g[hij]k", "Boris g[hij]k", "Anna  X", "Boris  Y"],
    "Anna: Y,Boris: X",
  ],
  ["one goes on writing", ["Anna g[hij]k X", "Boris g[hij]k Y", "meet", "Anna X| Z"], "Anna: Y,Boris: XZ"],
  ["one has closed the page before it could send", ["Anna g[hij]k X", "Boris g[hij]k Y", "reopen"], "Anna: Y,Boris: X"],
  [
    "one still has selected what the other replaces",
    ["Boris g[hij]k select", "Anna g[hij]k X", "meet", "Boris  Y"],
    "Anna: Y,Boris: X",
  ],
  [
    "one still has selected a part of it",
    ["Boris g[hi]j select", "Anna h[ijk]l X", "meet", "Boris  Y"],
    "Anna: Y,Boris: X",
  ],
  ["one still has selected more", ["Boris [ghijkl] select", "Anna g[hij]k X", "meet", "Boris  Y"], "Anna: Y,Boris: X"],
  [
    "one goes on with a word that the other replaces",
    ["Boris g[hij]k X", "meet", "Anna [X] Y", "meet", "Boris  Z"],
    "Anna: XZ,Boris: Y",
  ],
  ["one goes on with it at that moment", ["Boris g[hij]k X", "meet", "Anna [X] Y", "Boris  Z"], "Anna: XZ,Boris: Y"],
  ["one begins the next word behind it", ["Boris g[hij]k X", "meet", "Anna [X] Y", "meet", "Boris  \u00a0Z"], ""],
  ["one has gone elsewhere since", ["Boris g[hij]k select", "Anna g[hij]k X", "meet", "Boris |X Y"], ""],
  ["one has undone it", ["Anna g[hij]k X", "Boris g[hij]k Y", "meet", "Anna undo"], ""],
  ["one only deletes what the other replaces", ["Anna g[hij]k X", "Boris g[hij]k"], ""],
  ["both replace words that touch", ["Anna g[hi]j X", "Boris i[jk]l Y"], ""],
  ["one writes beside a word that the other replaces", ["Anna g[hij]k X", "Boris g|h Y"], ""],
  ["one undoes what the other has replaced since", [...replacedAgain, "Anna undo"], "Anna: Y,Boris: hij"],
  [
    "one undoes what the other replaces at that moment",
    ["Anna g[hij]k X", "meet", "Boris [X] Y", "Anna undo"],
    "Boris: hij",
  ],
  ["one undoes that, and does it again", [...replacedAgain, "Anna undo", "Anna redo"], ""],
  ["one undoes what the other has deleted since", ["Anna g[hij]k X", "meet", "Boris [X]", "meet", "Anna undo"], ""],
  ["one replaces what the other has written", ["Anna g[hij]k X", "meet", "Boris [X] Y"], ""],
  ["one undoes a deletion where the other has written since", [...deleted, "meet", "Anna undo"], "Anna: 45,Boris: st"],
  ["one undoes a deletion where the other writes at that moment", [...deleted, "Anna undo"], "Anna: 45,Boris: st"],
  [
    "one does again what he has undone where the other has written since",
    ["Anna [st]", "Anna r¶| 30", "Anna undo", "meet", "Boris r¶| 45", "meet", "Anna redo"],
    "Anna: 45,Boris: 30",
  ],
  ["one types into a word that the other replaces", ["Anna s|t X", "Boris [st] Y"], "Anna: Y,Boris: X"],
  ["one types right behind a word that the other replaces", ["Anna [st] 30", "Boris st| 5"], "Anna: 5,Boris: 30"],
  ["one types right in front of it", ["Anna [st] 30", "Boris |st 1"], "Anna: 1,Boris: 30"],
  ["one writes a word of its own there", ["Anna [st] 30", "Boris |st X\u00a0"], ""],
];

/**
 * Both type the same number in place of the same word, meet, and are then told. The cases that
 * build on this start with one "160" in the text, not two.
 */
const corrected = ["Anna g[hij]k 160", "Boris g[hij]k 160", "meet", "tell"];
/**
 * Anna's undo brings "st" back into the paragraph where Boris has written "45" by now. The
 * expected "45 st" has both, with a space between them.
 */
const broughtBack = [...deleted, "meet", "Anna undo"];
/**
 * Stops before anyone is told, so that a case can choose whether they go on typing before or after
 * that. Typing "0" and "5" first leads to "10" and "15" as separate words; a "tell" in between
 * leads to "1015" or "1510".
 */
const begun = ["Anna g[hij]k 1", "Boris g[hij]k 1", "meet"];

/** What they make of some words when both correct them in the same way, or begin so. Once they are told of replacements, they may hear of more. */
export const corrections: readonly (readonly [name: string, turns: readonly string[], expected: RegExp])[] = [
  ["correct a word", corrected, /¶g160kl¶/],
  ["correct all of a text", ["Anna [st] 160", "Boris [st] 160", "meet", "tell"], /¶160¶uv/],
  ["correct the end of a paragraph", ["Anna k[l¶m]n 160", "Boris k[l¶m]n 160", "meet", "tell"], /¶ghijk160nopqr¶/],
  [
    "correct many words",
    ["Anna a[b]c 160", "Anna g[hij]k 160", "Boris a[b]c 160", "Boris g[hij]k 160", "meet", "tell"],
    /^a160cdef¶g160kl¶/,
  ],
  [
    "type the same where one still had the word selected",
    ["Boris g[hij]k select", "Anna g[hij]k 160", "meet", "Boris  160", "meet", "tell"],
    /¶g160kl¶/,
  ],
  ["delete what the other has replaced", ["Boris g[hij]k select", "Anna g[hij]k 160", "meet", "Boris "], /¶g160kl¶/],
  ["delete what the other has changed", ["Boris [ghijkl] select", "Anna g[hij]k 160", "meet", "Boris "], /¶160¶/],
  ["go on behind the word", [...corrected, "meet", "Anna  X", "meet", "Boris  Y"], /¶g160YXkl¶/],
  ["undo it in their order", [...corrected, "meet", "Anna undo", "meet"], /¶g160kl¶/],
  ["undo it, the later one first", [...corrected, "meet", "Boris undo", "meet"], /¶g160kl¶/],
  ["both undo it", [...corrected, "meet", "Anna undo", "meet", "Boris undo"], /¶ghijkl¶/],
  ["both undo it at once", [...corrected, "meet", "Boris undo", "Anna undo"], /¶ghijkl¶/],
  ["undo it and do it again", [...corrected, "meet", "Boris undo", "meet", "Boris redo"], /¶g160kl¶/],
  ["write over what they are shown", ["Anna g[hij]k X", "Boris g[hij]k Y", "meet", "tell", "Boris  Z"], /¶gZkl¶/],
  [
    "undo what the other has put back by hand",
    ["Anna g[hij]k X", "meet", "Boris [X] hij", "meet", "Anna undo", "tell"],
    /¶ghijkl¶/,
  ],
  ["delete one of the two", [...corrected, "Anna g160[160]k"], /¶g160kl¶/],
  ["delete the word then", [...corrected, "meet", "Anna g[160]k"], /¶gkl¶/],
  ["bring back a word where the other has written since", broughtBack, /¶45 st¶/],
  ["do so at that moment", [...deleted, "Anna undo", "meet", "tell"], /¶45 st¶/],
  ["do so, and undo what was written there", [...broughtBack, "meet", "Boris undo"], /¶st¶/],
  ["do so, and delete it again", [...broughtBack, "meet", "Anna redo"], /¶45¶/],
  ["do so, and delete it again for a while", [...broughtBack, "Anna redo", "meet", "Anna undo"], /¶45 st¶/],
  ["type into a word that the other replaces", ["Anna s|t X", "Boris [st] Y", "meet", "tell"], /¶X Y¶/],
  ["type right behind a word that the other replaces", ["Anna [st] 30", "Boris st| 5", "meet", "tell"], /¶30 5¶/],
  ["add a fraction to a number that the other replaces", ["Anna [st] 30", "Boris st| ,5", "meet", "tell"], /¶30 ,5¶/],
  ["type right in front of it", ["Anna [st] 30", "Boris |st 1", "meet", "tell"], /¶1 30¶/],
  [
    "begin a word in a text that the other replaces",
    ["Anna [ghijkl] X", "Boris ghi|jkl \u00a0", "meet", "Boris  Y", "meet", "tell"],
    /¶\sY X¶/,
  ],
  ["write different numbers", [...begun, "Anna  0", "Boris  5", "meet", "tell"], /¶g(10 15|15 10)kl¶/],
  ["go on with different numbers", [...begun, "Anna  0", "tell", "Boris  5"], /¶g(1015|1510)kl¶/],
];

/**
 * Boris replaces the "1" by "34" while Anna, who has not heard of it, types "2" behind it. Both
 * numbers are expected to survive whole, as "12 34" or "34 12", and not mixed.
 */
const replacedBeginning = ["Anna g[hij]k 1", "meet", "Boris [1] 34", "Anna  2", "meet", "tell"];
/**
 * The patterns allow both orders of the two numbers, so a case that goes on from here has to name
 * the number it means, and not its place.
 */
const apart = ["Anna g[hij]k 12", "Boris g[hij]k 34", "meet", "tell"];

/** What they read when they write different numbers in the place of the same word. With tracked changes, once these are accepted. */
export const numbers: readonly (readonly [name: string, turns: readonly string[], expected: RegExp])[] = [
  ["stop there", apart, /¶g(12 34|34 12)kl¶/],
  ["go on with them at that moment", [...apart, "Anna 12| 5", "Boris 34| 6"], /¶g(125 346|346 125)kl¶/],
  [
    "write a comma behind them",
    ["Anna g[hij]k 12", "Boris g[hij]k 34", "Anna  ,", "Boris  ,", "meet", "tell"],
    /¶g(12, 34,|34, 12,)kl¶/,
  ],
  ["replace words that overlap", ["Anna g[hi]j 12", "Boris h[ijk]l 34", "meet", "tell"], /¶g12 34l¶/],
  [
    "do so at two places before they are told",
    ["Anna a[b]c 12", "Boris a[b]c 34", "meet", "Anna g[hij]k 56", "Boris g[hij]k 78", "meet", "tell"],
    /^a(12 34|34 12)cdef¶g(56 78|78 56)kl¶/,
  ],
  [
    "do so at two places, of which one hears later",
    [
      "Anna a[b]c 12",
      "Boris a[b]c 34",
      "Anna sync",
      "Boris sync",
      "Anna g[hij]k 56",
      "Boris g[hij]k 78",
      "meet",
      "tell",
    ],
    /^a(12 34|34 12)cdef¶g(56 78|78 56)kl¶/,
  ],
  ["replace what the other has begun with", replacedBeginning, /¶g(12 34|34 12)kl¶/],
  ["do so, and undo that", [...replacedBeginning, "meet", "Boris undo"], /¶g12kl¶/],
  [
    "do so before the other has written that to the end",
    ["Boris g[hij]k 1", "meet", "Anna [1] 3", "Boris  2", "meet", "Anna  4", "Boris  5", "meet", "tell"],
    /¶g(125 34|34 125)kl¶/,
  ],
  [
    "do so once that has grown beside what they have selected",
    ["Anna g[hij]k 1", "meet", "Boris [1] select", "Anna  2", "meet", "Boris  34", "meet", "tell"],
    /¶g(12 34|34 12)kl¶/,
  ],
  [
    "do so after many edits elsewhere",
    ["Anna g[hij]k 1", "meet", ...Array<string>(5).fill("Boris |ab X"), "Boris [1] 34", "Anna  2", "meet", "tell"],
    /¶g(12 34|34 12)kl¶/,
  ],
  [
    "go on at once with what the other has replaced",
    ["Boris g[hij]k 1", "meet", "Anna [1] 3", "meet", "Boris  2", "Anna  4", "meet", "tell"],
    /¶g(12 34|34 12)kl¶/,
  ],
  ["correct one of them", [...apart, "meet", "Boris [12] 5"], /¶g(5 34|34 5)kl¶/],
  ["delete one of them", [...apart, "meet", "Boris [12]"], /¶g34kl¶/],
  ["delete one of them, and undo that", [...apart, "meet", "Boris [12]", "meet", "Boris undo"], /¶g(12 34|34 12)kl¶/],
  ["undo the first one", [...apart, "meet", "Anna undo"], /¶g34kl¶/],
  ["undo the second one at that moment", [...apart, "Boris undo"], /¶g12kl¶/],
  ["undo one of them, and do it again", [...apart, "meet", "Anna undo", "meet", "Anna redo"], /¶g(12 34|34 12)kl¶/],
  ["undo both", [...apart, "meet", "Anna undo", "meet", "Boris undo"], /¶ghijkl¶/],
];

/** Returns what both read without tracked changes, and what one reads with them once all are accepted, or else rejected. */
export async function writeNumbers(text: SharedText, turns: readonly string[]): Promise<string[]> {
  // This plays the scene without tracked changes and leaves the text again before the second play
  // opens it. The result begins with what Anna and Boris read there, followed by the accepted and
  // the rejected text: four strings in all.
  const read = await correctTogether(text, turns);
  const users = await play(text, turns, true);
  for (const verdict of ["accept", "reject"] as const) {
    users.Anna.run(() => settleAllRevisions(verdict));
    // Lets Boris's side take part in the settling before Anna's text is read.
    await text.meet(users.Anna, users.Boris);
    read.push(users.Anna.text);
    // Takes the settling back, so that the rejection starts from the same open revisions as the
    // acceptance did. That needs the whole settling to be a single step of undo. Boris hears of it
    // at the next meeting, along with the rejection.
    users.Anna.run(() => commandManager.undo());
  }
  leave(text, users);
  return read;
}

/** Returns what both read in the end. */
export async function correctTogether(text: SharedText, turns: readonly string[]): Promise<string[]> {
  const users = await play(text, turns, false);
  // Has to be read before the users are closed. Anna's text comes first, in the order in which the
  // users were put into the object.
  const seen = Object.values(users).map((user) => user.text);
  leave(text, users);
  return seen;
}

/** Returns what the first of three who replace a word is told of the others, and that once the second has undone his. */
export async function replaceInThree(text: SharedText): Promise<string[][]> {
  // The third user gets no name, but types and meets like the others, so that Anna has two rivals
  // for the same word.
  const users = [text.open(), text.open(), text.open()] as const;
  const [anna, boris] = users;
  // The index picks the digit: the first user types "1", the second "2", the third "3". Nobody has
  // met yet, so each replaces the same original "hij".
  for (const [index, user] of users.entries()) user.edit("g[hij]k", () => typeText("123"[index]!), false);
  await text.meet(...users);
  // The words are taken once and kept. Both readings look at these same objects, so the second one
  // shows what they say after Boris's undo, not what a new request would return.
  const words = anna.run(() => commandManager.as(EventCommandManager).takeReplacements());
  // Sorted, since the order in which the others' texts arrive is of no interest here.
  const read = () => anna.run(() => words.flatMap(({ texts }) => texts).sort());
  const told = [read()];
  boris.run(() => commandManager.undo());
  await text.meet(...users);
  told.push(read());
  for (const user of users) user.close();
  text.forget();
  return told;
}

/** Returns who is told of what, with tracked changes or without. */
export async function replaceTogether(text: SharedText, turns: readonly string[]): Promise<string> {
  // The two runs share one text and each ends by forgetting it, so they must follow one another
  // and can't be started together.
  const told = [await replaceOnce(text, turns, false), await replaceOnce(text, turns, true)];
  // Equal answers collapse into one, which can then match the table. If tracking makes a
  // difference, both answers stand there with "or" between them, and the mismatch shows each.
  return [...new Set(told)].join(" or ");
}

async function replaceOnce(text: SharedText, turns: readonly string[], isTracked: boolean): Promise<string> {
  // Gathers the names whose listener was called. Only these users are asked below, so a
  // replacement that was never announced is missing from the answer, even if it could be taken.
  const met = new Set<string>();
  const users = await play(text, turns, isTracked, (name) => met.add(name));
  // The sorting puts Anna before Boris, whoever was notified first.
  const told = [...met].sort().flatMap((name) => {
    const texts = tell(users[name as keyof Users]);
    // An array in a template is joined by commas: ["X", "Z"] gives "Boris: X,Z". A user who was
    // notified but finds nothing to take is left out.
    return texts.length ? `${name}: ${texts}` : [];
  });
  leave(text, users);
  return told.join();
}

/**
 * Carries out the turns one by one and returns the users still open. The caller reads what it
 * needs from them and must then leave the text, or the next scene would start with these users and
 * their edits still there.
 */
async function play(
  text: SharedText,
  turns: readonly string[],
  isTracked: boolean,
  onMeeting: (name: string) => void = () => {},
): Promise<Users> {
  const users = { Anna: text.open(), Boris: text.open() };
  // The command manager is one import for all users, so whatever concerns one of them goes through
  // that user's run. The listeners are set before the first turn, so that no news of a scene is
  // missed.
  const listen = (name: keyof Users) =>
    users[name].run(() => {
      localSession.userName = name;
      commandManager.as(EventCommandManager).news.replacedTogether(() => onMeeting(name));
    });
  listen("Anna");
  listen("Boris");
  // The added meeting lets both users hear of everything, also of what follows the last "meet" or
  // "tell" of a scene.
  for (const turn of [...turns, "meet"]) {
    // Cuts at plain spaces and uses three parts at most. "Boris  Y" with two spaces gives an empty
    // selection and the text "Y", for going on where he is; "Boris " gives an empty selection and
    // no text, which deletes. Typed text can't hold a plain space, so the scenes use a no-break
    // space there.
    const [name, selection, typed] = turn.split(" ") as [keyof Users, string, string?];
    // The words for special turns are checked before the general edit at the end, which would take
    // "undo" for a selection and "select" for text to type.
    if (turn === "meet") await text.meet(users.Anna, users.Boris);
    else if (selection === "sync") await users[name].synchronize();
    else if (turn === "tell") Object.values(users).forEach(tell);
    else if (turn === "reopen") {
      // Reopening yields another user object. It has to replace the old one, which the later turns
      // and the caller would otherwise still use, and it needs a listener of its own.
      users.Boris = await text.reopen(users.Boris);
      listen("Boris");
    } else if (typed === "select") users[name].edit(selection, () => {}, isTracked);
    else if (selection === "undo" || selection === "redo") users[name].run(() => commandManager[selection]());
    else users[name].edit(selection, () => (typed ? typeText(typed) : deleteBackward()), isTracked);
  }
  return users;
}

/**
 * Serves both as a turn, where only the showing counts, and as the source of the answer about who
 * is told of what.
 */
function tell(user: TextUser): string[] {
  return user.run(() => {
    const manager = commandManager.as(EventCommandManager);
    const found = manager.takeReplacements();
    // Shows the first replacement only, even if several were found; with none there is nothing to
    // show.
    if (found[0]) manager.showWords(found[0]);
    // The texts of one replacement are joined by a space, and equal results are named once. Where
    // Boris has typed "Y" in three places, Anna's answer is a single "Y"; he gets "X" and "Z" for
    // her "X", "X" and "Z".
    return [...new Set(found.map(({ texts }) => texts.join(" ")))];
  });
}

/**
 * Ends a scene: the users are closed first, and then the text forgets what they did, so that it
 * can serve the next scene. Nothing can be read from the users after this, so callers collect
 * their results before.
 */
function leave(text: SharedText, users: Users): void {
  for (const user of Object.values(users)) user.close();
  text.forget();
}
