import { layOut, paragraph, readFontFile, run, section } from "@zorvy/mapper/testing";
import { expect, test } from "vitest";
import { renderPdf } from "./renderPdf.ts";

test("a PDF has every page at its size; there is none after an abort, and a font that is missing fails it", async () => {
  const { pages } = await layOut(paragraph("a", section(10, 10)) + paragraph("b") + section(40, 2));
  const file = await renderPdf(pages, { readFont: readFontFile });
  expect((await file!.text()).match(/(?<=MediaBox ).*/g)).toEqual(["[0 0 120.75 210]", "[0 0 300.75 90]"]);

  const abort = new AbortController();
  const readFont: typeof readFontFile = (font) => readFontFile(font).finally(() => abort.abort());
  expect(await renderPdf(pages, { readFont }, abort.signal)).toBeUndefined();

  await expect(renderPdf(pages, { readFont: () => Promise.reject(new Error("No font")) })).rejects.toThrow("No font");
});

test("a link to a bookmark leads to its paragraph on a later page", async () => {
  const link = `<w:hyperlink w:anchor="глава">${run("a")}</w:hyperlink>`;
  const bookmark = '<w:bookmarkStart w:id="1" w:name="глава"/><w:bookmarkEnd w:id="1"/>';
  const { pages } = await layOut(
    paragraph(link) + paragraph("b") + paragraph("c") + bookmark + paragraph("d") + section(10, 2),
  );
  const text = await (await renderPdf(pages, { readFont: readFontFile }))!.text();
  const [, name] = /\/GoTo\s+\/D \((.*)\)/.exec(text)!;
  const [, lastPage] = /\/Kids \[.* (\d+ 0 R)\]/.exec(text)!;
  expect(text).toContain(`(${name}) [${lastPage} /XYZ 0 45 0]`);
});
