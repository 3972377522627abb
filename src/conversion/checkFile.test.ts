/*
 * Writes four small archives in turn to one temporary path and expects true only for the undamaged
 * one. The other three give `ok(false)`, not an error.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { ok } from "@zorvy/utils";
import { strToU8, zipSync } from "fflate";
import { expect, test } from "vitest";
import { checkFile } from "./checkFile.ts";

const path = join(temporaryFolder(), "document.docx");
/**
 * Level 0 stores entries uncompressed, so "pixels" can be found in the bytes. "pixies" is equally
 * long, so sizes and offsets still fit and only the checksum is wrong.
 */
const whole = Buffer.from(
  zipSync({ "word/document.xml": strToU8("<a/>"), "image.png": strToU8("pixels") }, { level: 0 }),
);

test.each([
  ["that is undamaged", whole, true],
  ["that was truncated", whole.subarray(0, -30), false],
  [
    "with a changed byte in a picture",
    Buffer.from(whole.toString("latin1").replace("pixels", "pixies"), "latin1"),
    false,
  ],
  ["of another kind", zipSync({ "xl/workbook.xml": strToU8("<a/>") }), false],
])("a package %s", async (_, bytes, isWhole) => {
  writeFileSync(path, bytes);
  expect(await checkFile({ path, kind: DocumentKind.DOC })).toEqual(ok(isWhole));
});
