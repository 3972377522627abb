/*
 * Plays short scenes in which two users propose changes to one sentence, and returns what it says
 * once these are accepted or rejected. A turn in the table names a user, an act and a selection,
 * which go to that user's edit; a missing turn lets the two meet. Each scene runs twice on the
 * same shared text, with the order of meeting swapped. What each user has saved is then settled in
 * new editors and written as text with format tags, in the notation of the table.
 */
import { commandManager } from "@zorvy/document-editor/editing";
import {
  deleteBackward,
  formatParagraphs,
  settleAllRevisions,
  settleSelection,
  TestEditor,
  toggleFontStyle,
  typeText,
} from "@zorvy/document-editor/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { SharedText } from "./SharedText.ts";

/**
 * The keys are what a turn may name, because the type of a turn is drawn from this object. Each
 * value is called without arguments, so an act that needs a setting has to bring it along, as the
 * indent of 20 does.
 */
const acts = {
  type: () => typeText("X"),
  embolden: () => toggleFontStyle("bold", true, false),
  underline: () => toggleFontStyle("underline", true, false),
  center: () => formatParagraphs({ textAlign: "center" }),
  indent: () => formatParagraphs({ indentStart: 20 }),
  strike: deleteBackward,
  accept: () => settleSelection("accept"),
  reject: () => settleSelection("reject"),
  undo: () => commandManager.undo(),
};

/** With nothing in its place, they hear of each other. */
type Turn = readonly [user: 0 | 1, act: keyof typeof acts, selection: string] | undefined;

/** What two users do without knowing of each other, and what the text says once all is accepted, or else rejected. */
export const proposals: readonly (readonly [name: string, turns: readonly Turn[], texts: readonly string[]])[] = [
  [
    "two formats",
    [
      [0, "embolden", "one [two]"],
      [1, "underline", "[one two]"],
    ],
    ["one (u)two(b u) three", "one two three"],
  ],
  [
    "two formats of a paragraph",
    [
      [0, "center", "o|ne"],
      [1, "indent", "o|ne"],
    ],
    ["ind jc: one two three", "one two three"],
  ],
  [
    "a format when the other accepts another one",
    [
      [0, "embolden", "one [two]"],
      [0, "accept", "one [two]"],
      [1, "underline", "one [two]"],
    ],
    ["one two(b u) three", "one two(b) three"],
  ],
  [
    "a format when the other rejects the same one",
    [
      [0, "embolden", "one [two]"],
      [0, "reject", "one [two]"],
      [1, "embolden", "one [two]"],
    ],
    ["one two(b) three", "one two three"],
  ],
  [
    "a format of words when the other takes back the one that they had",
    [
      [0, "embolden", "one [two]"],
      [0, "accept", "[one two three]"],
      undefined,
      [1, "underline", "one [two]"],
      undefined,
      [0, "undo", ""],
      [0, "undo", ""],
    ],
    ["one two(u) three", "one two three"],
  ],
  [
    "a format of a paragraph when the other takes back the one that it had",
    [
      [0, "center", "one [two]"],
      [0, "accept", "[one two three]"],
      undefined,
      [1, "indent", "one [two]"],
      undefined,
      [0, "undo", ""],
      [0, "undo", ""],
    ],
    ["ind: one two three", "one two three"],
  ],
  [
    "a deletion when the other rejects the same one",
    [
      [0, "strike", "one [two]"],
      [0, "reject", "one [two]"],
      [1, "strike", "[one two]"],
    ],
    [" three", "one two three"],
  ],
  [
    "new words when the other takes back theirs behind them",
    [
      [0, "type", "one |two"],
      [0, "reject", "one [X]two"],
      [1, "type", "thr|ee"],
      [1, "type", "|thr"],
      [1, "type", "o|ne"],
    ],
    ["oXne two XthrXee", "one two three"],
  ],
  [
    "new words beside struck ones when the other accepts all there, and takes that back",
    [
      [1, "strike", "o[ne two ]three"],
      undefined,
      [0, "type", "one| two"],
      undefined,
      [1, "accept", "o[neX two ]three"],
      [0, "type", "X| two"],
      [0, "type", "two |three"],
      undefined,
      [1, "undo", ""],
    ],
    ["oXXXthree", "one two three"],
  ],
];

/** Returns what the text says once it was saved and opened anew, and all is accepted there, or else rejected. */
export async function proposeTogether(turns: readonly Turn[]): Promise<string[]> {
  const text = new SharedText(await documentPackage("<w:p><w:r><w:t>one two three</w:t></w:r></w:p>"));
  // Holds each pair of results as one string. If both users read the same in both passes, a single
  // pair is left; each other outcome adds two more texts to what is returned, so a disagreement
  // shows as a longer list.
  const read = new Set<string>();
  // Who of them has the last word depends on who is first, and on chance.
  for (const first of [0, 1]) {
    const users = [text.open(), text.open()] as const;
    // With first = 1 this becomes meet(users[1], users[0]). The turns still find their user by the
    // fixed index, so the scene itself stays the same in both passes.
    const meet = () => text.meet(users[first]!, users[1 - first]!);
    for (const turn of turns) {
      if (turn) users[turn[0]].edit(turn[2], acts[turn[1]]);
      else await meet();
    }
    // Without this last meeting, whatever was done since the previous one would be known to one
    // user only, and the two would differ for that reason alone.
    await meet();
    for (const user of users) {
      const texts = (["accept", "reject"] as const).map((verdict) =>
        user.run(() => {
          const saved = user.editor.save();
          // Each verdict gets an editor of its own, so the text that is read comes from the saved
          // document and not from the user's open one.
          const editor = new TestEditor(saved);
          settleAllRevisions(verdict);
          return formattedText(editor);
        }),
      );
      // A Set compares arrays by identity, so equal pairs would pile up if they were not turned
      // into strings first.
      read.add(JSON.stringify(texts));
    }
    for (const user of users) user.close();
    text.forget();
  }
  return [...read].flatMap((texts) => JSON.parse(texts));
}

/** The text with the tags of its formats: "one two(b u) three". */
function formattedText({ savedBody }: TestEditor): string {
  // Matches only elements that close themselves. A run whose properties still hold a nested record
  // of a change is not found at all, which is why the revisions must be settled before.
  const properties = "((?:<w:\\w+[^>]*/>)*)";
  // Keeps the names in document order and drops their attributes: bold followed by underline gives
  // "b u". Absent properties give no tags.
  const tagsIn = (xml = "") => Array.from(xml.matchAll(/<w:(\w+)/g), ([, tag]) => tag).join(" ");
  const runs: { format: string; letters: string }[] = [];
  for (const [, format, letters] of savedBody.matchAll(
    RegExp(`<w:r>(?:<w:rPr>${properties}</w:rPr>|<w:rPr/>)?<w:t>([^<]*)`, "g"),
  )) {
    // Joins neighbours of the same format, so that it doesn't matter into how many runs an edit
    // has split the words.
    const last = runs.at(-1);
    if (last?.format === tagsIn(format)) last.letters += letters;
    else runs.push({ format: tagsIn(format), letters: letters! });
  }
  // Looks at the first match only, which is enough for a text of one paragraph.
  const paragraph = tagsIn(RegExp(`<w:pPr>${properties}</w:pPr>`).exec(savedBody)?.[1]);
  const text = runs.map(({ format, letters }) => (format ? `${letters}(${format})` : letters)).join("");
  return paragraph ? `${paragraph}: ${text}` : text;
}
