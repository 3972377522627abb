import type { StyleDefinition } from "../documentStyles/buildStyleGraph.ts";

/** What a field shows, as data: a result that stands in the line, or one of whole paragraphs. */
export type FieldResultContent = InlineResult | BlockResult;

/** One text, with the run properties that it was asked for. */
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
  /** Whether there is nothing to show; then the paragraph says so. */
  readonly isEmpty: boolean;
}

export interface ResultParagraph {
  readonly nodeType: "paragraph";
  readonly operation: ParagraphOperation;
  readonly paragraphStyle: StyleDefinition;
  readonly children: readonly ResultInline[];
}

/** Where the paragraph comes from: the one that is there already, or a new one; and what becomes of its formatting. */
export interface ParagraphOperation {
  readonly kind: "reuse" | "split";
  readonly formatting: "update" | "initialize";
}

export type ResultInline =
  /** A text, in a character style if one is named. */
  | { readonly nodeType: "text"; readonly value: string; readonly characterStyle?: string }
  /** `positionAfterText` asks for a tab stop behind the text in front of it. */
  | { readonly nodeType: "tab"; readonly positionAfterText?: true }
  | { readonly nodeType: "break" }
  /** The number of the page on which a heading stands. `targetId` is the paragraph's id, here and in links. */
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
