/*
 * Compiles two small tables and checks the resulting fields: their positions, targets, value kinds
 * and member names. Both tables are registered when the module loads and serve all tests. An entry
 * is compiled at the first `get` and then cached, so the tests don't depend on their order.
 */
import { describe, expect, it } from "vitest";
import { get, rootType, table } from "./table.ts";

// Targets such as a:CT_Sub need no table here, because a target stays a mere name until `get` is
// called with it.
table(
  "t",
  "qualified",
  `
# A comment.
CT_P          0 pPr>CT_PPr
              ; 1* $run sub>a:CT_Sub
              ; @ id r:id xml:space
CT_PPr        +CT_PPrBase ; 2.. $sides after!>CT_Empty each*>CT_Empty

CT_PPrBase    0 any>=number|string ; 1 more>CT_Empty ; @ val!>boolean list>twipPx[]
CT_Text       = rawString
CT_Run        0 u:rPr>u:CT_RPr rPr>CT_PPr ; 1* $run u:r>u:CT_R
CT_Any        0* ?
CT_Empty
$sides        top,left>CT_Empty
$range        start>CT_Empty end>CT_Empty
$run          r>CT_Run $range start>CT_Run
$root         p>CT_P
`,
);
table("u", "plain", `CT_Anchor 0 pos!>CT_Anchor ; @ pos>boolean t:pos t:href r:href ; 1* t:$range`);

describe("table", () => {
  it("compiles elements, groups and attributes", () => {
    const paragraph = get("t:CT_P");
    expect([...paragraph.properties.values()]).toEqual([
      { key: "pPr", name: "pPr", prefix: "t", required: false, order: 0, repeatable: false, target: "t:CT_PPr" },
    ]);
    // The second `start` in $run changes the target from CT_Empty to CT_Run but keeps its place in
    // the map, before `end`.
    expect([...paragraph.children.values()].map((field) => [field.name, field.order, field.target])).toEqual([
      ["r", 1, "t:CT_Run"],
      ["start", 1, "t:CT_Run"],
      ["end", 1, "t:CT_Empty"],
      ["sub", 1, "a:CT_Sub"],
    ]);
    expect([...paragraph.attributes.values()].map(({ key, prefix, kinds }) => [key, prefix, kinds])).toEqual([
      ["id", "t", ["string"]],
      ["r:id", "r", ["string"]],
      ["space", "xml", ["string"]],
    ]);
    // No table has the prefix v, and the root lookup then returns `undefined` instead of throwing.
    expect(["t:p", "t:r", "v:p"].map((tag) => rootType(tag)?.__type)).toEqual(["t:CT_P", undefined, undefined]);
  });

  it("puts the fields of a base first", () => {
    const { properties, attributes } = get("t:CT_PPr");
    expect([...properties.values()].map(({ name, order, required }) => [name, order, required])).toEqual([
      ["any", 0, false],
      ["more", 1, false],
      ["top", 2, false],
      ["left", 3, false],
      ["after", 4, true],
    ]);
    // `2..` counts on through the group: top 2, left 3, after 4, each 5. A repeatable element uses
    // up a position too.
    expect(get("t:CT_PPr").children.get("each")).toMatchObject({ order: 5, repeatable: true });
    expect(get(properties.get("any")!.target).content).toEqual({
      kinds: ["number", "string"],
      list: false,
      required: false,
    });
    expect(attributes.get("val")).toMatchObject({ required: true, kinds: ["boolean"], list: false });
    expect(attributes.get("list")).toMatchObject({ kinds: ["twipPx"], list: true });
  });

  it("gives each member a unique name", () => {
    expect([...get("t:CT_Run").properties.keys()]).toEqual(["u:rPr", "rPr"]);
    expect([...get("t:CT_Run").children.keys()]).toEqual(["r", "start", "end", "u:r"]);
    // The table is "plain", so its own attribute prefix is empty and both `href` attributes count
    // as foreign. The element `pos` yields to the attribute and becomes "u:pos".
    expect([...get("u:CT_Anchor").attributes.keys()]).toEqual(["pos", "t:pos", "t:href", "r:href"]);
    expect([...get("u:CT_Anchor").properties.keys()]).toEqual(["u:pos"]);
    // Fields from t:$range keep the prefix of the table that declares the group.
    expect([...get("u:CT_Anchor").children.values()].map((field) => field.prefix)).toEqual(["t", "t"]);
  });

  it("throws for an undeclared name", () => {
    expect(() => get("t:CT_Nothing")).toThrow("No table declares t:CT_Nothing");
  });
});
