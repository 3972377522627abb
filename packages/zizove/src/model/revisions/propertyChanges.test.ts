import { expect, it } from "vitest";
import { openAndSave } from "../../transforms/testing/openAndSave.ts";
import { by, run } from "../../transforms/testing/textXml.ts";

const changed = (name: string, now: string, before: string) =>
  `${now}<w:${name}Change w:id="0" ${by("Ann")}><w:${name}>${before}</w:${name}></w:${name}Change>`;

const tableWith = (tcPr: string) =>
  `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid><w:tr><w:tc><w:tcPr>${tcPr}</w:tcPr><w:p/></w:tc></w:tr></w:tbl><w:p/>`;

it.each([
  ["a paragraph's direction", `<w:p><w:pPr>${changed("pPr", `<w:jc w:val="center"/>`, "<w:bidi/>")}</w:pPr></w:p>`],
  ["a run's effect", `<w:p>${run("a", changed("rPr", "<w:i/>", "<w:emboss/>"))}</w:p>`],
  ["bold of complex scripts", `<w:p>${run("a", changed("rPr", "<w:i/>", "<w:bCs/>"))}</w:p>`],
  ["the start of merged cells", tableWith(changed("tcPr", `<w:vAlign w:val="top"/>`, `<w:vMerge w:val="restart"/>`))],
])("a tracked change that removes %s is saved as it was", async (_, body) => {
  expect((await openAndSave(body)).body).toBe(body);
});
