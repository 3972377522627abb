/*
 * Drives a real document editor with its event history switched on, and compares what the document
 * holds after commands, undo, redo and merges. Most tests open an editor from a bit of XML, place
 * the selection with a sketch such as `b|`, run commands through the shared `commandManager`, and
 * compare `text`, `plainText` or `state`. In these strings `¶` ends a paragraph, and `|` is the
 * caret, which `plainText` leaves out. Tests of merging either let a second author exchange events
 * with the editor, or hand `receiveEvents` an event written by hand. Steps must be finished before
 * a test hands them over or relies on undoing them separately.
 */
import "@zorvy/mapper/testing";
import { commandManager, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import {
  addComment,
  commentStore,
  deleteBackward,
  deleteTable,
  editAtRandom,
  editingFlags,
  findCommentTarget,
  insertPageNumbers,
  insertTableColumns,
  insertTableRowsAction,
  mixedDocumentBody,
  mixedDocumentParts,
  openEditor,
  randomCommands,
  removeSelectedTableColumns,
  removeSelectedTableRows,
  selectedRect,
  sketchedTable,
  TestEditor,
  typeText,
} from "@zorvy/document-editor/testing";
import { appStore } from "@zorvy/editor-shared";
import type { EditEvent } from "@zorvy/egwalker";
import { service } from "@zorvy/signals";
import { SeededRandom } from "@zorvy/utils/testing";
import { type AssetRef, ComplexFieldEndIdentity, type ModelTreeNode, writeChunk } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { EventCommandManager } from "./EventCommandManager.ts";
import { enableEventHistory } from "./index.ts";
import { Author } from "./testing/Author.ts";
import { editTogether } from "./testing/editTogether.ts";
import { invalidInstructions } from "./testing/invalidInstructions.ts";

// Runs while the module loads, and so before a test opens its editor. The tests below take
// `commandManager` as an `EventCommandManager`.
enableEventHistory();

describe("random commands in a document with an event history", () => {
  it.each([1, 2, 3])("can be undone, sent and saved (seed %i)", async (seed) => {
    // Seeds 1 and 3 run with the editing flags, seed 2 without them, so both settings are covered.
    const flags = seed % 2 ? editingFlags : [];
    await editAtRandom(await documentPackage(mixedDocumentBody, mixedDocumentParts), { seed, count: 80, flags });
  });

  it("are redone correctly after a table with new text was deleted and the text around it joined", async () => {
    const cell = `<w:tbl><w:tr><w:tc><w:p><w:r><w:t>b</w:t></w:r></w:p></w:tc></w:tr></w:tbl>`;
    const editor = await openEditor(`<w:p><w:r><w:t>a</w:t></w:r></w:p>${cell}<w:p/>`);
    // The table is looked up from the caret in its cell, so this has to come before the deletion.
    // Finishing the group afterwards keeps the typed `c` apart from the step that deletes the
    // table.
    editor.select("b|").run(() => typeText("c"));
    const { table } = selectedRect()!;
    commandManager.finishGrouping();
    deleteTable(table);
    deleteBackward();
    const states = [editor.text];
    while (commandManager.canUndo) commandManager.undo();
    states.push(editor.plainText);
    while (commandManager.canRedo) commandManager.redo();
    // The three states are those after the edits, after undoing everything and after redoing
    // everything. The middle one is compared without the caret. The other two include it, so redo
    // must bring back the caret as well as the joined text.
    expect([...states, editor.text]).toEqual(["a|¶", "a¶b¶¶", "a|¶"]);
  });

  const type = () => typeText("x");
  const comment = () => {
    service.instantiate(commentStore);
    addComment(findCommentTarget(), "x");
  };
  const addColumn = () => insertTableColumns("next", selectedRect()!);
  const addRow = () => insertTableRowsAction("prev");
  // Returns a command instead of running it, so that the table of cases can list it beside the
  // others. When it runs a second time with another alignment, it meets the header that the first
  // run has made.
  const numberPages = (alignment: "center" | "end") => () =>
    insertPageNumbers(commandManager.document.sections, { place: "header", alignment, isOnFirstPage: true, start: 1 });

  // In the sketches `/` separates rows and `_` is a column that the row leaves empty. The third
  // value is the selection: `d|` puts the caret behind the d, `[a]` selects the a.
  it.each([
    ["a row between two with other columns", "_ a b / c d _", "d|", [addColumn, addRow]],
    ["the only row with the first column", "a b / _ c", "b|", [addColumn, removeSelectedTableRows, type]],
    ["a changed header", "a", "a|", [type, numberPages("end"), numberPages("center")]],
    ["a header after a deleted word with a comment", "a", "[a]", [comment, deleteBackward, numberPages("end")]],
  ])("are undone and redone one by one: %s", async (_, sketch, place, edits) => {
    const editor = await openEditor(`${sketchedTable(sketch)}<w:p/>`);
    // Holds the state before the first edit and the one after each edit, so three edits give four
    // states.
    const states = [editor.state];
    editor.select(place);
    for (const edit of edits) {
      edit();
      states.push(editor.state);
    }
    // The last state is the current one, so it is left out. With states s0 to s3, the undos must
    // give s2, s1 and s0. That also requires each edit to be exactly one undo step.
    for (const state of states.slice(0, -1).reverse()) {
      commandManager.undo();
      expect(editor.state).toEqual(state);
    }
    // Starts at s1, as the undos have ended at s0, and goes up to the state after the last edit.
    for (const state of states.slice(1)) {
      commandManager.redo();
      expect(editor.state).toEqual(state);
    }
  });

  it("are undone if a tracked change sets the first column of a row", async () => {
    const gap = '<w:gridBefore w:val="1"/>';
    const change = `<w:trPrChange w:id="1" w:author="A"><w:trPr>${gap}</w:trPr></w:trPrChange>`;
    // Only the first match is replaced. Afterwards the gap stands twice in that row: in its
    // present properties and in the former ones that the tracked change keeps. Comparing the whole
    // `state` shows whether undo restores both.
    const table = sketchedTable("a b / _ c").replace(gap, `${gap}<w:cantSplit/>${change}`);
    const editor = await openEditor(`${table}<w:p/>`);
    const { state } = editor;
    editor.select("a|").run(removeSelectedTableColumns);
    commandManager.undo();
    expect(editor.state).toEqual(state);
  });

  it.each([1, 2, 3])("are merged with those of other users into the same document (seed %i)", async (seed) => {
    await editTogether(await documentPackage(mixedDocumentBody, mixedDocumentParts), { seed, count: 30, authors: 3 });
  });
});

it("updating the contents keeps a page number that the user has split into two lines", async () => {
  const heading = '<w:pPr><w:pStyle w:val="Heading1"/></w:pPr>';
  const lines = ["one", "two"].map((text) => `<w:p>${heading}<w:r><w:t>${text}</w:t></w:r></w:p>`);
  const editor = await openEditor(`<w:p/>${lines.join("")}`);
  // Keeps the calls, so that the test can demand at the end that nothing was logged as an error.
  // The spy is taken back even if an expectation fails.
  const onError = vi.spyOn(console, "error").mockReturnValue();
  onTestFinished(() => onError.mockRestore());
  // Stands in for the random source and picks the last of the choices offered, which makes the two
  // random commands below predictable. Only `below` exists, hence the cast.
  const lastPage = { below: (count: number) => count - 1 } as SeededRandom;
  editor.selectAt(0);
  randomCommands.insertContents!.run(lastPage);
  editor.select("o|ne");
  randomCommands.updateFields!.run(lastPage);
  // The number of the first entry is 12. A line break between its digits gives `one\t1¶2¶`, while
  // the entry for `two` keeps its 12 in one piece.
  editor.select("one\t1|2").run(() => typeText("\n"));
  expect([onError.mock.calls, editor.plainText]).toEqual([[], "one\t1¶2¶two\t12¶¶one¶two¶"]);
});

describe("two authors", () => {
  /**
   * The first author uses the services of the test, the second its own. Each receives the other's events on request.
   */
  async function open(text: string, rest = "") {
    const source = await documentPackage(`<w:p><w:r><w:t>${text}</w:t></w:r></w:p>${rest}`);
    // Both authors start from this one written document, each with a parsed copy of its own.
    // Events name nodes by their ids, so the two documents have to agree on these.
    const chunk = JSON.stringify(writeChunk(new TestEditor(source).document, { isShared: true }));
    const sent: unknown[] = [];
    // Events pass through JSON in both directions, so the authors share no objects and only what
    // survives serialization arrives.
    const other = new Author(source, JSON.parse(chunk), (event) => sent.push(JSON.parse(event)));
    const editor = new TestEditor(source, JSON.parse(chunk));
    const manager = commandManager.as(EventCommandManager);
    manager.onEvent((event) => other.inbox.push(JSON.stringify(event)));
    // Runs among the other author's services, where `commandManager` is his. Finishing the group
    // there completes the event, so that a following `take` finds it.
    const write = (at: string, typed: string) =>
      other.run(() => {
        other.editor.select(at);
        typeText(typed);
        commandManager.finishGrouping();
      });
    // Empties the queue as it returns it, so an event is handed over only once.
    const take = () => sent.splice(0);
    const meet = () => {
      manager.receiveEvents(take());
      other.receive(Infinity);
    };
    // Undoes until nothing is left, so a test that needs some of his steps kept can't use it.
    const undoOther = () =>
      other.run(() => {
        while (commandManager.canUndo) commandManager.undo();
      });
    return { editor, manager, other, write, take, meet, undoOther };
  }

  it("undo only their own edits, and keep their carets", async () => {
    const { editor, manager, other, write, take } = await open("one two");
    editor.select("one| two");
    typeText("\n");
    manager.finishGrouping();
    other.receive(1);
    write("tw|o", "XX");
    // Typed before the other's `XX` arrives, so the two edits are concurrent. After the merge the
    // caret still stands behind the `!`.
    editor.select("two|").run(() => typeText("!"));
    manager.receiveEvents(take());
    expect(editor.text).toBe("one¶ twXXo!|¶");
    manager.undo();
    manager.undo();
    expect(editor.plainText).toBe("one twXXo¶");
    manager.redo();
    expect(editor.plainText).toBe("one¶ twXXo¶");
    other.receive(Infinity);
    expect(other.run(() => other.editor.plainText)).toBe(editor.plainText);
  });

  it("undo a word as one step even if it was sent letter by letter and the other has typed in between", async () => {
    const { editor, manager, other, write, take } = await open("one two");
    editor.select("one|");
    // `finishEvent` sends the letter but leaves the undo step open, unlike `finishGrouping`. So
    // three events go out, and a single undo takes back `abc`. The other's letters stand in
    // reverse, `CBA`, because he types each directly after the `t`.
    for (const letter of ["a", "b", "c"]) {
      typeText(letter);
      manager.finishEvent();
      expect(other.inbox).toHaveLength(1);
      other.receive(1);
      write(" t|", letter.toUpperCase());
      manager.receiveEvents(take());
    }
    manager.finishEvent();
    const typed = editor.text;
    expect(typed).toBe("oneabc| tCBAwo¶");
    manager.undo();
    expect([editor.text, manager.canUndo]).toEqual(["one| tCBAwo¶", false]);
    manager.redo();
    expect(editor.text).toBe(typed);
    other.receive(Infinity);
    expect(other.run(() => other.editor.plainText)).toBe(editor.plainText);
  });

  it("can't undo edits that the server has made permanent", async () => {
    const { editor, manager, other } = await open("one two");
    const frontiers: string[][] = [];
    manager.onEvent(({ id }) => frontiers.push([id]));
    // Each letter is undone and redone once, which makes three events.
    for (const letter of "abc") editor.select("|one").run(() => typeText(letter));
    // The nine events are a, its undo and its redo, then the same for b and for c. The fourth from
    // the end is the redo of b. So a and b become permanent, and undo can only take out c, which
    // leaves `abone two¶`.
    manager.setCriticalFrontier(frontiers.at(-4)!);
    while (manager.canUndo) manager.undo();
    expect(editor.plainText).toBe("abone two¶");
    manager.redo();
    other.receive(Infinity);
    expect([other.run(() => other.editor.plainText), editor.plainText]).toEqual(["abcone two¶", "abcone two¶"]);
  });

  it("are notified of each event that undoes or redoes a step, and of permanent events", async () => {
    const { editor, manager } = await open("one");
    for (const letter of "ab") editor.select("|one").run(() => typeText(letter));
    // Filled only from here on, so the undo and redo that `run` does while the letters are typed
    // don't appear in it.
    const told: string[] = [];
    for (const name of ["afterUndo", "afterRedo", "afterSelectionChange"] as const)
      manager.emitter.subscribe(name, ({ actionName }) => told.push(`${name} ${actionName}`));
    manager.emitter.subscribe("afterModelChange", ({ origin }) => told.push(`afterModelChange ${origin}`));
    manager.emitter.subscribe("afterSetCriticalFrontier", (frontier) => told.push(...frontier));
    const reportLog = vi.fn();
    manager.reporter = { reportLog };
    manager.undo(2);
    expect(editor.plainText).toBe("one¶");
    manager.redo();
    manager.setCriticalFrontier([]);
    // Builds the three notices of one step in their expected order. `Undo undo` becomes `afterUndo
    // undo`, the name of the notice followed by its action. `undo(2)` has to give them twice, yet
    // it is reported as one log entry with two events.
    const [undone, redone] = ["Undo undo", "Redo redo"].map((done) => {
      const [, way] = done.split(" ");
      return [`after${done}`, `afterModelChange ${way}`, `afterSelectionChange ${way}`];
    });
    expect(told).toEqual([...undone!, ...undone!, ...redone!]);
    expect(reportLog.mock.calls.map(([message, { events }]) => [message, events.length])).toEqual([
      ["added undo", 2],
      ["added redo", 1],
    ]);
  });

  it("keep their text if the other concurrently deletes the text around it, and restore that by undo", async () => {
    const { editor, manager, other, take } = await open("one two", "<w:p/>");
    const change = (work: () => void) =>
      other.run(() => {
        work();
        commandManager.finishGrouping();
      });
    // The other never receives this before he deletes, so his paragraph still reads `one two`. His
    // deletion therefore takes `one` and ` two`, but neither the `!` nor the new line. His undo
    // puts both words back around them.
    editor.select("one| two").run(() => typeText("!\nnew line"));
    manager.finishGrouping();
    change(() => {
      const { _id } = other.editor.document.sections[0]!.firstChild!;
      commandManager.change({ actionName: "delete" }, () => commandManager.handle([TreeOp.Delete, _id]));
    });
    manager.receiveEvents(take());
    expect(editor.plainText).toBe("!¶new line¶¶");
    change(() => commandManager.undo());
    manager.receiveEvents(take());
    expect(editor.plainText).toBe("one!¶new line two¶¶");
  });

  it("continue typing in the body if the other undoes the header in which they have just deleted text", async () => {
    const { editor, other, meet, undoOther } = await open("one");
    other.run(() => randomCommands.insertPageNumbers!.run(new SeededRandom(1)));
    other.run(() => commandManager.finishGrouping());
    meet();
    // Moves the editor's selection to the first root of the document, so that the next lines
    // delete a character there and not in the body.
    [editor.story] = [...editor.document.traversableRoots] as [ModelTreeNode];
    editor.selectAt(0, 1);
    deleteBackward();
    undoOther();
    meet();
    typeText("x");
    meet();
    expect(other.run(() => other.editor.plainText)).toBe("xone¶");
  });

  it("get no extra paragraph if one undoes a table, and the other undoes their text inside and below it", async () => {
    const { editor, manager, other, write, meet, undoOther } = await open("one");
    editor.select("one|").run(() => randomCommands.insertTable!.run(new SeededRandom(1)));
    manager.finishGrouping();
    meet();
    write("one¶|¶", "x");
    // Undone before the `x` in the first cell has arrived. After the merge the `x` is still there
    // with paragraphs around it, and these may only go when its author undoes it as well.
    manager.undo();
    meet();
    expect(editor.plainText).toBe("one¶x¶¶¶¶");
    write("x¶¶¶|¶", "\n");
    meet();
    expect(editor.plainText).toBe("one¶x¶¶¶¶¶");
    undoOther();
    meet();
    expect([editor.plainText, other.run(() => other.editor.plainText)]).toEqual(["one¶", "one¶"]);
  });

  it("get no extra paragraph if one undoes text in a cell of a deleted column", async () => {
    const { editor, manager, other, write, meet, undoOther } = await open("one", `${sketchedTable("a b / c d")}<w:p/>`);
    // Takes out the cells of a and c while the other types into the first of them. The merge
    // leaves `x` without the a, and an empty paragraph in place of c, into which he then types the
    // `y`.
    editor.select("a|").run(removeSelectedTableColumns);
    write("a|", "x");
    meet();
    expect(editor.plainText).toBe("one¶x¶b¶¶d¶¶");
    write("b¶|¶d", "y");
    meet();
    while (manager.canUndo) manager.undo();
    meet();
    undoOther();
    meet();
    const start = "one¶a¶b¶c¶d¶¶";
    expect([editor.plainText, other.run(() => other.editor.plainText)]).toEqual([start, start]);
  });

  it("can type while a long merge is in progress", async () => {
    const { editor, manager, other, write, take } = await open("one two");
    for (let count = 0; count < 300; count++) write("one|", "a\n");
    editor.select("two|");
    typeText("b");
    // Not awaited yet, so `c` is typed after the merge has been started and before its end is
    // awaited. `b` was typed before it. The result must have them side by side behind all 300
    // merged lines.
    const merging = manager.receiveEventsInSlices(take());
    typeText("c");
    await merging;
    manager.finishGrouping();
    other.receive(Infinity);
    expect(editor.plainText).toMatch(/^one(a¶){300} twobc¶$/);
    expect(other.run(() => other.editor.plainText)).toBe(editor.plainText);
  });
});

it("amending a change sends an event, and undo and redo include the amended data", async () => {
  const { document } = await openEditor("<w:p/>");
  const events: EditEvent[] = [];
  commandManager.as(EventCommandManager).onEvent((event) => events.push(event));
  // Without a hash the content gets no such key at all. Both calls write to the same place, so the
  // second replaces the value of the first.
  const add = (hash?: string): TreeInstruction => {
    const content = { _typeName: "AssetRef", id: "1", ...(hash && { hash }) };
    const value = { _typeName: "Relationship", id: "r1", type: "image", target: "a.png", content };
    return [TreeOp.Update, document._id, ["rels", "collection", "r1"], value];
  };
  const hash = () => (document.rels.get("r1")?.content as AssetRef | undefined)?.hash;

  commandManager.change({ actionName: "add" }, () => commandManager.handle(add()));
  commandManager.amend({ bundle: [add("abc")] }, (instruction) => instruction);
  // The amendment goes out as a second event that isn't undoable by itself. A single undo
  // therefore removes the relationship together with the hash, and leaves nothing more to undo.
  expect([hash(), events.map(({ undoable }) => undoable)]).toEqual(["abc", [true, false]]);
  commandManager.undo();
  expect([document.rels.get("r1"), commandManager.canUndo]).toEqual([undefined, false]);
  commandManager.redo();
  expect(hash()).toBe("abc");
});

it("undo reverts a change of a new node that was deleted directly afterwards", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>a</w:t></w:r></w:p>");
  const paragraph = { _typeName: "ParagraphNode", _id: "qix:00000000000new" };
  const change = (op: TreeInstruction) => commandManager.change({ actionName: "x" }, () => commandManager.handle(op));
  change([TreeOp.Insert, editor.document.sections[0]!.firstChild!._id, paragraph]);
  // Taken after the insertion, which isn't undone here. The first undo brings the deleted
  // paragraph back, the second takes its style away again.
  const before = editor.state;
  change([TreeOp.Update, paragraph._id, ["styles"], { ownStyles: { pPr: { keepNext: true } } }]);
  change([TreeOp.Delete, paragraph._id]);
  commandManager.undo();
  commandManager.undo();
  expect(editor.state).toEqual(before);
});

it("receiving the deletion of a paragraph deletes what another user has left in it", async () => {
  const run = (text: string, bold = "") => `<w:r><w:rPr>${bold}</w:rPr><w:t>${text}</w:t></w:r>`;
  // The b is bold and the c and d are not, so the event can move b alone into the first paragraph.
  // What remains in the second goes with it, which leaves `ab¶` and the empty last paragraph.
  const editor = await openEditor(`<w:p>${run("a")}</w:p><w:p>${run("b", "<w:b/>")}${run("c")}${run("d")}</w:p><w:p/>`);
  const first = editor.document.sections[0]!.firstChild!;
  const second = first.nextSibling!;
  const ops = [
    [TreeOp.Move, second.firstChild!._id, first.firstChild!._id],
    [TreeOp.Delete, second._id],
  ];
  commandManager.as(EventCommandManager).receiveEvents([{ id: "1.other", frontier: [], undoable: true, ops }]);
  expect(editor.plainText).toBe("ab¶¶");
});

it("events that would make the document invalid are refused, and later ones are applied", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p>");
  const text = editor.document.sections[0]!.firstChild!.firstChild!._id;
  const before = editor.state;
  vi.spyOn(console, "error").mockReturnValue();
  const receive = (id: string, op: unknown) =>
    commandManager.as(EventCommandManager).receiveEvents([{ id, frontier: [], undoable: true, ops: [op] }]);
  // The position gives each event an id of its own, and the name tells in a failure which
  // instruction has changed the document.
  for (const [at, [name, op]] of Object.entries(invalidInstructions(editor.document)).entries()) {
    receive(`1.other${at}`, op);
    expect(editor.state, name).toEqual(before);
  }
  // An end marker without a start, as in fragments of files.
  receive("1.end", [
    TreeOp.Insert,
    text,
    { _typeName: ComplexFieldEndIdentity._typeName, _id: "qix:00000000000new-end" },
  ]);
  // Position 3 is the end of `one`. The `!` shows that events still get through after the
  // refusals, and the editor must not have become read-only either.
  receive("1.last", [TreeOp.InsertText, text, 3, "!"]);
  expect([editor.plainText, appStore.isReadonly]).toEqual(["one!¶", false]);
});

it("an event is refused if a new node has the id of an existing one that no edit has reached", async () => {
  const editor = await openEditor("<w:p><w:r><w:t>one</w:t></w:r></w:p><w:p><w:r><w:t>two</w:t></w:r></w:p>");
  const { firstChild, lastChild } = editor.document.sections[0]!;
  // Would cut `one` after its first letter and give the rest the id that the text `two` already
  // has.
  const ops = [[TreeOp.SplitText, firstChild!.firstChild!._id, lastChild!.firstChild!._id, 1]];
  vi.spyOn(console, "error").mockReturnValue();
  commandManager.as(EventCommandManager).receiveEvents([{ id: "1.other", frontier: [], undoable: true, ops }]);
  expect(editor.plainText).toBe("one¶two¶");
});

it("a section can be saved after several users have together deleted all its paragraphs", async () => {
  const editor = await openEditor("<w:p><w:pPr><w:sectPr/></w:pPr><w:r><w:t>a</w:t></w:r></w:p><w:p/>");
  const ops = [];
  // Only collects the instructions. The nodes stay linked while the loop walks them, and the
  // deletions arrive together in one event. The sentinel at the end of the section is not deleted.
  for (let node = editor.document.sections[0]!.firstChild; node && !node.isSentinel; node = node.nextSibling) {
    ops.push([TreeOp.Delete, node._id]);
  }
  commandManager.as(EventCommandManager).receiveEvents([{ id: "1.other", frontier: [], undoable: true, ops }]);
  expect(editor.savedBody.match(/<w:sectPr/g)).toHaveLength(1);
});

it("no paragraph is shown above a table after the last paragraph was replaced", async () => {
  const table = "<w:tbl><w:tblGrid><w:gridCol/></w:tblGrid><w:tr><w:tc><w:p/></w:tc></w:tr></w:tbl>";
  const editor = await openEditor(`<w:p><w:r><w:t>a</w:t></w:r></w:p>${table}<w:p/>`);
  const { firstChild, lastChild } = editor.document.sections[0]!;
  // Deletes the paragraphs below and above the table, the lower one first. Of the two left in the
  // expected text, one is that of the cell, so a paragraph remaining above the table would show as
  // a third.
  const ops = [lastChild, firstChild].map((paragraph) => [TreeOp.Delete, paragraph!._id]);
  commandManager.as(EventCommandManager).receiveEvents([{ id: "1.other", frontier: [], undoable: true, ops }]);
  expect(editor.plainText).toBe("¶¶");
});
