/*
 * Measures how a large table performs when it is imported and when it is captured for a save.
 * `buildTable` makes the package that both benchmarks start from, and `prepare` keeps this work
 * apart from `run`. The import takes the package as it is, while the capture needs a document that
 * has already been read, together with the opened package that it updates.
 */
import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { Benchmark } from "../../../../../scripts/build/benchmark.ts";
import { readChunk } from "../../chunk/readChunk.ts";
import { ZizoveModel } from "../../common/ZizoveModel.ts";
import { importWithoutReactivity, openPackage } from "../../testing/openAndSave.ts";
import { buildPackage } from "../../transforms/transforms.bench.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";

/** A package with a table of 5,000 rows with five cells each. */
function buildTable() {
  const border = { "w:val": "single", "w:sz": "4", "w:space": "0", "w:color": "auto" };
  // `Array.from` passes the index within the row, so every row has the same texts, from "Cell 0"
  // to "Cell 4".
  const cell = (_: unknown, index: number): OOJSON => ({
    t_: "w:tc",
    c_: [
      {
        t_: "w:tcPr",
        c_: [
          { t_: "w:tcW", "w:w": "1200", "w:type": "dxa" },
          { t_: "w:tcBorders", c_: ["top", "left", "bottom", "right"].map((side) => ({ t_: `w:${side}`, ...border })) },
          { t_: "w:vAlign", "w:val": "center" },
        ],
      },
      { t_: "w:p", c_: [{ t_: "w:r", c_: [{ t_: "w:t", v_: `Cell ${index}` }] }] },
    ],
  });
  const row = (): OOJSON => ({
    t_: "w:tr",
    "w:rsidR": "00A77B3E",
    c_: [
      { t_: "w:trPr", c_: [{ t_: "w:cantSplit" }, { t_: "w:trHeight", "w:val": "300" }] },
      ...Array.from({ length: 5 }, cell),
    ],
  });
  const grid = { t_: "w:tblGrid", c_: Array.from({ length: 5 }, () => ({ t_: "w:gridCol", "w:w": "1200" })) };
  const table = { t_: "w:tbl", c_: [{ t_: "w:tblPr" }, grid, ...Array.from({ length: 5_000 }, row)] };
  return buildPackage([table]);
}

export default [
  { name: "tables: import 5,000 rows", limit: 2000, prepare: buildTable, run: importWithoutReactivity },
  {
    name: "tables: capture 5,000 rows for a save",
    limit: 1000,
    // The imported chunk goes through JSON, so that the document is read from plain data that
    // shares no objects with the result of the import. Reading runs inside `model.run`, as does
    // the capture in `run`, which uses the same model.
    prepare: () => {
      const snapshot = buildTable();
      const chunk = JSON.parse(JSON.stringify(importWithoutReactivity(snapshot)));
      const model = new ZizoveModel();
      return model.run(() => ({ model, structure: openPackage(snapshot), document: readChunk(chunk) as DocumentNode }));
    },
    run: ({ model, structure, document }) => model.run(() => structure.updateFromDocumentModel(document).deserialize()),
  },
] satisfies Benchmark<any>[];
