import { layOut, paragraph, section } from "@zorvy/mapper/testing";
import type { TextNode } from "@zorvy/zizove";
import { expect, onTestFinished, test } from "vitest";
import { LayoutBuilder } from "./LayoutBuilder.ts";
import { readPageText } from "./readPageText.ts";

test("the pages follow one change after another, also one that comes while they are laid out", async () => {
  const { document } = await layOut(paragraph("раз") + section(10, 1));
  const text = document.firstChild!.firstChild!.firstChild as TextNode;
  const builder = new LayoutBuilder(document);
  builder.runInit();
  onTestFinished(() => builder.destroy());
  const shown = async () => {
    await builder.whenLaidOut();
    return builder.pages.map((page) => readPageText(page).trim());
  };
  expect(await shown()).toEqual(["раз"]);

  text.value = "первая вторая";
  expect(await shown()).toEqual(["первая", "вторая"]);

  text.value = "страница ".repeat(5000);
  await Promise.resolve();
  text.value = "два";
  expect(await shown()).toEqual(["два"]);
});
