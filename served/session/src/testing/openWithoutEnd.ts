import { EventCommandManager } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { typeText } from "@zorvy/document-editor/testing";
import { documentPackage } from "@zorvy/zizove/testing";
import { SharedText } from "./SharedText.ts";

/**
 * Lets two users open a stored text that ends with a table, as does a cell in it. One of them opens it late, and the first then writes at
 * its end. Returns what each of them has.
 */
export async function openWithoutEnd(): Promise<string[]> {
  const table = (content: string) =>
    `<w:tbl><w:tblGrid><w:gridCol/></w:tblGrid><w:tr><w:tc>${content}</w:tc></w:tr></w:tbl>`;
  const paragraph = "<w:p><w:r><w:t>a</w:t></w:r></w:p>";
  const source = await documentPackage(paragraph + table(paragraph + table(paragraph)));
  const text = new SharedText(source, undefined, ({ sections }) => {
    const cell = sections[0]!.firstChild!.nextSibling!.firstChild!.firstChild!;
    for (const parent of [cell, sections[0]!]) parent.lastChild!.removeSelf();
  });
  const [first, second, late] = [text.open(), text.open(), text.open()];
  const users = [first, second, late];
  const endTexts = () => commandManager.as(EventCommandManager).endTexts();
  for (const user of [first, second]) user.run(endTexts);
  await text.meet(first, second);
  await late.receive();
  late.run(endTexts);
  first.run(() => {
    first.editor.selectAt(first.text.length - 1);
    typeText("b");
  });
  await text.meet(...users);
  const texts = users.map((user) => user.text);
  for (const user of users) user.close();
  return texts;
}
