/*
 * Checks how the decorators collect revisionable members by class, and that such members still
 * work as ordinary fields of a node.
 */
import { expect, it } from "vitest";
import { BasedNode } from "../../common/BasedNode.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import {
  arrayPathsIn,
  revisionable,
  revisionableArray,
  revisionableFieldsOf,
  revisionableNode,
} from "./revisionable.ts";

@registerNodeType
class Columns extends BasedNode {
  static override _typeName: string | undefined = "TestColumns";
  @revisionableArray accessor col: readonly number[] = [];
}

@registerNodeType
class Section extends BasedNode {
  static override _typeName: string | undefined = "TestRevisionableSection";
  /**
   * This path names no member of `Columns`, which shows that paths given here are added without
   * being checked against the class.
   */
  @revisionableNode(() => Columns, { arrayPaths: ["unsupported.children"] }) accessor cols: any;
}

class SpecialSection extends Section {
  @revisionable accessor type: string | undefined;
}

// The subclass gets a copy of the inherited map, so `type` follows `cols` there and doesn't appear
// in `Section`. Paths from the options come before `col`, which is found through `Columns`.
it("includes the revisionable members of the parent class", () => {
  expect([...revisionableFieldsOf(Section).keys()]).toEqual(["cols"]);
  const fields = revisionableFieldsOf(SpecialSection);
  expect([...fields.keys()]).toEqual(["cols", "type"]);
  expect([...arrayPathsIn(fields.get("cols")!)]).toEqual(["unsupported.children", "col"]);
});

it("makes revisionable members part of the data", () => {
  const section = Section.new({ cols: { col: [1] } });
  expect(section.cols.base).toBe(section);
  expect(section.data()).toMatchObject({ cols: { col: [1] } });
});
