import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager, editorSelection } from "@zorvy/document-editor/editing";
import {
  applyTocSettings,
  cutToMove,
  deleteBackward,
  ensureStory,
  insertPageNumbers,
  pasteMoved,
  randomCommands,
  StoryText,
  settleAllRevisions,
  TestEditor,
  typeText,
} from "@zorvy/document-editor/testing";
import { createZone } from "@zorvy/signals";
import { Dice } from "@zorvy/utils/testing";
import { ComplexFieldHyperlinkIdentity, nodesBetween, TextIdentity, TocIdentity } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import { SharedText, type TextUser } from "./SharedText.ts";

type Act = (user: TextUser) => void;

const updating: Act = ({ editor }) => {
  editor.select("|One");
  randomCommands.updateFields!.run(new Dice(2));
};

/** Selects the lines of the contents, and not the field that begins in front of them. */
const deleting: Act = ({ editor }) => {
  editor.selectAt(0, editor.plainText.indexOf("One", 1));
  deleteBackward();
};

const numbering: Act = ({ editor }) =>
  insertPageNumbers(editor.document.sections, {
    place: "footer",
    alignment: "center",
    isOnFirstPage: true,
    start: undefined,
  });

/** What two users do at once in a text with contents, for which a heading may have changed since, and with words in the footer. */
export const updates: readonly (readonly [name: string, first: Act, second: Act, isHeadingChanged: boolean])[] = [
  ["both list a changed heading", updating, updating, true],
  ["both bring the page numbers of the contents up to date", updating, updating, false],
  ["both number the pages below what the footer has", numbering, numbering, false],
  ["one deletes the contents and the other lists a changed heading", deleting, updating, true],
  ["one deletes the contents and the other brings their page numbers up to date", deleting, updating, false],
];

/**
 * Returns where the two don't end with what the first one has done alone once all is accepted, or with what has been done for good once all
 * is rejected; and the same once the first one has undone that. Each of them tracks changes, or only one.
 */
export async function findUpdateFaults(first: Act, second: Act, isHeadingChanged: boolean): Promise<string[]> {
  const text = new SharedText(await documentPackage(`${heading("One")}${heading("Two")}<w:p/>`));
  const author = text.open();
  author.edit("|One", () => randomCommands.insertContents!.run(new Dice(1)), false);
  if (isHeadingChanged) author.edit("Two|¶¶", () => typeText("!"), false);
  author.edit("", () => writeFooter(author), false);
  await text.meet(author);
  const before = textsOf(author)[0]!;
  author.close();
  const faults: string[] = [];
  for (const tracking of [
    [false, true],
    [true, false],
    [true, true],
  ]) {
    const users = [text.open(), text.open()] as const;
    for (const user of users) await user.receive();
    for (const [index, act] of [first, second].entries())
      users[index]!.edit("", () => act(users[index]!), tracking[index]);
    const [one, other] = users.map((user) => textsOf(user)[0]!);
    const check = async (accepted: string, rejected: string) => {
      await text.meet(...users);
      const expected = `${accepted} / ${rejected}`;
      for (const user of users) {
        const found = textsOf(user).join(" / ");
        if (found !== expected) faults.push(`${found} in place of ${expected} (tracked: ${tracking})`);
      }
    };
    await check(one!, tracking[0] ? (tracking[1] ? before : other!) : one!);
    users[0].undoAll();
    await check(other!, tracking[1] ? before : other!);
    users[1].undoAll();
    await check(before, before);
    for (const user of users) user.close();
  }
  return faults;
}

/** Where older contents stand, if there are any, and where one inserts new ones. Then what is left once that is undone. */
export const insertions: readonly (readonly [older: string, place: string, left: string])[] = [
  ["", "|One", "Intro¶One¶Two!¶¶"],
  ["", "Intro|¶", "Intro¶One¶Two!¶¶"],
  ["|One", "Tw|o\t", "Intro¶One\t1¶Two!\t1¶One¶Two!¶¶"],
  ["Intro|¶", "¶|One¶", "Intro¶One\t1¶Two!\t1¶One¶Two!¶¶"],
];

/**
 * Returns what both read, with all page numbers as 1, once one has undone the insertion of contents in which the other has listed a changed heading,
 * and then its new page. Then what they read once she has done it again, and what they read before.
 */
export async function undoUpdatedContents(older: string, place: string): Promise<string[][]> {
  const text = new SharedText(
    await documentPackage(`<w:p><w:r><w:t>Intro</w:t></w:r></w:p>${heading("One")}${heading("Two")}<w:p/>`),
  );
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const insert = (where: string) => anna.edit(where, () => randomCommands.insertContents!.run(new Dice(1)), false);
  if (older) insert(older);
  insert(place);
  await text.meet(...users);
  boris.edit("Two|¶¶", () => typeText("!"), false);
  for (const seed of [7, 8]) boris.edit("", () => randomCommands.updateFields!.run(new Dice(seed)), false);
  const read = async () => {
    await text.meet(...users);
    return users.map((user) => user.text.replace(/\d+/g, "1"));
  };
  const before = await read();
  anna.run(() => commandManager.undo());
  const undone = await read();
  anna.run(() => commandManager.redo());
  const seen = [undone, await read(), before];
  for (const user of users) user.close();
  return seen;
}

/**
 * Which lines one deletes from the contents, or where she types X into one or in the place of its words, while the other lists a changed heading.
 * Then the lines of both, and those that are left once the latter is undone. Where a second place is named, each deletes a part of the same line.
 */
export const lineEdits: readonly (readonly [place: string, lines: string, left: string, other: string])[] = [
  ["[One\t1¶]Two", "One Two Three! ", "Two Three ", ""],
  ["[One\t1¶Two\t1¶]Three", "One Two Three! ", "Three ", ""],
  ["[Two\t1¶]Three", "One Two Three! ", "One Three ", ""],
  ["Two|\t1¶Three", "One TwoX Three! ", "One TwoX Three ", ""],
  ["Th|ree\t1", "One Two Three!X ", "One Two ThXree ", ""],
  ["[Two]\t1¶Three", "One X Three! ", "One X Three ", ""],
  ["[Two]\t1¶Three", "One Three ", "One  Three ", "Two[\t1]¶Three"],
  ["[Tw]o\t1¶Three", "One  Three ", "One o Three ", "T[wo]\t1¶Three"],
];

/** Returns the lines that both see. All pages put these edits into one order, and whoever has done more is the later one. */
export async function editUpdatedContents(place: string, later: 0 | 1, other: string): Promise<string[]> {
  const text = new SharedText(await documentPackage(`${["One", "Two", "Three"].map(heading).join("")}<w:p/>`));
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  anna.edit("|One", () => randomCommands.insertContents!.run(new Dice(1)), false);
  anna.edit("Three|¶¶", () => typeText("!"), false);
  await text.meet(...users);
  users[later].edit("Three!¶|", () => typeText("-"), false);
  anna.edit(place, () => (other || place.includes("¶]") ? deleteBackward() : typeText("X")), false);
  if (other) boris.edit(other, deleteBackward, false);
  else boris.edit("Tw|o\t", () => randomCommands.updateFields!.run(new Dice(2)), false);
  await text.meet(...users);
  const seen = users.map(linesOfContents);
  boris.run(() => commandManager.undo());
  await text.meet(...users);
  seen.push(...users.map(linesOfContents));
  for (const user of users) user.close();
  return seen;
}

/** Where each writes a heading, or into one, before both update the contents, which list these then, and those that the first one alone lists. */
export const listings: readonly (readonly [first: string, second: string, all: string, own: string])[] = [
  ["|Two¶Three", "|Three¶¶", "One A Two B Three ", "One A Two Three "],
  ["|Three¶¶", "|Two¶Three", "One B Two A Three ", "One Two A Three "],
  ["Thr|ee¶¶", "|Three¶¶", "One Two B ThrAee ", "One Two ThrAee "],
];

/**
 * Returns the lines of the contents that both see once each has updated them: at first, when the second one has undone that and what he has typed
 * since, when he has done it again, and when the first one has undone her update.
 */
export async function listTogether(first: string, second: string): Promise<string[]> {
  const text = new SharedText(await documentPackage(`${["One", "Two", "Three"].map(heading).join("")}<w:p/>`));
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  anna.edit("|One", () => randomCommands.insertContents!.run(new Dice(1)), false);
  await text.meet(...users);
  for (const [user, place, letter] of [
    [anna, first, "A"],
    [boris, second, "B"],
  ] as const) {
    user.edit(place, () => typeText(place.startsWith("|") ? `${letter}\n` : letter), false);
    user.edit("Tw|o\t", () => randomCommands.updateFields!.run(new Dice(2)), false);
  }
  boris.edit("¶|¶", () => typeText("x"), false);
  const seen: string[] = [];
  const look = async () => {
    await text.meet(...users);
    seen.push(...users.map(linesOfContents));
  };
  await look();
  for (const way of ["undo", "redo"] as const) {
    for (let step = 0; step < 2; step++) boris.run(() => commandManager[way]());
    await look();
  }
  anna.run(() => commandManager.undo());
  await look();
  for (const user of users) user.close();
  return seen;
}

/** What each writes before updating contents once more, and what both read then. Who writes no heading only gives the entries other numbers. */
export const secondUpdates: readonly (readonly [first: string, second: string, text: string])[] = [
  ["", "", "One\t1¶Two\t1¶Three\t1¶One¶Two¶Three¶¶"],
  ["Two|¶Three¶¶", "|Two¶Three¶¶", "One\t1¶B\t1¶TwoA\t1¶Three\t1¶One¶B¶TwoA¶Three¶¶"],
];

/** Returns what both read, with all page numbers as 1, once each has updated contents in which the file has an empty line, and then once more. */
export async function updateTwice(first: string, second: string): Promise<string[]> {
  const draft = new SharedText(await documentPackage(`${["One", "Two", "Three"].map(heading).join("")}<w:p/>`));
  const author = draft.open();
  author.edit("|One", () => randomCommands.insertContents!.run(new Dice(1)), false);
  author.edit("|Two\t", () => typeText("\n"), false);
  const text = new SharedText(author.run(() => author.editor.save()));
  author.close();
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  const dice = new Dice(2);
  const update = (user: TextUser) => user.edit("Tw|o\t", () => randomCommands.updateFields!.run(dice), false);
  for (const user of users) update(user);
  if (first) {
    anna.edit(first, () => typeText("A"), false);
    update(anna);
  }
  if (second) boris.edit(second, () => typeText("B\n"), false);
  else await boris.synchronize();
  update(boris);
  await text.meet(...users);
  const seen = users.map((user) => user.text.replace(/\d+/g, "1"));
  for (const user of users) user.close();
  return seen;
}

/**
 * What two do one after the other, or at the same moment: each adds his letter to a heading of his own and updates the contents (a, b), or only
 * their page numbers (A, B), or has them list only the first level of headings (b1), undoes that (-a) or does it again (+a). Then the lines of the
 * contents after each turn.
 */
export const undoneUpdates: readonly (readonly [turns: string, lists: readonly string[]])[] = [
  ["a b -a +a -a -b", ["One Twoa Three ", ...Array(4).fill("One Twoa Threeb "), "One Two Three "]],
  ["a -a b +a -b", ["One Twoa Three ", "One Two Three ", ...Array(2).fill("One Twoa Threeb "), "One Twoa Three "]],
  ["a b-a -b", ["One Twoa Three ", "One Twoa Threeb ", "One Two Three "]],
  ["b1 a -b +b -a", ["One Two ", "One Twoa ", "One Twoa Three ", "One Twoa ", "One Two "]],
  ["b1 a -a -b", ["One Two ", "One Twoa ", "One Two ", "One Two Three "]],
  ["b1 -b a +b", ["One Two ", "One Two Three ", "One Twoa Three ", "One Twoa "]],
  ["b1a -b -a", ["One Twoa ", "One Twoa Three ", "One Two Three "]],
  ["b1 a-b", ["One Two ", "One Twoa Three "]],
  ["A B -A -B", Array(4).fill("One Two Three ")],
];

/** Returns the lines of the contents that both see after each turn. */
export async function undoUpdates(turns: string): Promise<string[][]> {
  const text = new SharedText(
    await documentPackage(
      `${heading("One")}${heading("Two")}${heading("Three").replace("Heading1", "Heading2")}<w:p/>`,
    ),
  );
  const users = { a: text.open(), b: text.open() };
  const { a: anna, b: boris } = users;
  anna.edit("|One", () => randomCommands.insertContents!.run(new Dice(1)), false);
  await text.meet(anna, boris);
  const dice = new Dice(2);
  const seen: string[][] = [];
  for (const turn of turns.split(" ")) {
    for (const [, way, name, isSetting] of turn.matchAll(/([+-]?)([ab])(1?)/gi)) {
      const user = users[name!.toLowerCase() as "a" | "b"];
      if (isSetting) {
        const contents = [...user.editor.document.tocs].find(TocIdentity.is);
        user.edit("", () => applyTocSettings(contents!, { headingLevels: [1, 1] }), false);
      } else if (way) user.run(() => commandManager[way === "-" ? "undo" : "redo"]());
      else {
        const place = { a: "Two|¶Three", b: "Three|¶¶" }[name!];
        if (place) user.edit(place, () => typeText(name!), false);
        user.edit("On|e\t", () => randomCommands.updateFields!.run(dice), false);
      }
    }
    await text.meet(anna, boris);
    seen.push([anna, boris].map(linesOfContents));
  }
  for (const user of [anna, boris]) user.close();
  return seen;
}

/**
 * Returns what both read once one has brought the page numbers of contents up to date again and again, and the other only once; and the same when
 * she has undone that. Then what each has read alone.
 */
export async function renumberTogether(isHeadingChanged: boolean): Promise<string[][]> {
  const text = new SharedText(await documentPackage(`${heading("One")}${heading("Two")}<w:p/>`));
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  anna.edit("|One", () => randomCommands.insertContents!.run(new Dice(1)), false);
  if (isHeadingChanged) anna.edit("Two|¶¶", () => typeText("!"), false);
  await text.meet(...users);
  const update = (user: TextUser, seed: number) =>
    user.edit("On|e\t", () => randomCommands.updateFields!.run(new Dice(seed)), false);
  const courses = [2, 4, 10];
  for (const seed of courses) update(anna, seed);
  update(boris, 5);
  const alone = users.map((user) => user.text);
  await text.meet(...users);
  const seen = users.map((user) => user.text);
  for (const _ of courses) anna.run(() => commandManager.undo());
  await text.meet(...users);
  seen.push(...users.map((user) => user.text));
  for (const user of users) user.close();
  return [seen, alone];
}

/** Returns which words each is told of, as standing beside the other's or alone, once both have written in a heading and updated the contents. */
export async function updateUntold(): Promise<string[]> {
  const text = new SharedText(await documentPackage(`${heading("One")}${heading("Two")}<w:p/>`));
  const users = [text.open(), text.open()] as const;
  users[0].edit("|One", () => randomCommands.insertContents!.run(new Dice(1)), false);
  await text.meet(...users);
  for (const [index, user] of users.entries()) {
    user.edit("Two|¶¶", () => typeText("AB"[index]!), false);
    user.edit("On|e\t", () => randomCommands.updateFields!.run(new Dice(2)), false);
  }
  await text.meet(...users);
  const told = users.flatMap((user) =>
    user.run(() => {
      const manager = commandManager.as(EventCommandManager);
      return [
        ...manager.takeReplacements().flatMap(({ texts }) => texts),
        ...manager.takeRemainingWords().map(({ text }) => text),
      ];
    }),
  );
  for (const user of users) user.close();
  return told;
}

/** Returns what both read once one has undone an update of two tables of contents, of which the other has updated the first since. */
export async function undoUpdateOfBoth(): Promise<string[]> {
  const text = new SharedText(await documentPackage(`${heading("One")}${heading("Two")}<w:p/>`));
  const users = [text.open(), text.open()] as const;
  const [anna, boris] = users;
  for (const place of ["Two|¶¶", "|One"])
    anna.edit(place, () => randomCommands.insertContents!.run(new Dice(1)), false);
  for (const [user, place, fields] of [
    [anna, "|One¶", "[One\t1¶Two\t1¶AOne¶Two¶One\t1]"],
    [boris, "|Two¶", "AO|ne\t"],
  ] as const) {
    await text.meet(...users);
    user.edit(place, () => typeText(user === anna ? "A" : "B"), false);
    user.edit(fields, () => randomCommands.updateFields!.run(new Dice(2)), false);
  }
  await text.meet(...users);
  anna.run(() => commandManager.undo());
  await text.meet(...users);
  const seen = users.map((user) => user.text.replace(/\d+/g, "1"));
  for (const user of users) user.close();
  return seen;
}

/**
 * Returns what contents say for want of headings, and what they and the text in front of them say once somebody has cut their first words out,
 * brought them up to date, and pasted the words there.
 */
export async function pasteOutOfContents(): Promise<string[]> {
  const text = new SharedText(await documentPackage("<w:p/><w:p/>"));
  const user = text.open();
  const { editor } = user;
  const act = (from: number, to: number, work: () => void) => {
    user.run(() => editor.selectAt(from, to));
    user.edit("", work, false);
  };
  const update = () => randomCommands.updateFields!.run(new Dice(2));
  act(1, 1, () => randomCommands.insertContents!.run(new Dice(1)));
  const said = linesOfContents(user);
  act(3, 3, () => typeText("X"));
  act(3, 3, update);
  let paste = () => {};
  act(1, 6, () => {
    const bringBack = cutToMove(editorSelection.ranges);
    paste = () => pasteMoved(bringBack);
  });
  act(3, 3, update);
  act(0, 0, () => paste());
  const [first = ""] = user.text.split("¶");
  const seen = [said, linesOfContents(user), first];
  user.close();
  return seen;
}

/** Links and texts that are left without letters are "[]". */
function linesOfContents({ editor }: TextUser): string {
  const { head, tail } = editor.document;
  const contents = [...nodesBetween(head!, tail!)].find(TocIdentity.is);
  if (!contents) return "";
  const read = Array.from(nodesBetween(contents, contents.end), (node) => {
    if (TextIdentity.is(node)) return node.value.replace(/\d+/, " ") || "[]";
    return ComplexFieldHyperlinkIdentity.is(node) && node.nextSibling === node.end ? "[]" : "";
  });
  return read.join("");
}

function heading(text: string): string {
  return `<w:p><w:pPr><w:pStyle w:val="Heading1"/></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
}

function writeFooter({ editor }: TextUser): void {
  const [section] = editor.document.sections;
  editor.story = commandManager.change({ actionName: "begin" }, () => ensureStory(section!, "footer", "default"))!;
  editor.selectAt(0);
  typeText("Foot");
  editor.story = editor.document;
}

/** What a user's text and its footer say once they are saved, and all is accepted there, or else rejected. */
function textsOf(user: TextUser): string[] {
  const saved = user.run(() => user.editor.save());
  return (["accept", "reject"] as const).map((verdict) => {
    const zone = createZone();
    const text = zone.isolate(() => {
      const editor = new TestEditor(saved);
      settleAllRevisions(verdict);
      return [editor.document, ...editor.document.traversableRoots].map((story) => new StoryText(story).plain).join("");
    });
    zone.destroy();
    return text;
  });
}
