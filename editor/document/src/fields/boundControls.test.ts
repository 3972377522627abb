/*
 * Edits one bound content control twice and checks that its two copies follow, while a control
 * with another path keeps its text.
 */
import { service } from "@zorvy/signals";
import { expect, it } from "vitest";
import { openEditor } from "../testing/index.ts";
import { p, run, table } from "../testing/xml.ts";
import { deleteBackward } from "../typing/handleDeletionKeys.ts";
import { typeText } from "../typing/typeText.ts";
import { boundControls } from "./BoundControls.ts";

const bound = (content: string, path = "/ns0:form[1]/ns0:name[1]") =>
  `<w:sdt><w:sdtPr><w:dataBinding w:xpath="${path}" w:storeItemID="{1}"/><w:text/></w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
/**
 * Namespace prefixes don't count: both paths shorten to /form[1]/name[1], so all three are copies
 * of each other.
 */
const copies = [p(bound(run("Ann"))), table([bound(p(run("Ann", "<w:b/>")))]), bound(p("Ann"), "/a:form[1]/a:name[1]")];

it.each([
  ["typing", "An|n", () => typeText("i"), "Anin"],
  ["replacing the text", "[Ann]", () => typeText("Eve"), "Eve"],
  ["deleting all", "[Ann]", deleteBackward, ""],
])("%s in a content control updates all others that are bound to the same data", async (_, at, command, expected) => {
  // It must listen before the first edit.
  service.instantiate(boundControls);
  const editor = await openEditor(copies.join("") + p(bound(run("Ann"), "/form[1]/other[1]")));
  editor.select(at).run(command);
  expect(editor.plainText).toBe(`${`${expected}¶`.repeat(3)}Ann¶`);
  editor.run(() => typeText("!"));
  const [first, ...others] = editor.plainText.split("¶");
  expect(others.slice(0, 3)).toEqual([first, first, "Ann"]);
  // The copy in the table stays bold even after its text was deleted, because its last formatting
  // was remembered.
  expect(editor.savedBody).toContain(run(first!, "<w:b/>"));
});
