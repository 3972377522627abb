import { TestApiRequest } from "@zorvy/constants";
import { DrivenEditor } from "./DrivenEditor.ts";
import type { Box, DrivenWindow, Point } from "./DrivenWindow.ts";

/** The selection of a window, as its page tells it. */
export interface ShownSelection {
  kind: "caret" | "text" | "cells" | "picture";
  /** All of the story that it is in, with "¶" for marks, "◻" for pictures, and "|" or "[" and "]" for itself. */
  text: string;
  /** Its moving end, in the window. */
  caret: Box;
  pageIndex: number;
}

/**
 * The window of a text document, with the page's test API switched on. Places are named by the first text that reads
 * like them, in the body or else in the header or footer that is being edited. Every answer waits until the pages are
 * up to date.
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

  /** The text with the selection in it. */
  async text(): Promise<string> {
    return (await this.selection()).text;
  }

  /** Selects without the pointer: "tw|o", "one [two¶thr]ee". */
  async select(pattern: string): Promise<void> {
    await this.ask(TestApiRequest.DocumentSelect, pattern);
  }

  /**
   * The point of the window between two letters, "tw|o", or in the middle of a text in one line. It is scrolled into
   * sight.
   */
  async pointAt(pattern: string): Promise<Point> {
    const { x, y, width, height } = await this.ask<Box>(TestApiRequest.DocumentFindText, pattern);
    return { x: x + width / 2, y: y + height / 2 };
  }

  async clickAt(pattern: string, options?: Parameters<DrivenWindow["click"]>[1]): Promise<void> {
    await this.click(await this.pointAt(pattern), options);
  }

  /** All that the document says, with the ids of its nodes: equal exactly when two documents are. */
  state(): Promise<unknown> {
    return this.ask(TestApiRequest.DocumentDescribe);
  }

  /** Describes the nodes of a type, or those with just this text: their formatting, and their place on their page. */
  findNodes(criteria: { typeName?: string; text?: string }): Promise<Record<string, any>[]> {
    return this.ask(TestApiRequest.FindNodesByExtraData, criteria);
  }
}
