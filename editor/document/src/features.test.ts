// @vitest-environment happy-dom

import type { PagesView } from "@zorvy/core";
import { actionTable } from "@zorvy/editor-shared";
import { conflictingKeys, shortcutTable } from "@zorvy/editor-shared/testing";
import { expect, test } from "vitest";
import { features } from "./features.ts";
import { openEditor } from "./testing/index.ts";
import { p } from "./testing/xml.ts";
import { documentView } from "./view/DocumentView.ts";

test("the table of keys is up to date, and no key has two commands while the caret is in text", async () => {
  // Compares with the stored file, so a changed shortcut fails here until that snapshot is
  // updated.
  await expect(shortcutTable(features)).toMatchFileSnapshot("../keys.md");
  // A caret between two plain words is outside pictures, tables and fields.
  (await openEditor(p("one two"))).select("one |two");
  // No picture is visible.
  documentView.pages = { visiblePages: [0, 0], column: { pages: [] } } as unknown as PagesView;
  // Entries without actions, such as unsupportedContent with its services, add nothing to the
  // table.
  for (const { actions = [] } of Object.values(features)) for (const action of actions) actionTable.add(action);
  expect(conflictingKeys()).toEqual([]);
});
