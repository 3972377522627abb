/*
 * Checks that a document which only carries out reported changes stays equal to the replica based
 * on it. `open` connects a document, a replica and an event manager; `write` merges local events
 * and `receive` merges foreign ones, and both compare the snapshots afterwards. The test lets two
 * such sets edit the same letter concurrently and then exchanges their events.
 */
import { describe, expect, it } from "vitest";
import { EventIds } from "../events/eventIds.ts";
import { EventManager } from "../manager/EventManager.ts";
import { SmallDocument } from "./SmallDocument.ts";
import { metaOf, type NodeSnapshot } from "./SmallNode.ts";
import { type DocumentOp, SmallReplica } from "./SmallReplica.ts";

const letter: NodeSnapshot = {
  _tp: "DN",
  _id: "qix:letter",
  _c: [
    { _tp: "PN", _id: "qix:greeting", _c: [{ _tp: "TN", _id: "qix:dear", _txt: "Dear all" }], _t: { spacing: 6 } },
    { _tp: "PN", _id: "qix:end", _c: [{ _tp: "TN", _id: "qix:yours", _txt: "Yours" }] },
  ],
};

function open(name: string, snapshot = letter) {
  const document = new SmallDocument(snapshot);
  const replica = new SmallReplica(document);
  const onError = (error: Error) => {
    throw error;
  };
  const manager = new EventManager({ replica, onError, ids: new EventIds(name) });
  const write = (...ops: DocumentOp[]) => {
    const event = manager.createEvent({ ops });
    document.carryOut(manager.merge([event]));
    expect(document.root.snap()).toEqual(replica.snap());
    return event;
  };
  const receive = (...events: object[]) => {
    // Events are copied through JSON, so the two sides share no objects and events must survive
    // serialization.
    document.carryOut(manager.receive(JSON.parse(JSON.stringify(events))));
    expect(document.root.snap()).toEqual(replica.snap());
    return document.root.snap();
  };
  return { document, manager, write, receive };
}

describe("SmallDocument", () => {
  it("matches its replica after merging inserted, moved, deleted and restored nodes", () => {
    const [mine, theirs] = [open("mine"), open("theirs")];
    // The first event cuts "Dear all" at 4, which leaves " all" in the new node `qix:all`.
    const events = [
      mine.write(
        ["splitText", "qix:dear", 4, "qix:all"],
        ["split", "qix:all", "qix:second", { own: { bold: true } }],
        ["update", "qix:t/second", ["spacing"], 12],
      ),
      mine.write(["insert", "qix:h/letter", { id: "qix:title", meta: metaOf("PN"), own: { size: 20 } }]),
      mine.write(["insert", "qix:h/title", { id: "qix:name", meta: { ...metaOf("TN"), text: "Letter" } }]),
    ];
    const removal = theirs.write(["delete", "qix:end"]);
    // Concurrent with the events above: the "!" at offset 8 of the unsplit text must end up in
    // `qix:all`, and the moved greeting competes with the title for the head of the letter.
    const others = [
      removal,
      theirs.write(["insertText", "qix:dear", 8, "!"], ["move", "qix:greeting", "qix:h/letter"]),
      theirs.manager.createEvent({ undoOf: removal.id }),
    ];
    // The undo event was created but not merged by its author, so `theirs` has to receive it as
    // well.
    expect(mine.receive(...others)).toEqual(theirs.receive(others[2]!, ...events));
    expect(mine.document.getNode("qix:all").text).toBe(" all!");
    expect(mine.document.getProperties("qix:t/second")).toEqual({ spacing: 12 });
    expect(mine.document.children("qix:letter")).toContain("qix:end");
  });
});
