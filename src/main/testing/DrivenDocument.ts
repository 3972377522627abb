import { TestApiRequest } from "@zorvy/constants";
import { DrivenEditor } from "./DrivenEditor.ts";
import type { Box, DrivenWindow, Point } from "./DrivenWindow.ts";

/** The selection of a window, as reported by its renderer. */
export interface ShownSelection {
  kind: "caret" | "text" | "cells" | "picture";
  /**
   * The complete text of the body, header or footer that contains the selection, with "¶" for paragraph marks, "◻" for
   * pictures, and "|" or "[" and "]" for the selection.
   */
  text: string;
  /** The moving end of the selection, relative to the window. */
  caret: Box;
  pageIndex: number;
}

/**
 * The window of a text document with the page's test API. Positions are given as texts: the first match in the body, or
 * in the header or footer that is being edited, is used. Every answer waits until the pages are up to date.
 *
 *     const window = await DrivenDocument.of(await application.create());
 *     await window.type("one two");
 *     await window.clickAt("tw|o");
 *     expect(await window.text()).toBe("one tw|o¶");
 */
export class DrivenDocument extends DrivenEditor {
  selection(): Promise<ShownSelection> {
    return this.ask(TestApiRequest.DocumentGetSelect);
  }

  /** Returns the text with marks for the selection. */
  async text(): Promise<string> {
    return (await this.selection()).text;
  }

  /** Selects text without the pointer: "tw|o", "one [two¶thr]ee". */
  async select(pattern: string): Promise<void> {
    await this.ask(TestApiRequest.DocumentSelect, pattern);
  }

  /**
   * Returns the position in the window between two letters, as in "tw|o", or the middle of a text in one line. Scrolls
   * it into view.
   */
  async pointAt(pattern: string): Promise<Point> {
    const { x, y, width, height } = await this.ask<Box>(TestApiRequest.DocumentFindText, pattern);
    return { x: x + width / 2, y: y + height / 2 };
  }

  async clickAt(pattern: string, options?: Parameters<DrivenWindow["click"]>[1]): Promise<void> {
    await this.click(await this.pointAt(pattern), options);
  }

  /**
   * Returns the whole contents of the document with the ids of its nodes. Two documents are equal if and only if these
   * are equal.
   */
  state(): Promise<unknown> {
    return this.ask(TestApiRequest.DocumentDescribe);
  }

  /** Returns the formatting and the position on the page of all nodes with this type or exactly this text. */
  findNodes(criteria: { typeName?: string; text?: string }): Promise<Record<string, any>[]> {
    return this.ask(TestApiRequest.FindNodesByExtraData, criteria);
  }
}
