import { commandManager } from "@zorvy/document-editor/editing";
import {
  deleteBackward,
  randomCommands,
  revisionMode,
  settleAllRevisions,
  settleSelection,
  typeText,
} from "@zorvy/document-editor/testing";
import { localSession } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { Dice } from "@zorvy/utils/testing";
import { type DocumentNode, nodesBetween, ParagraphGlyphIdentity, TextIdentity } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import { pairsDocument } from "./pairsOfEdits.ts";
import { SharedText, type TextUser } from "./SharedText.ts";

type Verdict = Parameters<typeof settleAllRevisions>[0];
type Settlement = readonly [verdict: Verdict, selection: string];

const ALL = "";

/** One of each kind of tracked change in the document, as a user selects it. */
export const trackedChanges = {
  "a replaced word": "a[bcde]f",
  "a new paragraph": "g[h¶]i",
  "a paragraph that was joined with the next": "j[k¶]l",
  "letters that were made bold": "[mn]",
  "a new row": "[op¶]",
  "a deleted row": "[qr¶]",
  "a new break": "u[↵]v",
};

/** A text with all of these, in which everybody tracks changes. */
export async function shareTrackedText(): Promise<SharedText> {
  let id = 1;
  const mark = (tag: string, content = "") =>
    `<w:${tag} w:id="${id++}" w:author="A" w:date="2024-05-01T10:00:00Z">${content}</w:${tag}>`;
  const run = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
  const paragraph = (content: string, glyph = "") => `<w:p><w:pPr><w:rPr>${glyph}</w:rPr></w:pPr>${content}</w:p>`;
  const deleted = (text: string) => mark("del", `<w:r><w:delText>${text}</w:delText></w:r>`);
  const row = (content: string, change = "") =>
    `<w:tr><w:trPr>${change}</w:trPr><w:tc>${paragraph(content)}</w:tc></w:tr>`;
  const source = await documentPackage(
    [
      paragraph(run("a") + deleted("bc") + mark("ins", run("de")) + run("f")),
      paragraph(run("gh"), mark("ins")),
      paragraph(run("i")),
      paragraph(run("jk"), mark("del")),
      paragraph(run("l")),
      paragraph(`<w:r><w:rPr><w:b/>${mark("rPrChange", "<w:rPr/>")}</w:rPr><w:t>mn</w:t></w:r>`),
      `<w:tbl><w:tblGrid><w:gridCol/></w:tblGrid>${row(mark("ins", run("op")), mark("ins"))}${row(deleted("qr"), mark("del"))}${row(run("st"))}</w:tbl>`,
      paragraph(`${run("u")}${mark("ins", "<w:r><w:br/></w:r>")}${run("v")}`),
    ].join(""),
  );
  return new SharedText(source, undefined, ({ settings }) => {
    settings.trackRevisions = true;
  });
}

/**
 * Lets two users accept or reject a change, or all, without knowing of each other. Returns what is wrong then: copies that differ, and a
 * text that isn't the one that comes out when who accepts is first, and the other knows of that.
 */
export async function findVerdictFaults(text: SharedText, change: string): Promise<string[]> {
  const faults: string[] = [];
  const verdicts: Verdict[] = ["accept", "reject"];
  const pairs = [change, ALL].flatMap((other) =>
    verdicts.flatMap((one) =>
      verdicts.map((two): [Settlement, Settlement] => [
        [one, change],
        [two, other],
      ]),
    ),
  );
  for (const pair of pairs) {
    const expected = await settleInTurn(text, [...pair].sort());
    for (const order of [pair, [...pair].reverse()]) {
      const fault = await settleAtOnce(text, order, expected);
      if (fault) faults.push(`${JSON.stringify(order)}: ${fault}`);
    }
  }
  return faults;
}

const edits = {
  "types there": () => typeText("X"),
  "begins a paragraph there": () => typeText("\n"),
  "deletes there": deleteBackward,
  "formats there": () => randomCommands.toggleFontStyle!.run(new Dice(1)),
};

/**
 * Lets one user accept or reject a change, or all, and undo that after another one, who knew of it, has edited there. Returns where rejecting
 * all then doesn't give what it has given at first, and where accepting all doesn't keep the other words.
 */
export async function findUndoneVerdictFaults(text: SharedText, change: string): Promise<string[]> {
  const faults: string[] = [];
  const expected = { accept: await settledText(text, "accept"), reject: await settledText(text, "reject") };
  const [before, behind] = [change[0]!, change.at(-1)!];
  for (const verdict of ["accept", "reject"] as const) {
    for (const selection of [change, ALL]) {
      for (const [name, edit] of Object.entries(edits)) {
        const [one, other] = [text.open(), text.open()];
        settle(one, [verdict, selection]);
        await text.meet(one, other);
        other.run(() => {
          service.instantiate(revisionMode);
          const at = Math.max(0, other.text.indexOf(before === "[" ? change[1]! : before));
          const end = behind === "]" ? at + 1 : other.text.indexOf(behind);
          other.editor.selectAt(Math.ceil((at + end) / 2), name === "formats there" ? end : undefined);
          edit();
          commandManager.finishGrouping();
        });
        await text.meet(other, one);
        one.run(() => commandManager.undo());
        await text.meet(one, other);
        const what = `${verdict} ${selection || "all"}, another ${name}`;
        const rejected = await settledText(text, "reject");
        if (rejected !== expected.reject) faults.push(`${what}: ${rejected} in place of ${expected.reject}`);
        const accepted = (await settledText(text, "accept")).replace("X", "");
        if (name === "types there" && accepted !== expected.accept)
          faults.push(`${what}: ${accepted} in place of ${expected.accept}`);
        close(text, [one, other]);
      }
    }
  }
  return faults;
}

const changes = {
  accept: () => settleAllRevisions("accept"),
  reject: () => settleAllRevisions("reject"),
  delete: deleteBackward,
  replace: () => typeText("Z"),
};

type BesideChange = readonly [
  place: string,
  words: string,
  change: keyof typeof changes,
  selection?: string,
  /** Whether the writer knows already that changes are tracked. */
  isTracked?: boolean,
];

/**
 * Lets one user write into an insertion while another one, who doesn't know that yet, settles or strikes out what is there. Returns the
 * words with what is marked in them then, when the writing is undone, when the change is undone instead, and when all is accepted.
 */
export async function writeBesideChange(...edits: BesideChange): Promise<string[]> {
  const [seen, others] = [await writeInTurn(edits, false), await writeInTurn(edits, true)];
  return `${seen}` === `${others}` ? seen : [...seen, "or else", ...others];
}

/** All pages put edits that are made at once into one order. Either can be the later one. */
async function writeInTurn(
  [place, words, change, selection = "|", isTracked = true]: BesideChange,
  isWritingLater: boolean,
): Promise<string[]> {
  const text = new SharedText(await pairsDocument());
  const [anna, boris] = [text.open(), text.open()];
  for (const user of [anna, boris]) {
    user.run(() => {
      localSession.userName = user === anna ? "Anna" : "Boris";
    });
  }
  const meet = async () => {
    await text.meet(anna, boris);
    const [words, others] = [anna, boris].map((user) => user.run(() => markedWords(user.editor.document)));
    return words === others ? words! : `${words} is not ${others}`;
  };
  boris.edit("ghi|", () => typeText(`${place}${selection}`.includes("¶") ? "AB\n" : "AB"));
  await text.meet(boris, anna);
  (isWritingLater ? boris : anna).edit("yz|", () => typeText("-"));
  boris.edit(place, () => typeText(words), isTracked);
  anna.edit(selection, changes[change]);
  const first = await meet();
  const seen = [first];
  for (const user of [boris, anna]) {
    user.run(() => commandManager.undo());
    seen.push(await meet());
    user.run(() => commandManager.redo());
    const again = await meet();
    if (again !== first) seen.push(`${again} when that is done again`);
  }
  anna.edit("|", changes.accept);
  seen.push(await meet());
  for (const user of [anna, boris]) user.close();
  return seen;
}

/**
 * Lets one strike out a letter that another has typed, while a third rejects it and its author types on behind it. Returns the words with what is
 * marked in them once the third has undone that.
 */
export async function undoRejectedStruck(): Promise<string[]> {
  const text = new SharedText(await pairsDocument());
  const users = ["Anna", "Boris", "Clara"].map((name) => {
    const user = text.open();
    user.run(() => {
      localSession.userName = name;
    });
    return user;
  });
  const [anna, boris, clara] = users as [TextUser, TextUser, TextUser];
  clara.edit("jkl|", () => typeText("AB"));
  await text.meet(...users);
  anna.edit("A[B]", deleteBackward);
  boris.edit("[AB]", () => settleSelection("reject"));
  clara.edit("AB|", () => typeText("C"));
  await text.meet(...users);
  boris.run(() => commandManager.undo());
  await text.meet(...users);
  const read = users.map((user) => user.run(() => markedWords(user.editor.document)));
  for (const user of users) user.close();
  return read;
}

/** What stands between the first paragraph and "mno", with what is marked as inserted in brackets, and as deleted in braces. */
function markedWords(document: DocumentNode): string {
  const words = Array.from(nodesBetween(document.head!, document.tail!), (node) => {
    const text = TextIdentity.is(node) ? node.value : ParagraphGlyphIdentity.is(node) ? "¶" : "";
    const inserted = node.ins && text ? `[${text}]` : text;
    return node.del && text ? `{${inserted}}` : inserted;
  }).join("");
  return words.slice("abcdef¶".length, words.indexOf("mno")).replaceAll(/\]\[|\}\{|\]\}\{\[/g, "");
}

/** What comes out each time, in the order of `writeBesideChange`. */
export const besideChanges: readonly (readonly [BesideChange, readonly string[]])[] = [
  [
    ["ghiAB|", "XY", "accept"],
    ["ghiAB[XY]jkl¶", "ghiABjkl¶", "ghi[ABXY]jkl¶", "ghiABXYjkl¶"],
  ],
  [
    ["ghiA|B", "\nXY", "accept"],
    ["ghiA[¶XY]Bjkl¶", "ghiABjkl¶", "ghi[A¶XYB]jkl¶", "ghiA¶XYBjkl¶"],
  ],
  [
    ["ghiA|B", "XY", "reject"],
    ["ghi[XY]jkl¶", "ghijkl¶", "ghi[AXYB]jkl¶", "ghiXYjkl¶"],
  ],
  [
    ["ghiAB|¶", "\nXY", "accept"],
    ["ghiAB[¶XY]¶jkl¶", "ghiAB¶jkl¶", "ghi[AB¶XY¶]jkl¶", "ghiAB¶XY¶jkl¶"],
  ],
  [
    ["ghiAB|¶", "\nXY", "reject"],
    ["ghi[¶XY]jkl¶", "ghijkl¶", "ghi[AB¶XY¶]jkl¶", "ghi¶XYjkl¶"],
  ],
  [
    ["ghiA|B", "XY", "delete", "ghi[AB]jkl"],
    ["ghi{[A]}[XY]{[B]}jkl¶", "ghi{[AB]}jkl¶", "ghi[AXYB]jkl¶", "ghiXYjkl¶"],
  ],
  [
    ["ghiAB|", "XY", "replace", "g[hiABj]kl"],
    ["g{hi[AB]}[XY]{j}[Z]kl¶", "g{hi[AB]j}[Z]kl¶", "ghi[ABXY]jkl¶", "gXYZkl¶"],
  ],
  [
    ["ghiA|B", "\nXY\n", "delete", "g[hiAB¶j]kl"],
    ["g{hi[A]}[¶XY¶]{[B¶]j}kl¶", "g{hi[AB¶]j}kl¶", "ghi[A¶XY¶B¶]jkl¶", "g¶XY¶kl¶"],
  ],
  [
    ["j|k", "\nXY", "delete", "[jkl¶]mno", false],
    ["ghi[AB¶]{j¶}XY{kl}¶", "ghi[AB¶]{jkl¶}", "ghi[AB¶]j¶XYkl¶", "ghiAB¶XY¶"],
  ],
  [
    ["j|k", "XY", "delete", "[jkl¶]mno"],
    ["ghi[AB¶]{j}[XY]{kl}¶", "ghi[AB¶]{jkl¶}", "ghi[AB¶]j[XY]kl¶", "ghiAB¶XY¶"],
  ],
  [
    ["j|k", "XY", "delete", "gh[iAB¶jkl¶]mno"],
    ["gh{i[AB¶]j}[XY]{kl¶}", "gh{i[AB¶]jkl¶}", "ghi[AB¶]j[XY]kl¶", "ghXY"],
  ],
  [
    ["jkl|", "\nXY", "delete", "[jkl¶]mno"],
    ["ghi[AB¶]{jkl¶}[XY¶]", "ghi[AB¶]{jkl¶}", "ghi[AB¶]jkl¶[XY¶]", "ghiAB¶XY¶"],
  ],
  [
    ["j|k", "\n", "delete", "[jkl¶]mno"],
    ["ghi[AB¶]{j[¶]kl¶}", "ghi[AB¶]{jkl¶}", "ghi[AB¶]j[¶]kl¶", "ghiAB¶"],
  ],
];

/** What is left when somebody who opens the text accepts or rejects all. Nobody else hears of that. */
async function settledText(text: SharedText, verdict: Verdict): Promise<string> {
  const user = text.open();
  await user.receive();
  settle(user, [verdict, ALL]);
  const settled = user.text;
  user.close();
  return settled;
}

async function settleInTurn(text: SharedText, settlements: readonly Settlement[]): Promise<string> {
  const users = settlements.map(() => text.open());
  for (const [index, user] of users.entries()) {
    await user.synchronize();
    settle(user, settlements[index]!);
    await user.synchronize();
  }
  const expected = contentOf(users.at(-1)!);
  close(text, users);
  return expected;
}

async function settleAtOnce(
  text: SharedText,
  settlements: readonly Settlement[],
  expected: string,
): Promise<string | undefined> {
  const users = settlements.map(() => text.open());
  const [one, other] = users as [TextUser, TextUser];
  const start = contentOf(one);
  for (const [index, user] of users.entries()) settle(user, settlements[index]!);
  const check = (what: string) => {
    if (one.state !== other.state) return `${contentOf(one)} is not ${contentOf(other)}`;
    return contentOf(one) === what ? undefined : `${contentOf(one)} in place of ${what}`;
  };
  await text.meet(...users);
  let fault = check(expected);
  for (const user of users) {
    user.undoAll();
    await text.meet(...users);
  }
  fault ??= check(start);
  close(text, users);
  return fault;
}

function close(text: SharedText, users: readonly TextUser[]): void {
  for (const user of users) user.close();
  text.forget();
}

function settle(user: TextUser, [verdict, selection]: Settlement): void {
  user.run(() => {
    service.instantiate(revisionMode);
    if (selection === ALL) settleAllRevisions(verdict);
    else if (user.text.includes(selection.replace(/[[\]]/g, ""))) {
      user.editor.select(selection);
      settleSelection(verdict);
    }
  });
}

/** The text, and how many changes it still has. */
function contentOf(user: TextUser): string {
  return user.run(() => `${user.text} ${[...user.editor.document.revisions.revisions].length}`);
}
