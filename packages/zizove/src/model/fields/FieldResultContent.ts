import type { StyleDefinition } from "../documentStyles/buildStyleGraph.ts";

/** The result of a field as data: either part of a line, or whole paragraphs. */
export type FieldResultContent = InlineResult | BlockResult;

/** A single text node with optional run properties. */
export interface InlineResult {
  readonly contentShape: "inline";
  readonly nodes: readonly [
    {
      readonly nodeType: "text";
      readonly value: string;
      readonly styles?: { readonly ownStyles: { readonly rPr: object } };
    },
  ];
}

export interface BlockResult {
  readonly contentShape: "block";
  readonly nodes: readonly ResultParagraph[];
  /** Whether there are no entries. The only paragraph then contains a message. */
  readonly isEmpty: boolean;
}

export interface ResultParagraph {
  readonly nodeType: "paragraph";
  readonly operation: ParagraphOperation;
  readonly paragraphStyle: StyleDefinition;
  readonly children: readonly ResultInline[];
}

/** Whether to reuse an existing paragraph or split off a new one, and whether its formatting is updated or replaced. */
export interface ParagraphOperation {
  readonly kind: "reuse" | "split";
  readonly formatting: "update" | "initialize";
}

export type ResultInline =
  /** Text, optionally with a character style. */
  | { readonly nodeType: "text"; readonly value: string; readonly characterStyle?: string }
  /** `positionAfterText` requests a tab stop after the preceding text. */
  | { readonly nodeType: "tab"; readonly positionAfterText?: true }
  | { readonly nodeType: "break" }
  /** The number of the page with a heading. Here and in links, `targetId` is the id of the heading's paragraph. */
  | {
      readonly nodeType: "pageReference";
      readonly targetId: string;
      readonly bookmarkKind: "toc";
      readonly cachedValue: string;
      readonly hyperlink: boolean;
    }
  | {
      readonly nodeType: "internalLink";
      readonly targetId: string;
      readonly bookmarkKind: "toc";
      readonly children: readonly ResultInline[];
    };
