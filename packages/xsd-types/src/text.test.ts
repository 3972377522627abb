/*
 * Tests the type tables of text documents, first by looking up fields and then by a round trip
 * through both codecs. The bare import of text.ts is needed for its effect: it registers the types
 * that get looks up.
 */
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { describe, expect, it } from "vitest";
import { dataDeserialize } from "./codec/dataDeserialize.ts";
import { dataSerialize } from "./codec/dataSerialize.ts";
import { get } from "./types/table.ts";
import "./text.ts";

/**
 * A string becomes the text, an object with t_ a child, and any other object attributes. c_ is
 * created with the first child, because toEqual would tell an empty array from an absent one.
 */
function element(tag: string, ...content: (OOJSON | Record<string, string> | string)[]): OOJSON {
  const raw: OOJSON = { t_: tag };
  for (const part of content) {
    if (typeof part === "string") raw.v_ = part;
    else if ("t_" in part) (raw.c_ ??= []).push(part as OOJSON);
    else Object.assign(raw, part);
  }
  return raw;
}

/**
 * Returns pairs of key and target in the order of the map, so the expected arrays depend on the
 * order of declaration.
 */
function members(type: string, of: "properties" | "children", name: string) {
  return [...get(type)[of].values()].filter((field) => field.name === name).map((field) => [field.key, field.target]);
}

describe("the types of text documents", () => {
  it("distinguish elements and attributes with the same name", () => {
    // The field with the type's own prefix keeps the bare key, and the foreign one is told apart
    // by its prefix.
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
    // Here an attribute already has the bare key, so the element gets a prefixed key although wp
    // is its own prefix.
    expect(members("wp:CT_Anchor", "properties", "simplePos")).toEqual([["wp:simplePos", "a:CT_Point2D"]]);
    expect(get("wp:CT_Anchor").attributes.get("simplePos")?.prefix).toBe("");
  });

  it("depend on the parent for elements with the same name", () => {
    // Body and cell agree because both take their content from $story.
    const controls = ["w:CT_Body", "w:CT_P", "w:CT_Tbl", "w:CT_Row", "w:CT_Tc"].map(
      (type) => get(type).children.get("sdt")?.target,
    );
    expect(controls).toEqual(["w:CT_SdtBlock", "w:CT_SdtRun", "w:CT_SdtRow", "w:CT_SdtCell", "w:CT_SdtBlock"]);
  });

  it("preserve a document when it is read and written", () => {
    const val = (value: string) => ({ "w:val": value });
    // Gathers cases that are easily lost: a width in percent, a mark after the last row, a flag
    // set to 0, and m and w elements mixed in one math run.
    const document = element(
      "w:document",
      { "mc:Ignorable": "w14" },
      element(
        "w:body",
        element(
          "w:tbl",
          element("w:tblPr", element("w:tblW", { "w:w": "5000", "w:type": "pct" })),
          element("w:tblGrid", element("w:gridCol", { "w:w": "2880" })),
          element("w:tr", { "w14:paraId": "1" }, element("w:tc", element("w:p"))),
          element("w:bookmarkEnd", { "w:id": "3" }),
        ),
        element(
          "w:p",
          { "w:rsidR": "00A1", "w14:paraId": "2" },
          element("w:pPr", element("w:spacing", { "w:line": "240" }), element("w:rPr", element("w:sz", val("21")))),
          element(
            "w:ins",
            { "w:id": "1", "w:author": "R&D" },
            element("w:r", element("w:rPr", element("w:b", val("0")), element("w14:shadow")), element("w:t", "text")),
            element("m:r", element("m:rPr"), element("w:rPr"), element("m:t", "x"), element("w:t", "y")),
          ),
          element("m:oMathPara", element("m:oMathParaPr", element("m:jc", { "m:val": "left" })), element("m:oMath")),
        ),
        element("w:sectPr", element("w:pgSz", { "w:w": "11906", "w:h": "16838" })),
      ),
    );
    // dataSerialize leads from the raw tree to the typed one, and dataDeserialize leads back.
    const typed = dataSerialize(document, get("w:CT_Document"));
    expect(dataDeserialize(typed, get("w:CT_Document"))).toEqual(document);
  });
});
