/*
 * Runs edits on a small two-paragraph document and compares the text and properties that a
 * `DocumentTree` ends up with. An edit is a function that gets a tree and an event id and returns
 * the controls of what it did. With these controls, a test takes an event out of the tree with
 * `retreat`, brings it back with `advance`, reverts it with `undo` or gives it up with `release`.
 * `merge` uses the first two to imitate two users who haven't seen each other's events, and fails
 * a test when the two orders of arrival give different documents. Later tests call the tree
 * directly where they need exact event ids, a third user or special options.
 */
import { describe, expect, it } from "vitest";
import type { Control } from "../controls/Control.ts";
import type { CollectionType } from "../sequences/createSequence.ts";
import { DocumentTree } from "./DocumentTree.ts";
import type { NewNode } from "./NodeStore.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";

/**
 * The event id is passed in instead of being fixed here, so that the same operation can run in two
 * trees, or for two users, under the id that fits there. The returned controls are what makes it
 * possible to retreat or undo the operation later.
 */
type Operation = (tree: DocumentTree, opId: string) => Control[];

const text = (id: string, value: string): NewNode => ({ id, meta: { isText: true, text: value } });
const paragraph = (id: string, ...children: NewNode[]): NewNode => ({ id, meta: {}, children });
/** A row, cell or paragraph: at least one of each kind is always shown. */
const needed = (id: string, ...children: NewNode[]): NewNode => ({ id, meta: { isNeeded: true }, children });

/** Returns the texts, separated by bars, of paragraphs that are separated by slashes. */
function show(tree: DocumentTree): string {
  // Anything that isn't a text, such as a marker or a paragraph inside a paragraph, appears as a
  // star. This is how the test with two paragraphs moved into each other gets "gh|*".
  const content = (node: ReplicaNode): string => (node.isText ? tree.textOf(node.id) : "*");
  const paragraphs = [...tree.getNode("qix:root")!.children()];
  // Empty content stays visible in the result: a paragraph without text leaves two spaces between
  // the slashes, as in "abcdef /  / gh", and an empty text leaves a bar with nothing next to it,
  // as in "abcdefY|". An expectation therefore also fixes how the text is divided into nodes,
  // unless a test removes the bars first.
  return paragraphs.map((paragraph) => Array.from(paragraph.children(), content).join("|")).join(" / ");
}

function open(collectionType?: CollectionType): DocumentTree {
  const tree = new DocumentTree({ collectionType });
  // The ids and texts here are the basis of the indexes in the tests: `x` has six characters, so 6
  // is its end, and `y` begins the next paragraph. `show` gives "abcdef / gh" for the untouched
  // document.
  tree.addRoot({
    id: "qix:root",
    meta: {},
    children: [paragraph("qix:a", text("x", "abcdef")), paragraph("qix:b", text("y", "gh"))],
  });
  return tree;
}

/**
 * Lets two users edit the same document concurrently, and merges their events in both orders. Both know the operations
 * in `before`.
 */
function merge(first: readonly Operation[], second: readonly Operation[], before: readonly Operation[] = []) {
  // Two separate trees stand for two replicas. The first one receives the events of `first` before
  // those of `second`, the other one the other way round.
  const [one, two] = [open(), open()];
  // Event ids count on from the shared operations. With two operations in `before`, both users
  // begin at 3, with "3.anna/0" and "3.boris/0", so the numbers alone don't tell whose edit came
  // first. A user who has done more operations gets higher numbers from then on, which some cases
  // below depend on.
  const run = (tree: DocumentTree, operations: readonly Operation[], page: string, done = before.length) => {
    // A set keeps the order in which controls were added and holds a control once, even if several
    // operations hand over the same one. Retreating or advancing one twice would no longer match
    // the state of the tree.
    const controls = new Set<Control>();
    for (const [index, operation] of operations.entries()) {
      for (const control of operation(tree, `${done + index + 1}.${page}/0`)) control.collectToSet(controls);
    }
    return controls;
  };
  // The shared operations stay applied, and their controls are dropped: neither user takes them
  // back, so both sets of concurrent edits start from the same text.
  for (const tree of [one, two]) run(tree, before, "both", 0);
  const controls = run(one, first, "anna");
  // Anna's events have to be out of the tree before Boris's operations run. Otherwise his indexes
  // and node ids would refer to a document that already contains her edits, and the two would be
  // consecutive instead of concurrent.
  for (const control of controls) control.retreat();
  const others = run(one, second, "boris");
  // From here on, the first tree contains the events of both users, and the result has to reflect
  // both intentions.
  for (const control of controls) control.advance();
  const known = run(two, second, "boris");
  for (const control of known) control.retreat();
  run(two, first, "anna");
  for (const control of known) control.advance();
  // Every test that calls `merge` checks here that the order of arrival makes no difference,
  // before it looks at the expected text. If this fails, the rules for concurrent edits depend on
  // something that differs between replicas.
  expect(show(two)).toBe(show(one));
  // Only the first tree is handed out, with the controls that belong to it. Later operations and
  // undos in a test therefore act on that tree and aren't compared with the second one.
  return { tree: one, controls: [...controls], others };
}

/**
 * Takes two steps, because a paragraph can only start at a node: the text is first cut at the
 * index, then the new half begins the next paragraph. `enter(2)` turns "abcdef / gh" into "ab /
 * cdef / gh", with `z` for "cdef" and `qix:c` for its paragraph. `enter(6)` leaves `z` empty.
 * Other ids are needed when both users split, or when one does so twice.
 */
const enter = (index: number, id = "x", half = "z", next = "qix:c"): Operation[] => [
  (tree, opId) => tree.splitText(opId, id, index, half),
  (tree, opId) => tree.split(opId, half, next),
];
/**
 * The index counts in the text as that user has it at the time. Typing a word therefore takes
 * rising indexes, such as 2, 3 and 4 for "KLM".
 */
const type =
  (index: number, value: string, id = "x"): Operation =>
  (tree, opId) =>
    tree.insertText(opId, id, index, value);
/** Inserts a separate text into the middle of another one. */
const write = (index: number, value: string, id = "x"): Operation[] => [
  (tree, opId) => tree.splitText(opId, id, index, "w"),
  (tree, opId) => tree.insert(opId, id, text("v", value)),
];
/**
 * The second index is relative to the first cut, because `first` already begins at `from`. `cut(2,
 * 5, "m", "n")` splits "abcdef" at 2 and the remaining "cdef" at 3, which gives "ab", "cde" in `m`
 * and "f" in `n`.
 */
const cut = (from: number, to: number, first: string, second: string): Operation[] => [
  (tree, opId) => tree.splitText(opId, "x", from, first),
  (tree, opId) => tree.splitText(opId, first, to - from, second),
];
/**
 * Deletes several nodes within one event, so they share an id, and returns the controls of each
 * deletion in one list.
 */
const remove =
  (...ids: string[]): Operation =>
  (tree, opId) =>
    ids.flatMap((id) => tree.delete(opId, id));
/**
 * Formatting a range means cutting it out first, since a property belongs to a whole node. After
 * `bold(2, 4, "m", "n")`, `m` has "cd" and the property `b`, while "ab" and "ef" have none.
 */
const bold = (from: number, to: number, first: string, second: string): Operation[] => [
  ...cut(from, to, first, second),
  (tree, opId) => tree.update(opId, first, ["b"], true),
];

describe("concurrent edits of two users", () => {
  // Once `z` is deleted, the new paragraph has no text left to insert after. The id "qix:h/c"
  // stands for the start of `qix:c` instead, so "X" still gets a place in it. `beginAbove` derives
  // such an id from the id of a paragraph by putting "h/" after the colon.
  const enterAtEnd: Operation[] = [
    ...enter(6),
    (tree, opId) => tree.delete(opId, "z"),
    (tree, opId) => tree.insert(opId, "qix:h/c", text("v", "X")),
  ];
  /** Inserts a new paragraph before a text. The paragraph of that text keeps its id. */
  const beginAbove = (next: string, parent: string, id: string, value: string): Operation[] => [
    (tree, opId) => tree.split(opId, next, "qix:g"),
    (tree, opId) => tree.insert(opId, parent.replace(":", ":h/"), text(id, value)),
  ];
  // Inserts a whole paragraph after the first one, unlike `enter`, which makes one by splitting.
  // Both ways have to survive when the other user joins the paragraphs around the place.
  const put: Operation = (tree, opId) => tree.insert(opId, "qix:a", paragraph("qix:d", text("v", "X")));

  // A row has a title, the edits of Anna, those of Boris, the expected text and optionally what
  // both knew before. In the first row, Anna splits at 2 while Boris types "X" at 4, between "d"
  // and "e". His character has to follow its neighbours into the new paragraph, where it is at
  // index 2: "ab / cdXef / gh".
  it.each<[string, Operation[], Operation[], string, Operation[]?]>([
    ["text after a split moves to the new paragraph", enter(2), [type(4, "X")], "ab / cdXef / gh"],
    ["text at the position of a split moves to the new paragraph", enter(2), [type(2, "X")], "ab / Xcdef / gh"],
    ["text at the end stays when a new paragraph starts there", enter(6), [type(6, "X")], "abcdefX /  / gh"],
    ["two concurrent splits keep the order of the text", enter(4), enter(2, "x", "w", "qix:d"), "ab / cd / ef / gh"],
    [
      "words typed at the same position aren't interleaved",
      [type(2, "K"), type(3, "L"), type(4, "M")],
      [type(2, "U"), type(3, "V"), type(4, "W")],
      "abKLMUVWcdef / gh",
    ],
    [
      "text in a deleted word keeps its position when the texts around it are joined",
      [...bold(2, 4, "m", "n"), (tree, opId) => tree.delete(opId, "m"), (tree, opId) => tree.union(opId, "x", "n")],
      [type(3, "X")],
      "abXef / gh",
    ],
    [
      "a join includes text that was typed at its position",
      [(tree, opId) => tree.union(opId, "qix:a")],
      [type(6, "X"), type(0, "Y", "y")],
      "abcdefX|Ygh",
    ],
    [
      "text that is inserted into a text keeps its position when that is joined with the previous one",
      [(tree, opId) => tree.union(opId, "qix:a"), (tree, opId) => tree.union(opId, "x")],
      [type(2, "i", "y"), type(3, "j", "y"), ...write(1, "X", "y")],
      "abcdefg|X|hij",
    ],
    [
      "text that was joined with both halves of a text stays between them when another user splits that before it",
      [...write(4, "X"), (tree, opId) => tree.union(opId, "x"), (tree, opId) => tree.union(opId, "x")],
      [type(0, "1"), type(1, "2"), type(2, "3"), type(3, "4"), (tree, opId) => tree.splitText(opId, "x", 6, "m")],
      "1234ab|cdXef / gh",
    ],
    [
      "the end of a joined text stays after the rest when a new paragraph starts before both",
      [
        (tree, opId) => tree.union(opId, "qix:a"),
        (tree, opId) => tree.union(opId, "x"),
        (tree, opId) => tree.splitText(opId, "x", 7, "w"),
      ],
      [type(0, "1"), type(1, "2"), type(2, "3"), ...enter(0)],
      " / 123abcdef|g|h",
    ],
    [
      "a paragraph that starts before a joined text gets all of it, although the other user has split it",
      [
        (tree, opId) => tree.union(opId, "qix:a"),
        (tree, opId) => tree.union(opId, "x"),
        (tree, opId) => tree.splitText(opId, "x", 7, "w"),
      ],
      [type(0, "1"), type(1, "2"), type(2, "3"), (tree, opId) => tree.split(opId, "y", "qix:d")],
      "123abcdef /  / g|h",
    ],
    [
      "paragraphs keep the order of their texts if one user joins and splits them, and the other starts a new one there",
      [(tree, opId) => tree.union(opId, "qix:a"), (tree, opId) => tree.union(opId, "x"), ...enter(7)],
      [type(0, "1"), type(1, "2"), type(2, "3"), type(3, "4"), (tree, opId) => tree.split(opId, "y", "qix:d")],
      "1234abcdef /  / g / h",
    ],
    [
      "text inserted after a joined text stays after all of it if both users have joined it",
      [(tree, opId) => tree.union(opId, "qix:a"), (tree, opId) => tree.union(opId, "x")],
      [
        (tree, opId) => tree.union(opId, "qix:a"),
        type(0, "1"),
        (tree, opId) => tree.union(opId, "x"),
        (tree, opId) => tree.insert(opId, "x", text("v", "X")),
      ],
      "1abcdefgh|X",
    ],
    [
      "a paragraph between the halves of another one stays there when that is joined with the previous one",
      [(tree, opId) => tree.union(opId, "qix:a")],
      [...enter(1, "y"), (tree, opId) => tree.insert(opId, "qix:b", paragraph("qix:d", text("v", "X")))],
      "abcdef|g / X / h",
    ],
    [
      "a paragraph between two that the other user joins stays there, even if the first one has a new id",
      [(tree, opId) => tree.union(opId, "qix:a")],
      [type(0, "1"), ...enter(1), (tree, opId) => tree.insert(opId, "qix:c", paragraph("qix:d", text("v", "X")))],
      "1 / abcdef / X / gh",
    ],
    [
      "a paragraph after two that both users join stays after them",
      [(tree, opId) => tree.union(opId, "qix:a")],
      [(tree, opId) => tree.union(opId, "qix:a"), put],
      "abcdef|gh / X",
    ],
    [
      "a paragraph between two stays there if the other user joins them and inserts another one after both",
      [(tree, opId) => tree.union(opId, "qix:a"), put],
      [...[type(0, "1"), type(1, "2")], (tree, opId) => tree.insert(opId, "qix:a", paragraph("qix:e", text("w", "Y")))],
      "12abcdef / Y / gh / X",
    ],
    [
      "text inserted into an emptied paragraph stays before the next one if the other user joins both and splits them",
      [
        (tree, opId) => tree.union(opId, "qix:a"),
        (tree, opId) => tree.union(opId, "qix:a"),
        ...enter(1, "y", "w", "qix:d"),
      ],
      [
        ...[type(0, "1"), type(1, "2"), type(2, "3"), type(3, "4")],
        (tree, opId) => tree.delete(opId, "z"),
        (tree, opId) => tree.insert(opId, "qix:h/c", text("v", "X")),
      ],
      "1234ab|X|g / h",
      enter(2),
    ],
    [
      "text inserted into the emptied first half of a paragraph stays before the second if the other user joins them with the previous one",
      [(tree, opId) => tree.union(opId, "qix:a")],
      [
        ...enter(2, "z", "w", "qix:d"),
        (tree, opId) => tree.delete(opId, "z"),
        (tree, opId) => tree.insert(opId, "qix:h/c", text("v", "X")),
      ],
      "ab|X / ef / gh",
      enter(2),
    ],
    [
      "text inserted into an emptied first half stays before the second if the other user deletes the start of the paragraph",
      [(tree, opId) => tree.delete(opId, "z"), (tree, opId) => tree.union(opId, "qix:a")],
      [
        ...[type(2, "Y", "z"), ...enter(2, "z", "u", "qix:d")],
        (tree, opId) => tree.delete(opId, "z"),
        (tree, opId) => tree.insert(opId, "qix:h/c", text("v", "X")),
      ],
      "ab|X / Y|ef / gh",
      [...enter(2), (tree, opId) => tree.splitText(opId, "z", 2, "w")],
    ],
    [
      "paragraphs that start on both sides of a paragraph mark stay there if the other user deletes it",
      [(tree, opId) => tree.union(opId, "qix:a"), (tree, opId) => tree.union(opId, "x")],
      [...enterAtEnd, ...beginAbove("y", "qix:b", "w", "Y")],
      "abcdef / X / Y / gh",
    ],
    [
      "a new paragraph and one inserted as a whole stay between two that the other user joins",
      [(tree, opId) => tree.union(opId, "qix:a"), (tree, opId) => tree.union(opId, "x")],
      [type(0, "Y", "y"), ...enter(1, "y"), put],
      "abcdef / X / Y / gh",
    ],
    [
      "paragraphs between others stay there if the other user joins several of these one after the other",
      [
        (tree, opId) => tree.union(opId, "qix:b"),
        (tree, opId) => tree.union(opId, "qix:a"),
        (tree, opId) => tree.union(opId, "x"),
      ],
      [...enterAtEnd, ...beginAbove("u", "qix:e", "w", "Y")],
      "abcdef / X / gh / Y / ij",
      [(tree, opId) => tree.insert(opId, "qix:b", paragraph("qix:e", text("u", "ij")))],
    ],
    [
      "text inserted at the end of a text stays before the next one if these are joined",
      [(tree, opId) => tree.union(opId, "qix:a"), (tree, opId) => tree.union(opId, "x")],
      [type(6, "g"), type(7, "h"), (tree, opId) => tree.insert(opId, "x", text("v", "X"))],
      "abcdefgh|X|gh",
    ],
    [
      "text inserted at the start of the next paragraph stays before its text if the paragraphs are joined",
      [(tree, opId) => tree.union(opId, "qix:a"), (tree, opId) => tree.union(opId, "x")],
      [type(6, "g"), type(7, "h"), (tree, opId) => tree.insert(opId, "qix:h/b", text("v", "X"))],
      "abcdefgh|X|gh",
    ],
    [
      "a new paragraph between two stays there if these are joined",
      [(tree, opId) => tree.union(opId, "qix:a"), (tree, opId) => tree.union(opId, "x")],
      [type(6, "g"), type(7, "h"), (tree, opId) => tree.split(opId, "y", "qix:d")],
      "abcdefgh /  / gh",
    ],
    [
      "a paragraph inserted between two stays there if these are joined and split",
      [(tree, opId) => tree.union(opId, "qix:a"), (tree, opId) => tree.union(opId, "x"), ...enter(7)],
      [type(0, "1"), type(1, "2"), type(2, "3"), type(3, "4"), type(4, "5"), put],
      "12345abcdef / X / g / h",
    ],
    [
      "a paragraph inserted between two stays there if these are joined with an empty one",
      [
        (tree, opId) => tree.delete(opId, "y"),
        (tree, opId) => tree.union(opId, "qix:a"),
        (tree, opId) => tree.union(opId, "qix:a"),
      ],
      [type(0, "1"), type(1, "2"), type(2, "3"), put],
      "123abcdef / X / ij",
      [(tree, opId) => tree.insert(opId, "qix:b", paragraph("qix:e", text("u", "ij")))],
    ],
    ...[[], [1, 2, 3].map((index) => type(0, `${index}`))].map(
      (typed): [string, Operation[], Operation[], string, Operation[]] => [
        `text typed into a deleted table stays between the texts around it if ${typed.length ? "it is typed later" : "these are joined"}`,
        [(tree, opId) => tree.delete(opId, "qix:d"), (tree, opId) => tree.union(opId, "qix:a")],
        [...typed, type(1, "Y", "v")],
        `${typed.length ? "321" : ""}abcdef / Y / gh`,
        [put],
      ],
    ),
    [
      "text inserted into an empty paragraph stays after the previous one if these are joined",
      [(tree, opId) => tree.delete(opId, "y"), (tree, opId) => tree.union(opId, "qix:a")],
      [
        ...enter(2),
        (tree, opId) => tree.delete(opId, "y"),
        (tree, opId) => tree.insert(opId, "qix:h/b", text("v", "X")),
      ],
      "ab / cdef|X",
    ],
    [
      "moving two nodes into each other loses no text",
      [(tree, opId) => tree.move(opId, "qix:a", "y")],
      [(tree, opId) => tree.move(opId, "qix:b", "x")],
      "gh|*",
    ],
    [
      "a moved word includes text that was inserted into it with another format",
      [...cut(2, 5, "m", "n"), (tree, opId) => tree.move(opId, "m", "y")],
      write(3, "X"),
      "ab|f / gh|c|X|de",
    ],
    [
      "text inserted after a text stays there if the other user starts another format in the middle",
      [type(6, "g"), type(7, "h"), (tree, opId) => tree.insert(opId, "x", text("n", "N"))],
      write(3, "X"),
      "abc|X|defgh|N / gh",
    ],
    [
      "a restored node has its new text, next to concurrent typing in the old one",
      [(tree, opId) => tree.delete(opId, "x"), (tree, opId) => tree.insert(opId, "y", text("x", "new"))],
      [type(2, "X")],
      " / gh|newX",
    ],
    [
      "the first of two nodes with the same id keeps it",
      [(tree, opId) => tree.insert(opId, "y", text("z", "first"))],
      [(tree, opId) => tree.insert(opId, "x", paragraph("qix:c", text("z", "second")))],
      "abcdef / gh|first",
    ],
    [
      "a text that both users have created includes what one of them has typed into it",
      [(tree, opId) => tree.insert(opId, "x", text("z", "gi")), type(1, "h", "z")],
      [(tree, opId) => tree.insert(opId, "x", text("z", "gi"))],
      "abcdef|ghi / gh",
    ],
    [
      "a text that both users have created is kept twice if both have typed into it",
      [(tree, opId) => tree.insert(opId, "x", text("z", "gi")), type(1, "h", "z"), type(3, "j", "z")],
      [(tree, opId) => tree.insert(opId, "x", text("z", "gi")), type(1, "H", "z")],
      "abcdef|ghijgHi / gh",
    ],
    [
      "a text in a node that both users have created includes what one of them has typed into it",
      [(tree, opId) => tree.insert(opId, "qix:b", paragraph("qix:c", text("z", "gi")))],
      [(tree, opId) => tree.insert(opId, "qix:b", paragraph("qix:c", text("z", "gi"))), type(1, "h", "z")],
      "abcdef / gh / ghi",
    ],
    [
      "a node that both users have created has the content of both",
      [
        (tree, opId) => tree.insert(opId, "qix:b", paragraph("qix:c")),
        (tree, opId) => tree.insert(opId, "qix:h/c", text("v", "one")),
      ],
      [
        (tree, opId) => tree.insert(opId, "qix:b", paragraph("qix:c")),
        (tree, opId) => tree.insert(opId, "qix:h/c", text("w", "two")),
      ],
      "abcdef / gh / one|two",
    ],
  ])("%s", (_, first, second, expected, before) => {
    expect(show(merge(first, second, before).tree)).toBe(expected);
  });

  const embolden =
    (id: string): Operation =>
    (tree, opId) =>
      tree.update(opId, id, ["b"], true);

  // Looks at the content of the first paragraph only, and joins the texts that have the property
  // `b`. It doesn't matter into how many nodes the formatted text is divided.
  const boldTextOf = (tree: DocumentTree) =>
    Array.from(tree.getNode("qix:a")!.children(), ({ id }) =>
      (tree.propertiesOf(id) as { b?: boolean }).b ? tree.textOf(id) : "",
    ).join("");

  it("a format is applied to all parts of the text", () => {
    // The ranges overlap in "d". Anna formats "bcd" and Boris "de", so the merged text needs cuts
    // at 1, 3, 4 and 5, and the parts from "b" to "e" are bold. "d" has to get the format from
    // both users without appearing twice.
    const { tree } = merge(bold(1, 4, "p", "q"), bold(3, 5, "r", "s"));
    expect([show(tree), boldTextOf(tree)]).toEqual(["a|bc|d|e|f / gh", "bcde"]);
  });

  it("a format isn't applied to text that another user has joined across the deleted text with the format", () => {
    // Both users start with "X", "abcd" in `x` and "ef" in `n`, in this order.
    const known: Operation[] = [
      (tree, opId) => tree.splitText(opId, "x", 4, "n"),
      (tree, opId) => tree.insert(opId, "qix:h/a", text("v", "X")),
    ];
    // Anna deletes the text in the middle and joins its neighbours across it. Naming `n` as the
    // second argument states which node she expects to follow.
    const join: Operation[] = [(tree, opId) => tree.delete(opId, "x"), (tree, opId) => tree.union(opId, "v", "n")];
    // Boris's `m` is "bcd", a part of the text that Anna deletes. Of his edits only the "Y"
    // remains visible, which was typed before the cut and isn't bold. The format must not pass
    // from the deleted part to "ef", which now belongs to the text before it. The bars are ignored
    // below, since only the order and the format matter here.
    const format: Operation[] = [type(0, "Y"), (tree, opId) => tree.splitText(opId, "x", 2, "m"), embolden("m")];
    const { tree } = merge(join, format, known);
    expect([show(tree).replaceAll("|", ""), boldTextOf(tree)]).toEqual(["XYef / gh", ""]);
  });

  // Leaves the visible text as it was, but with a split and a join in its history. Parts that come
  // from such a text have to be found again by later changes.
  const halve = (index: number, half: string, id = "x"): Operation[] => [
    (tree, opId) => tree.splitText(opId, id, index, half),
    (tree, opId) => tree.union(opId, id, half),
  ];
  /** Operations that give all following ones higher ids than those of the other user. */
  const last = [0, 1, 2, 3, 4].map((index) => type(index, "-", "y"));

  // The expected value is the bold text alone. In the first row, Anna cuts at 1, joins again, cuts
  // at 2 and formats `x`, which then has "ab". The earlier cut must neither shorten this to "a"
  // nor let the format reach the remaining text, which Boris has cut at 5. The second row has the
  // opposite risk: "abcd" is bold on both sides of the "X" that Boris has written into it.
  it.each<[string, Operation[], Operation[], string]>([
    [
      "a part that was split off and joined again, but no more",
      [...halve(1, "m"), (tree, opId) => tree.splitText(opId, "x", 2, "n"), embolden("x")],
      [(tree, opId) => tree.splitText(opId, "x", 5, "w"), (tree, opId) => tree.insert(opId, "x", text("v", "X"))],
      "ab",
    ],
    [
      "all of the text, although another user has written into it and joined the rest with that",
      [...last, (tree, opId) => tree.splitText(opId, "x", 4, "m"), embolden("x")],
      [...write(2, "X"), (tree, opId) => tree.union(opId, "v", "w"), (tree, opId) => tree.union(opId, "x", "v")],
      "abcd",
    ],
    [
      "no text after it, once it is deleted and the texts around it are joined",
      [
        (tree, opId) => tree.insert(opId, "x", text("m", "M")),
        embolden("m"),
        (tree, opId) => tree.delete(opId, "m"),
        (tree, opId) => tree.union(opId, "qix:a"),
        (tree, opId) => tree.union(opId, "x"),
      ],
      [...last, (tree, opId) => tree.insert(opId, "x", text("v", "X"))],
      "",
    ],
  ])("a format is applied to %s", (_, first, second, expected) => {
    const { tree } = merge(first, second);
    const isBold = ({ id }: ReplicaNode) => (tree.propertiesOf(id) as { b?: boolean }).b;
    const parts = [...tree.getNode("qix:a")!.children()].filter(isBold);
    expect(parts.map(({ id }) => tree.textOf(id)).join("")).toBe(expected);
  });

  // Both users start with "ab" in `x` and "cdef" in `m`, and both set an empty value in `x` only.
  // Anna then joins `m` into `x` and formats the result. The merged document shows two texts
  // again, so the `true` that she set on the joined text also has to arrive in `m`, which never
  // had a record of its own.
  it("a format is applied to both halves of a text that another user separates, although only one had an empty record", () => {
    const style =
      (b: true | null): Operation =>
      (tree, opId) =>
        tree.update(opId, "x", ["styles"], { b });
    const { tree } = merge(
      [style(null), (tree, opId) => tree.union(opId, "x"), style(true)],
      [style(null)],
      [(tree, opId) => tree.splitText(opId, "x", 2, "m")],
    );
    expect([show(tree), tree.propertiesOf("m")]).toEqual(["ab|cdef / gh", { styles: { b: true } }]);
  });

  it("a node that both users have created gets the format that one of them sets", () => {
    // Both users run the same insertion with the same id, so one node has to remain in the end.
    // The alignment is set by Boris on the paragraph as he has it, and must be found under the
    // common id whichever of the two insertions provides the node.
    const make: Operation = (tree, opId) => tree.insert(opId, "qix:b", paragraph("qix:c"));
    const { tree } = merge([make], [make, (tree, opId) => tree.update(opId, "qix:c", ["jc"], "center")]);
    expect(tree.propertiesOf("qix:c")).toEqual({ jc: "center" });
  });

  it("a record that one user removes while the other changes it is removed completely", () => {
    const tree = open();
    // The first update creates the records that the next two write into. Its undo therefore also
    // hides the properties by Boris, and the result is an empty object rather than a rest such as
    // `{ styles: { thin: { size: 1 } } }`. Undoing the undo brings back the values of both users.
    const [made] = tree.update("1.anna/0", "x", [], { styles: { bold: { b: true } } });
    tree.update("2.boris/0", "x", ["styles", "bold"], { size: 9 });
    tree.update("3.boris/0", "x", ["styles", "thin"], { size: 1 });
    expect(tree.propertiesOf("x")).toEqual({ styles: { bold: { b: true, size: 9 }, thin: { size: 1 } } });
    const undone = made!.undo()!;
    expect(tree.propertiesOf("x")).toEqual({});
    undone.undo();
    expect(tree.propertiesOf("x")).toEqual({ styles: { bold: { b: true, size: 9 }, thin: { size: 1 } } });
    // Without merging, the keys of the given record are replaced as a whole, and keys that it
    // doesn't mention stay. `bold` loses `b` and `size`, while `thin` is untouched.
    tree.update("1.boris/0", "x", ["styles"], { bold: { _typeName: "Other" } });
    expect(tree.propertiesOf("x")).toEqual({ styles: { bold: { _typeName: "Other" }, thin: { size: 1 } } });
  });

  it("text inserted between two texts stays there when the other user redoes an undone join of these", () => {
    const tree = open();
    tree.splitText("1.anna/0", "x", 4, "m");
    const [joined] = tree.union("2.anna/0", "x", "m");
    // The first `undo` separates the texts again, and undoing that is the redo. Only the redo is
    // retreated, so Boris inserts while the join is undone and has two texts, with a place between
    // "abcd" and "ef". When the redo comes back, it must not move his text behind "ef".
    const again = joined!.undo()!.undo()!;
    again.retreat();
    tree.insert("5.boris/0", "x", text("v", "X"));
    again.advance();
    expect(show(tree)).toBe("abcd|X|ef / gh");
  });

  it("text that was split twice and joined again is separated in the original order", () => {
    const tree = open();
    const [first] = tree.splitText("1.anna/0", "x", 4, "m");
    const undone = first!.undo()!;
    const [second] = tree.splitText("3.anna/0", "x", 5, "n");
    const last = second!.undo()!;
    // Retreats the latest event first, which leaves only the first split in effect. Boris can then
    // format `m`, which is "ef" at that time. After the undo and the second split have been
    // advanced, `n` is "f" and gets its format in turn.
    for (const control of [last, second!, undone]) control.retreat();
    tree.update("4.boris/0", "m", ["b"], true);
    for (const control of [undone, second!]) control.advance();
    tree.update("5.boris/0", "n", ["b"], true);
    // This undo would join "f" again, but both halves were formatted in the meantime. The text
    // stays divided at 4 and at 5, with "e" in between, although `n` was split off from `x` and
    // not from `m`.
    last.advance();
    expect(show(tree)).toBe("abcd|e|f / gh");
  });

  it.each<[string, Operation[], Operation[], Operation[], string]>([
    [
      "an empty paragraph, after text that another user has split off from the previous one",
      [...enter(6), (tree, opId) => tree.delete(opId, "z")],
      [...last.slice(0, 3), ...enter(2, "x", "w", "qix:d")],
      [(tree, opId) => tree.insert(opId, "qix:h/c", text("v", "X"))],
      "ab / cdefX / ---gh",
    ],
    [
      "a text whose halves are joined again, although the other half that was split off there is deleted",
      [...last.slice(0, 1), ...write(1, "X")],
      [(tree, opId) => tree.splitText(opId, "x", 1, "m")],
      [
        (tree, opId) => tree.splitText(opId, "w", 4, "n"),
        (tree, opId) => tree.union(opId, "w"),
        (tree, opId) => tree.delete(opId, "m"),
      ],
      "abcdef / gh",
    ],
    [
      "a new paragraph, before text that another user has split off there and joined again",
      enter(4),
      [(tree, opId) => tree.splitText(opId, "x", 4, "m"), (tree, opId) => tree.union(opId, "x", "m")],
      [(tree, opId) => tree.insert(opId, "qix:h/c", text("v", "X"))],
      "abcdXef / gh",
    ],
    [
      "a text in the middle of another one, after which another user has split and joined that",
      write(4, "X"),
      halve(5, "m"),
      [type(1, "Y", "v"), (tree, opId) => tree.insert(opId, "v", text("n", "Z"))],
      "abcdYZef / gh",
    ],
    [
      "a new paragraph, before its first word, which was deleted",
      [
        (tree, opId) => tree.split(opId, "x", "qix:c"),
        (tree, opId) => tree.splitText(opId, "x", 2, "m"),
        (tree, opId) => tree.delete(opId, "x"),
      ],
      [],
      [(tree, opId) => tree.insert(opId, "qix:h/c", text("v", "X"))],
      "Xabcdef / gh",
    ],
    [
      "a new paragraph whose text was moved elsewhere",
      [(tree, opId) => tree.split(opId, "x", "qix:c")],
      [],
      [(tree, opId) => tree.move(opId, "x", "y"), (tree, opId) => tree.insert(opId, "qix:h/c", text("v", "X"))],
      "X / ghabcdef",
    ],
  ])("undo keeps the position of text in %s", (_, first, second, later, expected) => {
    // Only Anna's controls are taken, because the undo concerns her edits alone. The later
    // operations run after both users' edits are known, under numbers from 9 on, which are higher
    // than those in the merge.
    const { tree, controls } = merge(first, second);
    for (const [index, operation] of later.entries()) operation(tree, `${9 + index}.boris/0`);
    // Undoes the latest edit first, as a user would. With `enter(4)` and an "X" at the start of
    // the new paragraph, the document is "abcd / Xef / gh". Undoing the paragraph and then the cut
    // has to give "abcdXef / gh", with the "X" still before "ef". The bars are removed because the
    // position counts, not the division into nodes.
    for (const control of controls.reverse()) control.undo();
    expect(show(tree).replaceAll("|", "")).toBe(expected);
  });

  it.each<[string, Operation, string, string]>([
    ["a text", (tree, opId) => tree.insert(opId, "x", text("z", "gi")), "abcdef|gi / gh", "abcdef|ghi / gh"],
    [
      "a paragraph",
      (tree, opId) => tree.insert(opId, "qix:b", paragraph("qix:c", text("z", "gi"))),
      "abcdef / gh / gi",
      "abcdef / gh / ghi",
    ],
    [
      "an empty paragraph",
      (tree, opId) => tree.insert(opId, "qix:b", paragraph("qix:c")),
      "abcdef / gh / ",
      "abcdef / gh / ",
    ],
  ])("%s that both users have created is shown once if one of them undoes it", (name, make, own, other) => {
    // The empty paragraph has no text `z` to type into. In the other rows Anna types "h" between
    // "g" and "i", so the two users' copies differ and the result shows whose edits are left.
    const writing = name === "an empty paragraph" ? [] : [type(1, "h", "z")];
    const undo = (controls: Iterable<Control>) => {
      for (const control of [...controls].reverse()) control.undo();
    };
    // Merges twice, because an undo changes the tree: one tree is for the user who has typed, the
    // other for the one who hasn't. Anna's undo removes her "h" and leaves "gi", which Boris still
    // has. His undo leaves "ghi". Only when both have undone the insertion does the node
    // disappear.
    const [first, second] = [merge([make, ...writing], [make]), merge([make, ...writing], [make])];
    undo(first.controls);
    undo(second.others);
    expect([first, second].map(({ tree }) => show(tree))).toEqual([own, other]);
    undo(second.controls);
    expect(show(second.tree)).toBe("abcdef / gh");
  });

  // In the callback, `remove` is the operation from the row and hides the helper of the same name,
  // which is called in the table itself. The third user removes what the two have made, and an
  // undo by either of them must not bring it back: it takes back a creation, not the deletion.
  it.each<[string, Operation[], Operation, string]>([
    ["a text", [(tree, opId) => tree.insert(opId, "x", text("z", "gi"))], remove("z"), "abcdef / gh"],
    [
      "a paragraph",
      [(tree, opId) => tree.insert(opId, "qix:b", paragraph("qix:c", text("z", "gi")))],
      remove("qix:c"),
      "abcdef / gh",
    ],
    ["the end of a paragraph", enter(3), (tree, opId) => tree.union(opId, "qix:a"), "abc|def / gh"],
    [
      "a paragraph that was split off",
      enter(3),
      (tree, opId) => [...tree.delete(opId, "z"), ...tree.union(opId, "qix:c")],
      "abc / gh",
    ],
  ])("%s that both users have created stays deleted if one of them undoes creating it", (_, make, remove, left) => {
    // Merges again for each of the two users, since the previous round has already undone edits in
    // its tree.
    for (const maker of ["controls", "others"] as const) {
      const made = merge(make, make);
      remove(made.tree, "9.clara/0");
      expect(show(made.tree)).toBe(left);
      for (const control of [...made[maker]].reverse()) control.undo();
      expect(show(made.tree)).toBe(left);
    }
  });

  it("undoing the split of a deleted paragraph keeps the text that was after it", () => {
    const star: Operation = (tree, opId) => tree.insert(opId, "x", { id: "l", meta: { isLeaf: true, isMark: true } });
    // Anna cuts at 4 and then at 3, which gives "abc", "d" and "ef" with the star, in three
    // paragraphs. The third user deletes the middle one with its "d".
    const { tree, controls } = merge([...enter(4, "x", "y2", "qix:d"), ...enter(3)], [], [star]);
    remove("z", "qix:c")(tree, "9.clara/0");
    expect(show(tree)).toBe("abc / ef|* / gh");
    // Undoing both splits joins "ef" and the star with "abc", across the deleted paragraph between
    // them. The "d" stays deleted, because that was someone else's change.
    for (const control of controls.reverse()) control.undo();
    expect(show(tree)).toBe("abc|ef|* / gh");
  });

  it("undo reverts only a user's own edits, and redo restores them", () => {
    const { tree, controls } = merge(enter(2), [type(2, "X"), type(6, "Y")]);
    expect(show(tree)).toBe("ab / XcdeYf / gh");
    tree.insertText("9.boris/0", "z", 0, "Z");
    // The controls returned by `undo` are in the order of undoing, the paragraph before the cut.
    // Reversing them redoes the cut first, so the text exists again when its paragraph starts
    // there. The "Z" and the characters by Boris stay throughout and move along: "abZXcdeYf"
    // becomes "ab / ZXcdeYf" again.
    const undone = controls.reverse().map((control) => control.undo()!);
    expect(show(tree)).toBe("abZXcdeYf / gh");
    for (const control of undone.reverse()) control.undo();
    expect(show(tree)).toBe("ab / ZXcdeYf / gh");
  });
});

describe("a DocumentTree", () => {
  it("reports all nodes that a split, a join or its undo affects", () => {
    const tree = open();
    // Puts the ids of changed nodes before a dash and those of changed texts after it. The
    // patterns below use lookaheads so that the ids may come in any order and others may be
    // reported as well.
    const changed = () => {
      const { nodes, texts } = tree.takeChanges();
      return [...nodes, "-", ...texts].join(" ");
    };
    const controls = [...tree.splitText("1.a/0", "x", 2, "z"), ...tree.split("1.a/1", "z", "qix:c")];
    expect(changed()).toMatch(/^(?=.*z)(?=.*qix:c).* - .*(?=.*x)(?=.*z)/);
    for (const control of controls.reverse()) control.undo();
    expect(changed()).toMatch(/^(?=.*z)(?=.*qix:c).* - .*(?=.*x)(?=.*z)/);
    const [join] = tree.union("2.a/0", "qix:a");
    expect(changed()).toMatch(/^(?=.*y)(?=.*qix:b)/);
    join!.undo();
    expect(changed()).toMatch(/^(?=.*y)(?=.*qix:b)/);
    // After the last report and a commit, nothing is left to report, so the dash stands alone.
    // Changes that were taken once don't come back.
    tree.commit();
    expect(changed()).toBe("-");
  });

  it("reports the properties in a node that another user has also created, and that replaces the own one", () => {
    const tree = open();
    const make = (opId: string, own: unknown) =>
      tree.insert(opId, "qix:b", paragraph("qix:c", { ...text("v", ""), own }));
    const [own] = make("4.boris/0", { bold: true });
    // The commit makes the state with Boris's node the basis of the comparison. His insertion is
    // then replaced by Anna's, which has the same ids but other properties. `changedProperties`
    // has to report what is now found under `v`, `thin` without `bold`, although the id itself was
    // there before.
    tree.commit();
    own!.retreat();
    make("3.anna/0", { thin: true });
    own!.advance();
    const said = Array.from(tree.changedProperties(), ([id, , now]) => [id, now] as const);
    expect(new Map(said).get("v")).toEqual({ thin: true });
  });

  it("loads each part of the stored document once, when it is needed", () => {
    const asked: string[] = [];
    // Records the id and passes the answer through, so the test can count requests. Requests for
    // children get the prefix "in" to tell them apart from requests for properties.
    const note = <Answer>(id: string, answer: Answer): Answer => {
      asked.push(id);
      return answer;
    };
    const children: Record<string, string[]> = { "qix:root": ["qix:a", "qix:b"], "qix:a": ["x"] };
    const tree = new DocumentTree({
      model: {
        children: (id) => note(`in ${id}`, children[id]!),
        getMeta: (id) => (id === "x" ? { isText: true, text: "ab" } : {}),
      },
      properties: { getProperties: (id) => note(id, { name: id }) },
    });
    tree.addRoot({ id: "qix:root", meta: {} });
    for (const id of ["qix:root", "qix:a"]) tree.load(id);
    tree.splitText("1.a/0", "x", 1, "z");
    // `z` doesn't exist in the stored document. It was split off from `x`, so its properties are
    // those of `x`, including the name. Reading them must not ask for `x` a second time, as the
    // last line checks.
    expect([tree.textOf("z"), tree.propertiesOf("z")]).toEqual(["b", { name: "x" }]);
    expect(asked.filter((id) => id.startsWith("in")).join()).toBe("in qix:root,in qix:a");
    expect(asked.filter((id) => id === "x").length).toBe(1);
  });

  it("joins the same texts regardless of whether the stored document contains the types of records", () => {
    // Covers the four combinations of texts whose stored record has a type name. The visible
    // result must not depend on this, because such a difference in loading would otherwise decide
    // whether texts can be joined.
    const shown = [[], ["x"], ["y"], ["x", "y"]].map((named) => {
      const kind = (id: string) => (named.includes(id) ? { _typeName: "Look" } : {});
      const tree = new DocumentTree({ properties: { getProperties: (id) => ({ look: { ...kind(id), size: 1 } }) } });
      tree.addRoot({ id: "qix:root", meta: {}, children: [paragraph("qix:a", text("x", "a"), text("y", "b"))] });
      const typed = [
        ...tree.insert("1.a/0", "qix:h/a", { ...text("v", "-"), own: { look: { size: 1 } } }),
        ...tree.union("2.a/0", "v"),
      ];
      // Splits the joined "-a" after the dash and joins the second half with "b". Undoing the
      // first join and then the insertion removes the dash, so an empty text remains before "ab".
      tree.splitText("3.b/0", "v", 1, "w");
      tree.union("4.b/0", "w");
      for (const control of typed.reverse()) control.undo();
      return show(tree);
    });
    expect(shown).toEqual(Array(4).fill("|ab"));
  });

  it("forgets nodes that no event can restore", () => {
    const tree = open();
    const controls = [
      ...tree.splitText("1.a/0", "x", 2, "z"),
      ...tree.delete("2.a/0", "z"),
      ...tree.union("3.a/0", "qix:a"),
    ];
    // A released control is one that nobody will retreat or undo any more. With all three
    // released, the deleted `z` and the joined `qix:b` can't return, so the tree may drop them.
    // The link from `x` then leads straight to `y`, without the dropped nodes in between.
    for (const control of controls) control.release();
    tree.insertText("4.a/0", "x", 2, "X");
    tree.update("5.a/0", "x", ["a"], 1);
    expect([show(tree), tree.getNode("z"), tree.getNode("qix:b")]).toEqual(["abX|gh", undefined, undefined]);
    expect(tree.getNode("x")!.next!.id).toBe("y");
  });
});

describe("a cursor", () => {
  it("follows its character through splits, joins and typing next to it", () => {
    const tree = open();
    // The third argument decides which neighbour a cursor holds on to. At index 3 of "abcdef", one
    // cursor stays behind "c" and the other before "d", and only typing between the two tells them
    // apart.
    const [behindC, beforeD, atStart, atEnd] = [[3], [3, true], [0], [6]].map(([index, holdsNext]) =>
      tree.keepCursor("x", index as number, holdsNext as boolean),
    );
    const places = () =>
      [behindC, beforeD, atStart, atEnd].map((cursor) => Object.values(cursor!.getPlace()).join(" ")).join(", ");
    tree.insertText("1.a/0", "x", 3, "X");
    tree.insertText("1.a/1", "x", 0, "Y");
    // The text is now "YabcXdef". The cursor behind "c" has moved by one for the "Y", the one
    // before "d" by two. The cursor at the start isn't left before the "Y" but stays next to "a",
    // at 1.
    expect(places()).toBe("x 4 true, x 5 true, x 1 true, x 8 true");
    tree.splitText("2.a/0", "x", 4, "z");
    // The cut at 4 falls behind "c", so that cursor is at the end of `x`. The one before "d"
    // continues in `z`, where "X" comes first, so its index is 1.
    expect(places()).toBe("x 4 true, z 1 true, x 1 true, z 4 true");
    const controls = tree.deleteText("3.a/0", "z", 0, 4);
    for (const control of controls) control.release();
    // The characters in `z` are gone for good, and so is the "d" that a cursor held. Both cursors
    // in that text fall back to index 0 instead of getting lost.
    expect(places()).toBe("x 4 true, z 0 true, x 1 true, z 0 true");
    tree.union("4.a/0", "x");
    tree.delete("5.a/0", "qix:a");
    // The flag at the end turns false once the paragraph is deleted. The cursors then report the
    // start of `x`, into which `z` was joined before.
    expect(places()).toBe("x 0 false, x 0 false, x 0 false, x 0 false");
    for (const cursor of [behindC, beforeD, atStart, atEnd]) cursor!.release();
  });
});

describe("an invalid operation", () => {
  // The messages are parts of the full ones, since `toThrow` looks for the given string in the
  // message. The property `__proto__` comes from `JSON.parse` because an object literal would set
  // the prototype with it instead of creating a key.
  it.each<[string, Operation]>([
    ["The document has no such node", (tree, opId) => tree.insertText(opId, "nobody", 0, "a")],
    ["The document has no such node", (tree, opId) => tree.update(opId, "nobody", ["a"], 1)],
    ["This is no place in a text", (tree, opId) => tree.insertText(opId, "x", -1, "a")],
    ["This is no length of a text", (tree, opId) => tree.deleteText(opId, "x", 5, -2)],
    ["This is no place in a text", (tree, opId) => tree.splitText(opId, "x", 0.5, "z")],
    ["This is no text", (tree, opId) => tree.insertText(opId, "qix:a", 0, "a")],
    ["This is no path to a property", (tree, opId) => tree.update(opId, "x", ["__proto__", "a"], 1)],
    ["can't be the name", (tree, opId) => tree.update(opId, "x", ["a"], JSON.parse('{ "__proto__": 1 }'))],
    ["can't be the name", (tree, opId) => tree.insert(opId, "x", { ...text("z", ""), own: { constructor: 1 } })],
    ["Node already exists", (tree, opId) => tree.splitText(opId, "x", 1, "y")],
    ["Node already exists", (tree, opId) => tree.insert(opId, "x", paragraph("qix:c", text("y", "")))],
    ["can't be moved into itself", (tree, opId) => tree.move(opId, "qix:a", "x")],
    ["A root can't be split", (tree, opId) => tree.split(opId, "qix:a", "qix:c")],
    ["There is no next node", (tree, opId) => tree.union(opId, "qix:b")],
    ["Another node follows", (tree, opId) => tree.union(opId, "qix:a", "qix:c")],
  ])('throws "%s" and changes nothing', (message, operation) => {
    const tree = open();
    expect(() => operation(tree, "1.a/0")).toThrow(message);
    // An operation has to check its arguments before it changes anything. A tree that was changed
    // halfway would have content without a control that could take it back.
    expect([show(tree), tree.propertiesOf("x")]).toEqual(["abcdef / gh", {}]);
  });
});

it("an index after the end of a text means the end, before concurrent typing", () => {
  const edits: Operation[] = [
    type(9, "X"),
    (tree, opId) => tree.deleteText(opId, "x", 4, 9),
    (tree, opId) => tree.deleteText(opId, "x", 7, 9),
    (tree, opId) => tree.splitText(opId, "x", 9, "z"),
  ];
  // Boris types "Y" at the end in each case. Index 9 counts as 6, so "X" lands before his "Y".
  // Deleting nine characters from 4 removes "ef" but not the "Y", which Anna didn't know, and
  // deleting from 7 removes nothing. The split leaves an empty text after the "Y".
  expect(edits.map((edit) => show(merge([edit], [type(6, "Y")]).tree))).toEqual([
    "abcdefXY / gh",
    "abcdY / gh",
    "abcdefY / gh",
    "abcdefY| / gh",
  ]);
});

describe("an update of properties", () => {
  // A record at the path changes the keys that it names and keeps the others, so `{ x: 1 }` at `a`
  // leaves `y`. One level further down, a record is replaced, unless the last argument asks for
  // merging: `{ z: 3 }` then joins `x` and `y`. A value with `__primitive` is replaced as a whole
  // even then. A path through a number puts a record in its place, and "0" leads to the first
  // entry of a list.
  it.each<[unknown, string[], unknown, boolean, unknown]>([
    [{ a: { x: 0, y: 2 }, b: 1 }, ["a"], { x: 1 }, false, { a: { x: 1, y: 2 }, b: 1 }],
    [{ a: { x: 0, y: 2 }, b: 1 }, [], { a: { z: 3 } }, false, { a: { z: 3 }, b: 1 }],
    [{ a: { x: 0, y: 2 }, b: 1 }, [], { a: { z: 3 } }, true, { a: { x: 0, y: 2, z: 3 }, b: 1 }],
    [{ a: 7 }, ["a", "x"], 5, false, { a: { x: 5 } }],
    [{ list: [{ y: 1 }] }, ["list", "0", "x"], 5, false, { list: [{ x: 5, y: 1 }] }],
    [{ a: { x: 1 } }, [], { a: { __primitive: true, y: 2 } }, true, { a: { __primitive: true, y: 2 } }],
  ])("changes %j at %j with %j (merge: %j)", (before, path, value, merge, after) => {
    const tree = new DocumentTree();
    // The tree gets a copy, so that `before` remains a valid expectation even if the update
    // changes the object that it was given.
    tree.addRoot({ id: "qix:root", meta: {}, own: structuredClone(before) });
    tree.update("1.a/0", "qix:root", path, value, merge);
    expect([...tree.changedProperties()]).toEqual([["qix:root", before, after]]);
  });
});

it("text typed at the end of a text stays outside a concurrently inserted marker, which can be inserted again", () => {
  const mark: Operation[] = [
    (tree, opId) => tree.closeText(opId, "x", "z"),
    (tree, opId) => tree.insert(opId, "x", { id: "m", meta: { isLeaf: true, isMark: true } }),
  ];
  const typed = [type(6, "X"), type(7, "Y")];
  // `closeText` ends `x` and gives `z` the text that others type at its end. The "XY" of Boris
  // therefore appears after the star rather than inside the text before it.
  expect(show(merge(mark, typed).tree)).toBe("abcdef|*|XY / gh");
  const unmark: Operation = (tree, opId) => tree.delete(opId, "m");
  // Here the marker was already inserted and deleted, and the operations run again with the same
  // ids `z` and `m`. They must work although both ids have been used, and must show one star.
  expect(show(merge(mark, [], [...mark, unmark]).tree)).toBe("abcdef|* / gh");
});

it.each<[string, NewNode, string]>([
  ["a marker", { id: "m", meta: { isLeaf: true, isMark: true } }, "1.anna/1"],
  ["words that were inserted there after the split", text("m", "Y"), "2.anna/0"],
])("a text stays split if another user has inserted text after %s, and that is undone", (_, node, opId) => {
  const tree = open();
  // The new node is part of the same event as the split in one case and of a later one in the
  // other. "X" is inserted after that node, so once it is undone the "X" has lost its direct
  // neighbour. Its place is still between "abc" and "def", so the undone split has to stay visible
  // there.
  const made = [...tree.splitText("1.anna/0", "x", 3, "z"), ...tree.insert(opId, "x", node)];
  tree.insert("3.boris/0", "m", text("v", "X"));
  for (const control of made.reverse()) control.undo();
  expect(show(tree)).toBe("abc|X|def / gh");
});

it("an undone paragraph disappears once everyone has undone their text in it, although others have continued to edit", () => {
  const tree = open();
  const undo = (controls: Control[]) => controls.reverse().map((control) => control.undo()!);
  const made = tree.insert("1.anna/0", "qix:b", paragraph("qix:c", text("v", "")));
  const written = tree.insertText("2.boris/0", "v", 0, "X");
  // The paragraph stays for now, because it contains the "X" of another user. It may only go when
  // that is undone too.
  undo(made);
  // Anna continues her work while the undone paragraph is still shown. Her controls include the
  // one from `keepShownNodes`, so undoing them takes back both that and the "Y". The paragraph
  // must not outlast the undo of the "X" that follows.
  const worked = [...tree.keepShownNodes("4.anna/0"), ...tree.insertText("4.anna/0", "x", 6, "Y")];
  expect(show(tree)).toBe("abcdefY / gh / X");
  undo(worked);
  undo(written);
  expect(show(tree)).toBe("abcdef / gh");
});

it("text before deleted text that was split off stays there once that is restored and text next to it is undone", () => {
  const tree = open();
  const undo = (controls: Control[]) => controls.reverse().map((control) => control.undo()!);
  const entered = [
    ...tree.splitText("1.anna/0", "x", 2, "z"),
    ...tree.split("1.anna/1", "z", "qix:c"),
    ...tree.delete("1.anna/2", "z"),
  ];
  const written = tree.insert("2.boris/0", "qix:h/c", text("v", "X"));
  // Undoing the deletion brings back "cdef", and undoing the paragraph joins it with "ab". The "X"
  // was at the start of that paragraph, so it belongs before "cdef".
  undo(entered);
  expect(show(tree)).toBe("ab|X|cdef / gh");
  tree.insertText("4.clara/0", "v", 0, "Y");
  // Removes the "X" but not the "Y", which a third user typed into the same text. The remaining
  // character keeps the node's place, although the insertion of the node itself is undone.
  undo(written);
  expect(show(tree)).toBe("ab|Y|cdef / gh");
});

it("text after an undone text keeps its position, although others have joined the next one with the text after it", () => {
  const tree = open();
  // Leads to "ab", "X" and "cdef". The next steps cut "ab" into "a" and "b", join the paragraphs
  // and then "cdef" with "gh", and put "Y" after the "X". Undoing the cut and the "X" must not
  // move "Y" to the end of the joined text: it stays between "b" and "cdef".
  const written = [...tree.splitText("1.anna/0", "x", 2, "w"), ...tree.insert("1.anna/1", "x", text("v", "X"))];
  tree.splitText("2.boris/0", "x", 1, "m");
  tree.union("3.boris/0", "qix:a");
  tree.union("4.boris/0", "w");
  tree.insert("5.boris/0", "v", text("n", "Y"));
  for (const control of written.reverse()) control.undo();
  expect(show(tree)).toBe("a|b|Y|cdef|gh");
});

it("a text that was joined across a deleted node is split before the text after it", () => {
  const tree = open();
  tree.splitText("1.anna/0", "x", 3, "z");
  tree.insert("2.anna/0", "x", { id: "p", meta: { isLeaf: true } });
  tree.delete("3.anna/0", "p");
  tree.union("4.anna/0", "x", "z");
  tree.insert("5.anna/0", "x", text("v", "X"));
  // Index 5 lies in the part that came from `z`, behind the deleted node. The new half "f" has to
  // stand before "X", which was inserted after the whole joined text.
  tree.splitText("6.anna/0", "x", 5, "w");
  expect(show(tree)).toBe("abcde|f|X / gh");
});

/** Applies changes of several users concurrently. */
function atOnce(...changes: (() => Control[])[]): void {
  // Retreats a change as soon as it is made, so the next one starts from the same document.
  // Advancing starts only when all of them have run. Unlike `merge`, this takes any number of
  // users but tries a single order.
  const controls = changes.flatMap((change) => {
    const done = change();
    for (const control of done) control.retreat();
    return done;
  });
  for (const control of controls) control.advance();
}

it.each<[string, (tree: DocumentTree, entered: Control[]) => Control[]]>([
  ["another user joins it with the previous one", (tree) => tree.union("3.anna/0", "qix:a")],
  ["its author undoes it", (_, entered) => entered.map((control) => control.undo()!)],
])("text that two users insert at the start of a paragraph concurrently keeps its order when %s", (_, join) => {
  const tree = open();
  tree.splitText("1.anna/0", "x", 2, "z");
  // Only the control of the new paragraph is kept, not that of the cut. Undoing it therefore joins
  // the paragraphs but leaves "ab" and "cdef" as separate texts, just as in the row where another
  // user joins them.
  const entered = tree.split("2.anna/0", "z", "qix:c");
  const write = (page: string) => () => tree.insert(`3.${page}/0`, "qix:h/c", text(page, page));
  // Both texts go to the start of the same paragraph under the same number, so only the users'
  // names tell the ids apart. The order "clara", "boris" must be the same whether the paragraph
  // still exists or was joined or undone meanwhile.
  atOnce(() => join(tree, entered), write("boris"), write("clara"));
  expect(show(tree)).toBe("ab|clara|boris|cdef / gh");
});

it("a new paragraph stays after all of another one that others split and join with the previous one", () => {
  const tree = open();
  atOnce(
    () => tree.union("1.anna/0", "qix:a"),
    () => enter(1, "y").flatMap((operation) => operation(tree, "1.boris/0")),
    () => tree.insert("1.clara/0", "qix:b", paragraph("qix:d", text("v", "X"))),
  );
  expect(show(tree)).toBe("abcdef|g / h / X");
});

it("a restored paragraph has its texts in their order", () => {
  const tree = new DocumentTree({ isRecognizing: true });
  const others = paragraph("qix:b", text("y", "gh"));
  tree.addRoot({ id: "qix:root", meta: {}, children: [paragraph("qix:a", text("x", "ab")), others] });
  tree.delete("1.a/0", "qix:a");
  // `x` is restored under its old id, while `v` and `w` are new. The old text has to take its
  // place before them.
  tree.insert("2.a/0", "qix:h/root", paragraph("qix:a", text("x", "ab"), text("v", "cd"), text("w", "ef")));
  expect(show(tree)).toBe("ab|cd|ef / gh");
});

it("an empty paragraph can be restored after its permanent deletion", () => {
  const tree = open();
  // Releasing the deletion means that it can't be undone any more. Inserting the same ids must
  // then work like a new insertion, and the paragraph must show up even though its text is empty.
  for (const control of tree.delete("1.anna/0", "qix:b")) control.release();
  tree.insert("2.anna/0", "qix:a", paragraph("qix:b", text("y", "")));
  expect(show(tree)).toBe("abcdef / ");
});

it("a restored cell can have another paragraph than its original one", () => {
  const tree = new DocumentTree();
  tree.addRoot({ id: "qix:root", meta: {}, children: [needed("qix:a", needed("qix:b")), needed("qix:d")] });
  tree.delete("1.a/0", "qix:a");
  // The original paragraph `qix:b` must not come back with its cell. The new content already has a
  // paragraph, so none of the deleted ones has to be shown to keep the cell from being empty.
  tree.insert("2.a/0", "qix:h/root", needed("qix:a", needed("qix:c")));
  expect(Array.from(tree.getNode("qix:a")!.children(), ({ id }) => id)).toEqual(["qix:c"]);
});

it("a cell whose paragraphs were all deleted keeps the older one if the insertion of the other is undone", () => {
  const tree = new DocumentTree();
  tree.addRoot({ id: "qix:root", meta: {}, children: [needed("qix:a")] });
  const inserted = tree.insert("1.a/0", "qix:a", needed("qix:b"));
  for (const [index, id] of ["qix:a", "qix:b"].entries()) tree.delete(`2.a/${index}`, id);
  const left = () => Array.from(tree.getNode("qix:root")!.children(), ({ id }) => id);
  // Both cells are deleted, but one of a kind has to remain visible, and here this is the inserted
  // one. Once its insertion is undone it can't serve for that any more, and the original cell
  // takes over.
  expect(left()).toEqual(["qix:b"]);
  for (const control of inserted) control.undo();
  expect(left()).toEqual(["qix:a"]);
});

it("a cell that is restored while it is only shown as the last one keeps its position", () => {
  const tree = new DocumentTree();
  tree.addRoot({ id: "qix:root", meta: {}, children: [needed("qix:a"), needed("qix:b", needed("qix:c"))] });
  const deleted = tree.delete("1.a/0", "qix:a");
  tree.delete("2.a/0", "qix:b");
  // At this time `qix:b` is visible only because no other cell is left. Inserting it again names
  // the start of the root as its place, but when `qix:a` returns, `qix:b` has to be after it as
  // before.
  tree.insert("3.a/0", "qix:h/root", needed("qix:b", needed("qix:c")));
  for (const control of deleted) control.undo();
  expect(Array.from(tree.getNode("qix:root")!.children(), ({ id }) => id)).toEqual(["qix:a", "qix:b"]);
});

it("text typed instead of a number stays separate from it, although some digits are the same", () => {
  const tree = new DocumentTree({ isRecognizing: true });
  tree.addRoot({ id: "qix:root", meta: {}, children: [paragraph("qix:a", text("x", "at 100 each"))] });
  const deleted = tree.deleteText("1.a/0", "x", 3, 3);
  // Replaces "100" by "120" at the same index. Although the first and last digits are the same,
  // the typed ones must not count as the deleted ones. Undoing the deletion therefore brings back
  // all three old digits, next to the three new ones.
  tree.insertText("2.a/0", "x", 3, "120");
  for (const control of deleted) control.undo();
  expect(show(tree)).toBe("at 120100 each");
});
