import { describe, expect, it } from "vitest";
import { get } from "./core/table.ts";
import "./text.ts";

function members(type: string, of: "properties" | "children", name: string) {
  return [...get(type)[of].values()].filter((field) => field.name === name).map((field) => [field.key, field.target]);
}

describe("the types of text documents", () => {
  it("tells elements and attributes of one name apart", () => {
    expect(members("m:CT_R", "properties", "rPr")).toEqual([
      ["rPr", "m:CT_RPR"],
      ["w:rPr", "w:CT_RPr"],
    ]);
    expect(members("m:CT_R", "children", "t")).toEqual([
      ["w:t", "w:CT_Text"],
      ["t", "m:CT_Text"],
    ]);
    expect(members("w:CT_RunTrackChange", "children", "r")).toEqual([
      ["r", "w:CT_R"],
      ["m:r", "m:CT_R"],
    ]);
    expect(members("wp:CT_Anchor", "properties", "simplePos")).toEqual([["wp:simplePos", "a:CT_Point2D"]]);
    expect(get("wp:CT_Anchor").attributes.get("simplePos")?.prefix).toBe("");
  });

  it("gives one name another type by where it stands", () => {
    const controls = ["w:CT_Body", "w:CT_P", "w:CT_Tbl", "w:CT_Row", "w:CT_Tc"].map(
      (type) => get(type).children.get("sdt")?.target,
    );
    expect(controls).toEqual(["w:CT_SdtBlock", "w:CT_SdtRun", "w:CT_SdtRow", "w:CT_SdtCell", "w:CT_SdtBlock"]);
  });

  it("writes a mark that follows the rows of a table behind its properties", () => {
    const { properties, children } = get("w:CT_Tbl");
    expect(children.get("bookmarkEnd")!.order).toBe(children.get("tr")!.order);
    expect(properties.get("tblGrid")!.order).toBeLessThan(children.get("tr")!.order);
  });
});
