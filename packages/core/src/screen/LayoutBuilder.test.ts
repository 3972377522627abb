/*
 * Runs a LayoutBuilder on small documents, changes their text nodes and compares the text of the
 * resulting pages. The sections hold one line per page, so page indexes follow directly from the
 * text.
 */
import { layOut, paragraph, section } from "@zorvy/mapper/testing";
import { nodesBetween, TextNode } from "@zorvy/zizove";
import { expect, onTestFinished, test } from "vitest";
import { LayoutBuilder } from "./LayoutBuilder.ts";
import { readPageText } from "./readPageText.ts";

test("the pages are updated after each change, even after a change during the layout", async () => {
  const { document } = await layOut(paragraph("раз") + section(10, 1));
  const text = document.firstChild!.firstChild!.firstChild as TextNode;
  const builder = new LayoutBuilder(document);
  builder.runInit();
  onTestFinished(() => builder.destroy());
  const displayed = async () => {
    await builder.whenLaidOut();
    return builder.pages.map((page) => readPageText(page).trim());
  };
  expect(await displayed()).toEqual(["раз"]);

  text.value = "первая вторая";
  expect(await displayed()).toEqual(["первая", "вторая"]);

  text.value = "страница ".repeat(5000);
  // Lets the builder's microtask start on the long text, so that the next change arrives in the
  // middle of that layout and must replace it.
  await Promise.resolve();
  text.value = "два";
  expect(await displayed()).toEqual(["два"]);
});

test("visible pages are laid out before the pages above them if all pages have changed", async () => {
  const { document } = await layOut(paragraph("раз").repeat(2000) + section(10, 1));
  const builder = new LayoutBuilder(document, () => [1998, 1999]);
  builder.runInit();
  onTestFinished(() => builder.destroy());
  await builder.whenLaidOut();
  for (const node of nodesBetween(document.head!, document.tail!)) if (node instanceof TextNode) node.value = "два";
  // After this microtask the last page must already be current, whether it was laid out or
  // previewed. Page 1997 is above the visible range and is requested explicitly below.
  await Promise.resolve();
  expect(readPageText(builder.pages[1999]!)).toBe("два");
  builder.layOutUntil(() => builder.layout.isLayoutReadyThrough(1997));
  expect(readPageText(builder.pages[1997]!)).toBe("два");
});
